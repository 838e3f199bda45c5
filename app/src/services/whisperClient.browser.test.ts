// Sends one clip from a page to the local stand-ins of both vendors, using the vendors' own clients.
import { execFileSync } from 'node:child_process'
import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { type Browser, chromium, type Page } from 'playwright-core'
import { build } from 'vite'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { installSpeechModel } from '../../../servers/recogniser/speechModel'
import { type Servers, startServers } from '../../../servers/start'
import { findChromium } from '../../../shell/chromium/program'
import { isLinux } from '../../testing/platform'
import type { BatchTranscriptionOptions } from './whisperClient'

/**
 * Absolute path: beforeAll hands it to ffmpeg, so the whole suite fails there if the test data are
 * not installed.
 */
const SENTENCE = '/usr/share/pocketsphinx/test/data/librivox/sense_and_sensibility_01_austen_64kb-0930.wav'

const it = test.runIf(isLinux)

let pagesFolder: string
let servers: Servers
let browser: Browser
let page: Page
/** The format of each uploaded recording. */
let uploads: string[]

beforeAll(async () => {
  // The order matters here. The folder must exist before the servers are given it, and their
  // addresses are known only once they have started.
  await installSpeechModel()
  pagesFolder = mkdtempSync(path.join(tmpdir(), 'own-key-'))
  servers = await startServers({ pagesFolder })
  // Vite writes VITE_ variables into the bundle while building, so both addresses have to be set
  // before build() runs. A later change would not reach the page.
  vi.stubEnv('VITE_OPENAI_API_URL', servers.addresses.openai)
  vi.stubEnv('VITE_GEMINI_API_URL', `${servers.addresses.gemini}/v1beta`)
  // Builds the client as the page would load it. Strict entry signatures keep its exports, which
  // an application build would otherwise drop, and the fixed file name lets index.html import it
  // without knowing a hash.
  await build({
    configFile: false,
    logLevel: 'error',
    build: {
      outDir: pagesFolder,
      minify: false,
      rollupOptions: {
        input: path.join(import.meta.dirname, 'whisperClient.ts'),
        preserveEntrySignatures: 'strict',
        output: { entryFileNames: 'whisperClient.js' },
      },
    },
  })
  // Functions given to page.evaluate run in the page and cannot see this module's imports, so the
  // page copies the client's exports onto window for them.
  const script = "import * as client from './whisperClient.js'; Object.assign(window, client)"
  writeFileSync(path.join(pagesFolder, 'index.html'), `<!doctype html><script type="module">${script}</script>`)
  const clip = ['-i', SENTENCE, '-c:a', 'libopus', '-f', 'webm', path.join(pagesFolder, 'clip.webm')]
  execFileSync('ffmpeg', ['-loglevel', 'error', ...clip])
  browser = await chromium.launch({ executablePath: findChromium(), args: ['--no-sandbox'] })
})

// The optional calls allow for a beforeAll that failed before the servers or the browser were
// assigned.
afterAll(async () => {
  await browser?.close()
  await servers?.stop()
  rmSync(pagesFolder, { recursive: true })
  vi.unstubAllEnvs()
})

beforeEach(async () => {
  page = await browser.newPage()
  uploads = []
  await page.exposeFunction('reportUpload', (upload: string) => uploads.push(upload))
})

async function openWithKey(provider: 'openai' | 'gemini', apiKey: string) {
  // An init script runs before the page's own scripts on every navigation. The stored mode, the
  // key and the wrapped fetch are therefore in place when the client module is first evaluated.
  await page.addInitScript(
    ([provider, apiKey]) => {
      localStorage.setItem('vudedir-device-provider-mode', 'bring-your-key')
      localStorage.setItem('anon::byok_provider', provider)
      // One key answers both getters, since the provider stored above decides which of them is
      // asked.
      const key = { getCachedApiKey: () => apiKey, getCachedGeminiApiKey: () => apiKey }
      const { fetch, reportUpload } = window as unknown as {
        fetch: typeof window.fetch
        reportUpload(form: string): void
      }
      // Passes each request on unchanged and reports only form uploads that carry a file. The
      // plain fetch of the clip has no options, so it leaves no entry in uploads.
      const reportingFetch: typeof fetch = (address, options) => {
        const file = options?.body instanceof FormData && options.body.get('file')
        if (file instanceof File) reportUpload(`${file.name} ${file.type}`)
        return fetch(address, options)
      }
      Object.assign(window, { vudedirSecureStorage: key, fetch: reportingFetch })
    },
    [provider, apiKey] as const,
  )
  await page.goto(servers.addresses.pages)
}

