/*
 * Checks the clipboard and the global hotkeys of a running trial application, with xclip and
 * xdotool acting as the other programs on the same X11 display. The build, the display and the
 * application are set up once and shared, so clipboard contents and registered hotkeys carry over
 * from one test to the next. Functions given to `trial.run` receive the shell's modules, and
 * `kept` holds values between such runs.
 */
import { execFileSync, spawn } from 'node:child_process'
import { once } from 'node:events'
import { setTimeout as delay } from 'node:timers/promises'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { build } from '../scripts/build'
import { canRun, removeFolder, startDisplay, startTrial, type TrialApplication } from './trial/run'

describe.skipIf(!canRun())('the shell', { timeout: 60_000 }, () => {
  let display: Awaited<ReturnType<typeof startDisplay>>
  let trial: TrialApplication

  // The application needs the display's name, so the display comes first. Building takes part of
  // this time, hence a longer limit than the 60 seconds of a test.
  beforeAll(async () => {
    await build()
    display = await startDisplay()
    trial = startTrial({ display: display.name })
    await trial.ready
  }, 120_000)

  // The application ends before its display is stopped.
  afterAll(async () => {
    await trial?.end('SIGTERM')
    display?.stop()
    removeFolder(trial.folder)
  })

  // Points the tools at the test display instead of the one the tests were started from.
  const environment = () => ({ ...process.env, DISPLAY: display.name })
  // Latin-1 turns each byte into one character, so lengths count bytes and binary data survives
  // the conversion.
  const paste = (...args: string[]) =>
    execFileSync('xclip', ['-out', ...args], { env: environment(), maxBuffer: 10_000_000 }).toString('latin1')
  /** Another program that owns the clipboard and serves its text until something else is copied. */
  async function copy(text: string, ...args: string[]) {
    const program = spawn('xclip', ['-in', ...args], { env: environment(), stdio: ['pipe', 'ignore', 'ignore'] })
    // Closing the input tells xclip that the text is complete.
    program.stdin.end(text)
    await once(program, 'exit')
    // It only takes the clipboard after it has forked into the background.
    await expect.poll(() => paste(...args)).toBe(text)
  }

  test('offers several formats to other programs, at any size', async () => {
    await trial.run(async ({ clipboard, ClipboardItem }) => {
      await clipboard.write([
        new ClipboardItem({
          'text/plain': 'grün',
          'text/html': '<b>grün</b>',
          'image/png': new Blob(['x'.repeat(1_000_000)]),
        }),
      ])
      await clipboard.selection.writeText('marked')
    })
    // The ü is two bytes in UTF-8, so the expected text is the five bytes of 'grün' read as
    // Latin-1.
    expect(paste('-selection', 'clipboard', '-target', 'UTF8_STRING')).toBe(Buffer.from('grün').toString('latin1'))
    // The markup has 11 characters, and the two-byte ü makes it 12 bytes.
    expect(paste('-selection', 'clipboard', '-target', 'text/html')).toHaveLength('<b>grün</b>'.length + 1)
    expect(paste('-selection', 'clipboard', '-target', 'image/png')).toHaveLength(1_000_000)
    expect(paste('-selection', 'primary')).toBe('marked')
  })

  test('reads what other programs copied, at any size', async () => {
    await copy('y'.repeat(1_000_000), '-selection', 'clipboard')
    expect(await trial.run(async ({ clipboard }) => (await clipboard.readText()).length)).toBe(1_000_000)
    // Only this one format is offered, so the item read back must list exactly one type.
    await copy('<i>a</i>', '-selection', 'clipboard', '-target', 'text/html')
    const seen = await trial.run(async ({ clipboard }) => {
      const [item] = await clipboard.read()
      return {
        types: item?.types,
        html: await (await item?.getType('text/html'))?.text(),
      }
    })
    expect(seen).toEqual({ types: ['text/html'], html: '<i>a</i>' })
  })

  test('clears the clipboard regardless of its owner', async () => {
    await copy('theirs', '-selection', 'clipboard')
    const left = await trial.run(async ({ clipboard }) => {
      clipboard.clear()
      return [(await clipboard.read())[0]?.types, await clipboard.readText()]
    })
    // An empty clipboard still yields one item, with no types. Without an item, the first value
    // would be undefined.
    expect(left).toEqual([[], ''])
  })

  test('fires a hotkey once per press, and leaves other keys to the focused window', async () => {
    const taken = await trial.run(({ globalShortcut, kept }) => {
      kept.pressed = 0
      const press = () => kept.pressed++
      return [
        globalShortcut.register('Control+Alt+K', press),
        globalShortcut.register('Alt+Ctrl+k', press),
        // Already taken by the window manager.
        globalShortcut.register('Alt+Tab', press),
      ]
    })
    // The second accelerator is the first one in another order and letter case, so it counts as
    // taken.
    expect(taken).toEqual([true, false, false])
    const keys = (...args: string[]) => execFileSync('xdotool', args, { env: environment() })
    const pressed = () => trial.run(({ kept }) => kept.pressed)
    // Only the first combination is registered. Ctrl+K without Alt must not add to the count.
    keys('key', 'ctrl+alt+k', 'ctrl+k')
    await expect.poll(pressed).toBe(1)
    // Holding the keys produces repeats, which must count as a single press: the total goes from 1
    // to 2.
    keys('keydown', 'ctrl', 'keydown', 'alt', 'keydown', 'k')
    // Long enough for key repeat to start.
    await delay(900)
    keys('keyup', 'k', 'keyup', 'alt', 'keyup', 'ctrl')
    await expect.poll(pressed).toBe(2)

    await trial.run(({ globalShortcut }) => globalShortcut.unregisterAll())
    keys('key', 'ctrl+alt+k')
    // The count is already 2, so polling for it would succeed at once. The fixed wait gives an
    // unwanted press time to arrive.
    await delay(100)
    expect(await pressed()).toBe(2)
  })
})
