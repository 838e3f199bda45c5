/**
 * Page tests (`*.page.test.ts`): a built page in headless Chromium, with the real bridge script and the real servers, but
 * with a stand-in for the main process. What crosses processes belongs in a journey.
 */
import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { BrowserContext } from 'playwright-core'
import { inject, test } from 'vitest'
import { repository } from '../../../scripts/install.mjs'
import { createAccount } from '../accounts'
import { createMainProcess } from './mainProcess'
import { startStage } from './stage'
import { giveStandardAnswers } from './standardAnswers'
import { createOpener } from './windows'

export { findOverflows, LOOKS, looks, screenshot } from './screenshots'
export type { Open, OpenOptions } from './windows'

/** A test with the fixtures `open`, `main`, `account`, `servers` and `pageErrors`. */
export const pageTest = test
  // biome-ignore lint/correctness/noEmptyPattern: Vitest reads a fixture's dependencies from this pattern.
  .extend('stage', { scope: 'worker' }, async ({}, { onCleanup }) => {
    const stage = await startStage(inject('built'))
    onCleanup(() => stage.stop())
    return stage
  })
  .extend('servers', async ({ stage }) => {
    await stage.reset()
    return stage.servers
  })
  .extend('account', ({ servers }) => createAccount(servers))
  .extend('main', ({ servers }) => {
    const main = createMainProcess()
    giveStandardAnswers(main, servers)
    return main
  })
  // Uncaught errors of the pages. They fail the test, unless it expects them and empties the list.
  .extend('pageErrors', ({ task: _ }, { onCleanup }) => {
    const errors: Error[] = []
    onCleanup(() => {
      if (errors[0]) throw errors[0]
    })
    return errors
  })
  .extend('open', async ({ stage, main, account, pageErrors, task }, { onCleanup }) => {
    const context = await stage.browser.newContext({
      viewport: { width: 1024, height: 700 },
      locale: 'en-US',
      permissions: ['clipboard-read', 'clipboard-write', 'microphone'],
    })
    context.setDefaultTimeout(20_000)
    const log: string[] = []
    context.on('console', (message) => log.push(`${message.type()}: ${message.text()}`))
    context.on('weberror', (error) => pageErrors.push(error.error()))
    onCleanup(async () => {
      const folder = join(repository, 'journeys/failed', task.name.replace(/[^\w-]+/g, '-'))
      rmSync(folder, { recursive: true, force: true })
      try {
        if (task.result?.state === 'fail' || pageErrors.length) await keepEvidence(context, log, folder)
      } finally {
        await context.close()
      }
    })
    return createOpener(stage, context, main, account)
  })

async function keepEvidence(context: BrowserContext, log: string[], folder: string) {
  mkdirSync(folder, { recursive: true })
  writeFileSync(join(folder, 'console.log'), log.join('\n'))
  for (const [index, page] of context.pages().entries()) await page.screenshot({ path: join(folder, `${index}.png`) })
  console.error(`Its pages and their console: ${folder}`)
}