async function transcribe(provider: 'openai' | 'gemini', apiKey: string, options: BatchTranscriptionOptions = {}) {
  await openWithKey(provider, apiKey)
  return page.evaluate(async (options) => {
    const { transcribeAudio } = window as unknown as typeof import('./whisperClient')
    const clip = await (await fetch('/clip.webm')).blob()
    // Wraps the clip again to give it a type with a codec parameter, whatever type the server
    // sent.
    return transcribeAudio(new Blob([clip], { type: 'audio/webm;codecs=opus' }), options)
  }, options)
}

const said = /made amiable himself/i

it('transcribes a recording in its original format', async () => {
  expect(await transcribe('openai', 'sk-good')).toMatch(said)
  // The parameter ";codecs=opus" is gone, but the container is still WebM: the recording was not
  // converted.
  expect(uploads).toEqual(['audio.webm audio/webm'])
})

it('transcribes a file without reading it into memory whole', async () => {
  await openWithKey('openai', 'sk-good')
  const text = await page.evaluate(async () => {
    const { transcribeAudioFile } = window as unknown as typeof import('./whisperClient')
    const file = new File([await (await fetch('/clip.webm')).blob()], 'talk.webm')
    // Any attempt to read the file in one piece now fails. The upload name "talk-1.wav" below
    // shows that it was still decoded and cut into parts, not sent as it was.
    file.arrayBuffer = () => Promise.reject(new Error('Read whole'))
    return transcribeAudioFile(file)
  })
  expect(text).toMatch(said)
  expect(uploads).toEqual(['talk-1.wav audio/wav'])
})

it('transcribes a recording with Gemini', async () => {
  expect(await transcribe('gemini', 'AIza-good')).toMatch(said)
})

it('sends a recording that Gemini refuses once more as WAV, unless the key is refused', async () => {
  const sent: string[] = []
  // Must be registered before transcribe() opens the page. A request without a mimeType in its
  // body, such as the one for the script, adds an empty string, which the last line filters out.
  page.on('request', (request) => sent.push(request.postData()?.match(/"mimeType":"([^"]*)"/)?.[1] ?? ''))
  const error = { code: 400, message: 'Unsupported MIME type: audio/webm', status: 'INVALID_ARGUMENT' }
  servers.steering.tell({ path: '/gemini', times: 1, answer: { status: 400, body: { error } } })
  expect(await transcribe('gemini', 'AQ.good')).toMatch(said)
  await expect(transcribe('gemini', 'bad')).rejects.toThrow('API key')
  // The first two entries belong to the good key: the refused WebM, then the WAV. The bad key adds
  // just one, so its refusal caused no second attempt.
  expect(sent.filter(Boolean)).toEqual(['audio/webm;codecs=opus', 'audio/wav', 'audio/webm;codecs=opus'])
})

it.each(['openai', 'gemini'] as const)('says so when %s rejects the key', async (provider) => {
  await expect(transcribe(provider, 'bad')).rejects.toThrow('API key')
})

it('loads no vendor client before it is needed', async () => {
  const scripts: string[] = []
  page.on('request', (request) => scripts.push(path.basename(request.url())))
  await page.goto(servers.addresses.pages)
  expect(scripts.filter((name) => name.endsWith('.js'))).toEqual(['whisperClient.js'])
  // Shows that further chunks were built; otherwise the check above would also pass if everything
  // had been bundled into one script.
  expect(readdirSync(path.join(pagesFolder, 'assets')).length).toBeGreaterThan(1)
})
