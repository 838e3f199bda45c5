/*
 * Launches the built application and a minimal Electron application in turn, and compares the
 * medians of their times to the first drawn content. The ratio shows what the application adds to
 * the cost of Electron and a window.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { openDesk } from '../../journeys/desk'
import { startVudedir } from '../../journeys/desk/vudedir'
import { startServers } from '../../servers/start'
import { PAGES } from '../localServices'
import { againstLimit } from './limit'
import { median } from './median'

const RUNS = 5
const LIMIT = 1.8

/** The time from launch until the window shows content, relative to an empty window. */
export async function measureFirstWindow(built: string) {
  const bare = writeBareApplication(built)
  const times = { vudedir: [] as number[], bare: [] as number[] }
  for (let run = 0; run < RUNS; run++) {
    times.bare.push(await timeToFirstDrawing(bare, join(bare, 'pages')))
    times.vudedir.push(await timeToFirstDrawing(join(built, 'app'), join(built, 'app/build/pages')))
  }

  // Each launch gets new servers and a new desk, and the clock starts only when both are ready.
  async function timeToFirstDrawing(application: string, pagesFolder: string) {
    const servers = await startServers({ pagesFolder })
    const desk = await openDesk()
    const start = Date.now()
    const { mainPage } = await startVudedir(desk, servers, built, application)
    const page = await mainPage()
    const drawn = await page.evaluate(
      () =>
        new Promise<number>((resolve) => {
          // The content may be drawn before this observer exists, and buffered delivers such
          // earlier entries too. Adding timeOrigin turns the page's relative time into clock time:
          // an origin 400 ms after the start and a paint at 150 give 550 ms.
          new PerformanceObserver((list) => {
            const [entry] = list.getEntriesByName('first-contentful-paint')
            if (entry) resolve(performance.timeOrigin + entry.startTime)
          }).observe({ type: 'paint', buffered: true })
        }),
    )
    await desk.close()
    await servers.stop()
    return drawn - start
  }

  const [vudedir, window] = [median(times.vudedir), median(times.bare)]
  const ratio = (vudedir / window).toFixed(2)
  return `Start to first usable window: ${ratio} times a bare window (${Math.round(vudedir)} ms, ${Math.round(window)} ms), ${againstLimit(vudedir / window, LIMIT)}`
}

function writeBareApplication(built: string) {
  const folder = join(built, 'bare')
  mkdirSync(join(folder, 'pages'), { recursive: true })
  writeFileSync(join(folder, 'package.json'), JSON.stringify({ productName: 'Vudedir', main: 'main.js' }))
  // The word in the body is needed, because a page without content never reports a first
  // contentful paint.
  writeFileSync(join(folder, 'pages/index.html'), '<!doctype html><title>Bare</title>Bare')
  writeFileSync(
    join(folder, 'main.js'),
    `const { app, BrowserWindow } = require('electron')
    app.disableHardwareAcceleration()
    app.whenReady().then(() => new BrowserWindow().loadURL('http://${PAGES}/'))`,
  )
  return folder
}
