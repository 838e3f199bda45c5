/** Local mode for end-to-end tests: both real runtimes, with the tiny models of `servers/models`. */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { DEFAULT_LOCAL_MODEL_ID } from '../../app/src/main/localAsr/localModelCatalog'
import { DEFAULT_LOCAL_LLM_ID } from '../../app/src/main/localLlm/localLlmCatalog'
import { MODEL_CATALOG_ARGUMENT } from '../../app/src/main/modelDownload/catalogOverride'
import { dropFiles, makeMedia } from '../../app/testing/mediaFiles'
import { goTo } from '../../app/testing/syncSection'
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
  /** The ids of the preinstalled models. Defaults to the default speech and text models. */
  installed?: string[]
  /** Runs after the sign-in, still in Cloud mode and before the letter takes the focus. */
  beforeWriting?: (page: Page) => Promise<void>
}

/** Call before the application starts. Points its catalog at the tiny models on the servers' mirror. */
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

/** Switches the service mode directly, for tests that are not about the Service Modes page. */
export async function switchMode(page: Page, mode: 'local' | 'cloud') {
  await page.evaluate((mode) => window.desktopAPI.sendSettingsUpdate('providerMode', mode), mode)
  await until('the network lock to follow', async () => {
    const { enabled } = await page.evaluate(() => window.desktopAPI.localMode.getNetworkStats())
    return enabled === (mode === 'local')
  })
}

/** Makes the text model rewrite every Local dictation with the Default prompt, even one that is already clean. */
export const turnOnRewriting = (page: Page) =>
  page.evaluate(async () => {
    window.desktopAPI.sendSettingsUpdate('localCleanupFilter', false)
    window.desktopAPI.sendSettingsUpdate('localEnableGpt', true)
    // The updates reach this page before the reply to any later request.
    await window.desktopAPI.getAppVersion()
  })

/** Writes this text as audio for the tone model, at 0.2 s per letter or common word. Returns the file's path. */
export function writeTones(desk: Desk, text: string, name = 'tones.wav') {
  const file = join(desk.home, name)
  writeFileSync(file, playAsWav(text))
  return file
}

/** Starts transcribing a recording of this length on its page, in several parts, and waits for the first one. */
export async function transcribeLecture(desk: Desk, page: Page, seconds: number) {
  const tones = writeTones(desk, 'Hello world, we meet today.', 'sentence.wav')
  const lecture = makeMedia(
    join(desk.home, `lecture${seconds}.wav`),
    '-stream_loop',
    '-1',
    '-i',
    tones,
    '-t',
    `${seconds}`,
  )
  await goTo(page, '/file-transcription')
  await dropFiles(page.getByRole('button', { name: /Drop audio|Add more files/ }), [lecture])
  await page.getByRole('button', { name: 'Transcribe 1 file' }).click()
  const part = page.getByText(/Part \d+ of \d+/)
  await part.waitFor({ timeout: 120_000 })
  return { isRunning: () => part.isVisible() }
}

/** The process id of the speech or the text worker, while it runs. */
export function findWorker(desk: Desk, kind: 'speech' | 'text') {
  const script = kind === 'speech' ? 'localAsrWorker.js' : 'localLlmWorker.js'
  return programsAtHome(desk.home).find((id) => commandLineOf(id).includes(script))
}

/** A signed-in user in Local mode, with a letter open. */
export async function startWritingLocally(desk: Desk, servers: Servers, built: string, options: LocalOptions = {}) {
  const models = provideTinyModels(desk, servers, options)
  const writer = await startWriting(desk, servers, built, options.beforeWriting)
  await switchMode(writer.page, 'local')
  const speak = (text: string) => desk.microphone.hear(writeTones(desk, text))
  return {
    ...writer,
    models,
    /** Plays the text into the microphone as tones. */
    speak,
    /** Presses the hotkey, plays the text and presses the hotkey again. */
    async dictate(text: string) {
      await writer.startDictation()
      await speak(text)
      await writer.pressDictationKey()
    },
  }
}
