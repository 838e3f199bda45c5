/** Connects a page to the main process's stand-in through the application's real bridge script. */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { build, type Rolldown } from 'vite'
import { decode, encode } from '../../../shell/values'
import type { WindowName } from '../../src/shared/channels'
import type { Call, Delivery } from './electronInPage'
import type { MainProcess } from './mainProcess'

declare const receiveFromMainProcess: (text: string) => void

/** The built bridge script, wrapped in what Electron would give it. */
export async function bundleBridge(built: string): Promise<string> {
  const [{ output }] = (await build({
    configFile: false,
    logLevel: 'error',
    build: {
      write: false,
      lib: { entry: join(import.meta.dirname, 'electronInPage.ts'), name: 'electron', formats: ['iife'] },
    },
  })) as [Rolldown.RolldownOutput]
  return `if (location.protocol === 'http:') (() => {
    ${output[0].code}
    ;((require, process) => {
      ${readFileSync(join(built, 'app/build/preload.js'), 'utf8')}
    })(() => electron, { env: { NODE_ENV: 'development' }, execPath: 'electron', platform: 'linux' })
  })()`
}

export async function connectBridge(page: Page, window: WindowName, main: MainProcess, script: string) {
  // As in Electron, a page that is closed or reloading misses what it is sent.
  const deliver = (delivery: Delivery) =>
    page.evaluate((text) => receiveFromMainProcess(text), encode(delivery)).catch(() => {})

  async function respond({ kind, name, args, id = '' }: Call): Promise<unknown> {
    const result = main.receive(window, name, args)
    if (kind === 'sendSync') return result.catch(() => null)
    if (kind === 'send') result.catch((error) => console.error(error))
    else {
      result.then(
        (value) => deliver({ id, value }),
        (error) => deliver({ id, error: String(error) }),
      )
    }
    return null
  }

  // A separate session keeps the bridge unaffected by the routes that a test sets.
  const devtools = await page.context().newCDPSession(page)
  devtools.on('Fetch.requestPaused', async ({ requestId, request }) => {
    const parts = (request.postDataEntries ?? []).map(({ bytes = '' }) => Buffer.from(bytes, 'base64'))
    const answer = await respond(decode(Buffer.concat(parts).toString()) as Call)
    const body = Buffer.from(encode(answer)).toString('base64')
    await devtools.send('Fetch.fulfillRequest', { requestId, responseCode: 200, body }).catch(() => {})
  })
  await devtools.send('Fetch.enable', { patterns: [{ urlPattern: '*/main-process' }] })
  await page.addInitScript(script)
  page.once(
    'close',
    main.attach((name, args) => deliver({ name, args })),
  )
}
