/*
 * Tests `decodeToMono` in a real Chromium, because Node has no `OfflineAudioContext`. Before the
 * tests, the module is bundled into one script and loaded into an otherwise empty page with a file
 * input. Each test generates a media file, puts it into that input and decodes it inside the page.
 * `measure` reduces the samples to a few numbers there, so that only these travel back to Node.
 * The browser, the page and the temporary folder are shared by all tests, hence each file needs a
 * name that does not clash.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type Browser, chromium, type Page } from 'playwright-core'
import { build, type Rolldown } from 'vite'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { findChromium } from '../../../../shell/chromium/program'
import { makeMedia } from '../../../testing/mediaFiles'
import { isLinux } from '../../../testing/platform'

/**
 * A type only: the variable exists in the page, not in Node. It may be used just inside functions
 * passed to `page.evaluate`.
 */
declare const decoder: typeof import('./decodeToMono')

/** Longer than one block. */
const SECONDS = 32
/** 440 Hz at an amplitude of 0.5, in the right channel only. */
const STEREO_TONE = ['-f', 'lavfi', '-i', `aevalsrc=0|0.5*sin(2*PI*440*t):s=48000:d=${SECONDS}`]
/**
 * A tiny video track of one frame per second, as long as the tone, for the files that need a
 * picture.
 */
const PICTURE = ['-f', 'lavfi', '-i', `color=s=64x64:r=1:d=${SECONDS}`]

