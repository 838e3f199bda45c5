import { cpSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, inject } from 'vitest'
import { otherPage } from './desk/otherPage'
import { startVudedir } from './desk/vudedir'
import { journey } from './journey'

journey('only the main page decides who is signed in', async ({ desk, servers }) => {
  const vudedir = await startVudedir(desk, servers, inject('built'), withAnotherWindow())
  const mainPage = await vudedir.mainPage()
  const other = await otherPage(mainPage, '/other.html')
  // By then the page has itself reported that nobody is signed in.
  await mainPage.getByLabel('Email address').waitFor()
  const heard = await mainPage.evaluateHandle(() => {
    const states: unknown[] = []
    window.desktopAPI.onSettingsUpdate((_event, key, value) => key === 'auth_state' && states.push(value))
    return states
  })

  await other.evaluate(() => window.vudedirAuth.updateState('authenticated'))
  await mainPage.evaluate(() => window.vudedirAuth.updateState('onboarding'))
  await expect.poll(() => heard.jsonValue()).toEqual(['onboarding'])
})

/** Creates a copy of the application with an extra window that has the same bridge. Returns its folder. */
function withAnotherWindow() {
  const folder = join(inject('built'), 'app-with-another-window')
  cpSync(join(inject('built'), 'app'), folder, { recursive: true })
  // Uses its own file name, or the test could mistake it for the main page.
  cpSync(join(folder, 'build/pages/index.html'), join(folder, 'build/pages/other.html'))
  writeFileSync(join(folder, 'package.json'), JSON.stringify({ productName: 'Vudedir', main: 'start.js' }))
  writeFileSync(
    join(folder, 'start.js'),
    `const { app, BrowserWindow } = require('electron')
    require('./build/main.js')
    app.whenReady().then(() => {
      const window = new BrowserWindow({ webPreferences: { preload: __dirname + '/build/preload.js' } })
      window.loadFile(__dirname + '/build/pages/other.html')
    })`,
  )
  return folder
}
