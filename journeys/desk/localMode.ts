/** Local mode in journeys: both real runtimes, on the tiny models of `servers/models`. */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { DEFAULT_LOCAL_MODEL_ID } from '../../app/src/main/localAsr/localModelCatalog'
import { DEFAULT_LOCAL_LLM_ID } from '../../app/src/main/localLlm/localLlmCatalog'
import { MODEL_CATALOG_ARGUMENT } from '../../app/src/main/modelDownload/catalogOverride'
import { environmentFor } from '../../scripts/localServices'
import { publishTinyModels, type TinyModelOptions } from '../../servers/models/mirror'
import { playAsWav } from '../../servers/models/tones'
import type { Servers } from '../../servers/start'
import type { Desk } from '.'
import { commandLineOf, programsAtHome } from './programs'
import { until } from './until'
import { startWriting } from './writer'

export const MIRROR = '/backend/storage/v1/object/public/models/'
/** The application's own pages, the sign-in and the account's profile. */
export const HARMLESS =
  /^GET \/(assets\/|automation\/webhook\/divediruz-version-control|[\w-]+\.html|favicon)|^\w+ \/backend\/(auth\/v1\/|rest\/v1\/profiles)/

interface LocalOptions extends TinyModelOptions {
  /** The ids of the models that are on the device already; the default speech and text models when absent. */
  installed?: string[]
  /** Runs after the sign-in, still in Cloud mode and before the letter takes the focus. */
  beforeWriting?: (page: Page) => Promise<void>
}

/** Before the application starts: its catalog then names the tiny models, which the servers' mirror offers. */
export function provideTinyModels(desk: Desk, servers: Servers, options: LocalOptions = {}) {
  const { VUDEDIR_SUPABASE_URL: backendAddress } = { ...environmentFor(servers), ...desk.environment }
  const models = publishTinyModels(servers.backend.filesFolder, backendAddress, options)
  const catalogFile = join(desk.home, 'model-catalog.json')
  writeFileSync(catalogFile, JSON.stringify(models.catalog))
  desk.shortcut.args.push(`${MODEL_CATALOG_ARGUMENT}${catalogFile}`)
  const { installed = [DEFAULT_LOCAL_MODEL_ID, DEFAULT_LOCAL_LLM_ID] } = options
  for (const id of installed) models.install(join(desk.home, '.config/Vudedir'), id)
  return models
}

/** The short way to a service mode, for journeys that are not about the Service Modes page. */
export async function switchMode(page: Page, mode: 'local' | 'cloud') {
  await page.evaluate((mode) => window.desktopAPI.sendSettingsUpdate('providerMode', mode), mode)
  await until('the network lock to follow', async () => {
    const { enabled } = await page.evaluate(() => window.desktopAPI.localMode.getNetworkStats())
    return enabled === (mode === 'local')
  })
}

/** From now on the text model rewrites every Local dictation under the Default prompt, also one that is clean already. */
export const turnOnRewriting = (page: Page) =>
  page.evaluate(async () => {
    window.desktopAPI.sendSettingsUpdate('localCleanupFilter', false)
    window.desktopAPI.sendSettingsUpdate('localEnableGpt', true)
    // The updates come back to this page before the answer to a later request does.
    await window.desktopAPI.getAppVersion()
  })

/** Writes a sound file in which the tone model hears this text: 0.2 s for each letter or common word. Answers its path. */
export function writeTones(desk: Desk, text: string, name = 'tones.wav') {
  const file = join(desk.home, name)
  writeFileSync(file, playAsWav(text))
  return file
}

/** The process id of the speech or the text worker, while it runs. */
export function findWorker(desk: Desk, kind: 'speech' | 'text') {
  const script = kind === 'speech' ? 'localAsrWorker.js' : 'localLlmWorker.js'
  return programsAtHome(desk.home).find((id) => commandLineOf(id).includes(script))
}

/** Somebody who has signed in, has chosen Local mode and has a letter open. */
export async function startWritingLocally(desk: Desk, servers: Servers, built: string, options: LocalOptions = {}) {
  const models = provideTinyModels(desk, servers, options)
  const writer = await startWriting(desk, servers, built, options.beforeWriting)
  await switchMode(writer.page, 'local')
  const speak = (text: string) => desk.microphone.hear(writeTones(desk, text))
  return {
    ...writer,
    models,
    /** Plays the text into the microphone, in the tone model's language. */
    speak,
    /** From the first press of the key to the second. */
    async dictate(text: string) {
      await writer.startDictation()
      await speak(text)
      await writer.pressDictationKey()
    },
  }
}