describe.runIf(isLinux)('in Chromium', () => {
  let folder: string
  let browser: Browser
  let page: Page

  beforeAll(async () => {
    folder = mkdtempSync(join(tmpdir(), 'vudedir-decode-'))
    // The IIFE format assigns the exports to a global called `decoder`. It also puts the reader
    // that is normally imported on demand into the same script, as the page has no server to fetch
    // it from.
    const lib = { entry: join(import.meta.dirname, 'decodeToMono.ts'), name: 'decoder', formats: ['iife' as const] }
    // With `write: false` the bundle is returned in memory. The result is an array with one entry
    // per format, here one.
    const [{ output }] = (await build({ configFile: false, logLevel: 'error', build: { write: false, lib } })) as [
      Rolldown.RolldownOutput,
    ]
    browser = await chromium.launch({ executablePath: findChromium() })
    page = await browser.newPage()
    // The audio decoder exists only on secure origins.
    await page.route('**', (route) => route.fulfill({ contentType: 'text/html', body: '<input type="file">' }))
    // Localhost counts as a secure origin. The route above answers the request itself, so it has
    // to be registered first.
    await page.goto('http://localhost/')
    // Has to follow the navigation, which would discard a script added earlier.
    await page.addScriptTag({ content: output[0].code })
  })
  afterAll(async () => {
    // The browser is undefined if `beforeAll` failed before the launch.
    await browser?.close()
    rmSync(folder, { recursive: true })
  })

  // Decodes the file in the page and describes the sound around the first block boundary, where a
  // gap or a repeated piece would show.
  async function measure(path: string, maxSeconds?: number) {
    await page.locator('input').setInputFiles(path)
    // Playwright sends the function to the page as source text, so it cannot see outer variables;
    // `maxSeconds` has to be passed as an argument.
    return page.evaluate(async (maxSeconds) => {
      const file = document.querySelector('input')?.files?.[0] as File
      let isReadWhole = false
      // Only the fallback in `decodeInBlocks` calls `arrayBuffer` on the file itself, so this
      // records whether Chromium decoded it as a whole. The prototype's method is called because
      // the replacement would call itself.
      file.arrayBuffer = () => {
        isReadWhole = true
        return Blob.prototype.arrayBuffer.call(file)
      }
      const { samples, durationSeconds } = await decoder.decodeToMono(file, { maxSeconds })
      // The two seconds around the end of the first block.
      const part = samples.subarray(29 * 16_000, 31 * 16_000)
      // The mean square of a sine is half its squared amplitude, so doubling it before taking the
      // root gives the amplitude back. The frequency is the number of upward zero crossings
      // divided by the two seconds: 880 crossings are 440 Hz. The default of 1 keeps the first
      // sample, which has no predecessor, from counting as a crossing.
      return {
        isReadWhole,
        durationSeconds,
        amplitude: Math.sqrt((2 * part.reduce((sum, sample) => sum + sample ** 2, 0)) / part.length),
        hertz: part.filter((sample, index) => sample > 0 && (part[index - 1] ?? 1) <= 0).length / 2,
      }
    }, maxSeconds)
  }

  // The last column tells whether the whole file must be read at once. The rates cover both ways
  // through `readBlocks`: 16000 Hz is passed on as it is, while 8000, 44100 and the tone's own
  // 48000 Hz are resampled.
  it.each([
    ['a.wav', ['-ar', '8000'], false],
    ['b.wav', ['-ar', '16000', '-c:a', 'pcm_s24le'], false],
    ['a.mp3', ['-ar', '44100'], false],
    ['a.m4a', [], false],
    ['a.ogg', [], false],
    ['a.flac', [], false],
    ['a.webm', [], false],
    ['a.mov', PICTURE, false],
    // Only Chromium's own decoder reads MP3 inside a WAV file.
    ['c.wav', ['-c:a', 'libmp3lame'], true],
  ])('decodes %s %j to the mean of its channels', async (name, options, isReadWhole) => {
    const found = await measure(makeMedia(join(folder, name), ...STEREO_TONE, ...options))
    expect(found.isReadWhole).toBe(isReadWhole)
    expect(found.durationSeconds).toBeCloseTo(SECONDS, 0)
    // The left channel is silent and the right one has 0.5, so their mean is 0.25. One decimal
    // place allows a deviation of 0.05, enough for lossy formats.
    expect(found.amplitude).toBeCloseTo(0.25, 1)
    expect(Math.abs(found.hertz - 440)).toBeLessThan(2)
  })

  it('keeps the volume of speech in one channel of surround sound', async () => {
    // Only the third of six channels carries the tone. A mean of all six would give about 0.08;
    // leaving out the silent ones keeps 0.5.
    const tone = `aevalsrc=0|0|0.5*sin(2*PI*440*t)|0|0|0:c=5.1:s=16000:d=${SECONDS}`
    expect((await measure(makeMedia(join(folder, 'surround.wav'), '-f', 'lavfi', '-i', tone))).amplitude).toBeCloseTo(
      0.5,
      1,
    )
  })

  it('leaves out what was trimmed off a video but is still in the file', async () => {
    const video = makeMedia(join(folder, 'untrimmed.mp4'), ...STEREO_TONE, ...PICTURE)
    // Copying the streams without encoding them again can leave earlier packets in the file, at
    // negative times. The reader starts at zero, so 12 of the 32 seconds are expected.
    const trimmed = makeMedia(join(folder, 'trimmed.mp4'), '-ss', '20', '-i', video, '-c', 'copy')
    expect((await measure(trimmed)).durationSeconds).toBeCloseTo(SECONDS - 20, 0)
  })

  it.each(['aac', 'flac', 'opus'])('continues after a damaged spot in a .%s file', async (extension) => {
    const path = makeMedia(join(folder, `damaged.${extension}`), ...STEREO_TONE, '-ar', '16000')
    const bytes = readFileSync(path)
    // In an Ogg file the damage has to hit the header of a page.
    const start = Math.max(bytes.length >> 1, bytes.indexOf('OggS', bytes.length >> 1))
    // Overwrites 2000 bytes from the middle on. For files without an Ogg header the search gives
    // -1, so the middle itself is used. Up to four seconds may be lost.
    writeFileSync(path, bytes.fill(0x55, start, start + 2000))
    expect((await measure(path)).durationSeconds).toBeGreaterThan(SECONDS - 4)
  })

  it('reads a cut-off file as far as it goes', async () => {
    const path = makeMedia(join(folder, 'cut.mp3'), ...STEREO_TONE, '-ar', '16000', '-q:a', '5')
    const bytes = readFileSync(path)
    writeFileSync(path, bytes.subarray(0, bytes.length >> 1))
    expect((await measure(path)).durationSeconds).toBeCloseTo(SECONDS / 2, 0)
  })

  it('refuses an MPEG video instead of reading scraps of it as MP3', async () => {
    const options = [...STEREO_TONE, ...PICTURE, '-r', '25', '-c:a', 'libmp3lame']
    // The MP3 reader may take the file for its own, but for that format no refused packet is
    // skipped. Chromium's decoder then has to fail as well before `decodeToMono` reports the file
    // as unreadable.
    await expect(measure(makeMedia(join(folder, 'a.mpg'), ...options))).rejects.toThrow('file-unreadable')
  })

  it('stops soon after the maximum length that the caller accepts', async () => {
    const { durationSeconds } = await measure(makeMedia(join(folder, 'long.wav'), ...STEREO_TONE), 10)
    // The length is checked after each block, and a block lasts about 30 seconds. A limit of 10
    // therefore yields about 30 of the 32 seconds.
    expect(durationSeconds).toSatisfy((seconds) => seconds > 10 && seconds < SECONDS - 1)
  })

  it('yields to the event loop between blocks, so that a stop takes effect', async () => {
    // At 16 kHz nothing is resampled, so the pause in `readBlocks` is what lets the queued stop
    // run between the first block and the second.
    await page.locator('input').setInputFiles(makeMedia(join(folder, 'plain.wav'), ...STEREO_TONE, '-ar', '16000'))
    const decoding = page.evaluate(() => {
      const file = document.querySelector('input')?.files?.[0] as File
      const stop = new AbortController()
      // The signal is checked once per block. The first check queues the stop as a separate task, like a click.
      stop.signal.throwIfAborted = () => {
        AbortSignal.prototype.throwIfAborted.call(stop.signal)
        setTimeout(() => stop.abort(new Error('Stopped')))
      }
      // Returns a short text instead of the samples. If the stop came too late, the promise would
      // resolve and the expectation would fail.
      return decoder.decodeToMono(file, { signal: stop.signal }).then(() => 'Finished')
    })
    await expect(decoding).rejects.toThrow('Stopped')
  })

  it('gives up when it is stopped', async () => {
    await page.locator('input').setInputFiles(makeMedia(join(folder, 'stopped.wav'), ...STEREO_TONE))
    const decoding = page.evaluate(() => {
      const file = document.querySelector('input')?.files?.[0] as File
      // The signal is aborted from the start. Both `catch` blocks on the way check it first, so
      // its own reason comes out instead of a fallback attempt or `file-unreadable`.
      return decoder.decodeToMono(file, { signal: AbortSignal.abort(new Error('Stopped')) })
    })
    await expect(decoding).rejects.toThrow('Stopped')
  })
})
