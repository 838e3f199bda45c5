/*
 * Checks that inserting text into another window leaves the user's clipboard as it was. The tests
 * put something on the clipboard, insert a text through the desktop API, and then read both the
 * letter and the clipboard. They cover formatted text, a large image, copied files, and a copy
 * made right after the insertion, which must win over the restored content.
 */
import { spawn } from 'node:child_process'
import { setTimeout as wait } from 'node:timers/promises'
import { expect } from 'vitest'
import { copy, readClipboard } from './desk/clipboard'
import type { Vudedir } from './desk/vudedir'
import { journey } from './journey'

/**
 * The text is handed over as an argument, because the inner function runs in the page and cannot
 * see variables of the test.
 */
const insert = async (vudedir: Vudedir, text: string) =>
  (await vudedir.mainPage()).evaluate((text) => window.desktopAPI.insertTextAndWait(text, {}), text)

journey('inserted texts arrive in order, and formatted clipboard text is restored', async ({ desk, vudedir }) => {
  const letter = await desk.openTextWindow()
  await copy(desk, letter, { 'text/plain': 'mine', 'text/html': '<b>mine</b>' })
  // Requested in one call, because two separate calls can reach the page in either order.
  const sent = await (await vudedir.mainPage()).evaluate(() =>
    Promise.all(['Hello. ', 'How are you? '].map((text) => window.desktopAPI.insertTextAndWait(text, {}))),
  )
  expect(sent).toEqual([true, true])
  await expect.poll(letter.text).toBe('Hello. How are you? ')
  await expect.poll(() => readClipboard(desk)).toBe('mine')
  // Read once, without polling: when the plain text is back, the HTML must be back too.
  expect(await readClipboard(desk, 'text/html')).toContain('<b>mine</b>')
})

journey('a large clipboard image is restored after an insertion', async ({ desk, vudedir }) => {
  const letter = await desk.openTextWindow()
  await letter.page.evaluate(async () => {
    // Random pixels hardly compress, which keeps the PNG large. The 400 by 400 image has 640,000
    // bytes, and getRandomValues accepts at most 65,536 per call, so the loop runs ten times;
    // subarray cuts the last piece short at the end of the data.
    const pixels = new ImageData(400, 400)
    for (let start = 0; start < pixels.data.length; start += 65_536) {
      crypto.getRandomValues(pixels.data.subarray(start, start + 65_536))
    }
    const canvas = new OffscreenCanvas(pixels.width, pixels.height)
    canvas.getContext('2d')?.putImageData(pixels, 0, 0)
    await navigator.clipboard.write([new ClipboardItem({ 'image/png': await canvas.convertToBlob() })])
  })
  const image = await readClipboard(desk, 'image/png')
  expect(image?.length).toBeGreaterThan(300_000)

  await insert(vudedir, 'Hello. ')
  await expect.poll(letter.text).toBe('Hello. ')
  // The image is gone for a moment while the inserted text is being pasted. Without this check, a
  // clipboard that was never touched would pass as a restored one.
  expect(await readClipboard(desk, 'image/png')).toBeUndefined()
  await expect.poll(() => readClipboard(desk, 'image/png')).toBe(image)
})

journey('text copied right after an insertion stays on the clipboard', async ({ desk, vudedir }) => {
  const letter = await desk.openTextWindow()
  await copy(desk, letter, { 'text/plain': 'old' })
  await insert(vudedir, 'Hello. ')
  await copy(desk, letter, { 'text/plain': 'new' })
  // A fixed pause, because polling would succeed at once: 'new' is already there, and the question
  // is whether a late restore overwrites it.
  await wait(1500)
  expect(await readClipboard(desk)).toBe('new')
})

journey('copied files are restored to the clipboard after an insertion', async ({ desk, vudedir }) => {
  const letter = await desk.openTextWindow()
  const files = 'file:///home/a.txt\r\nfile:///home/b.txt'
  // xclip offers the list under the type that file managers use, and takes over the clipboard once
  // its input has ended.
  const fileManager = spawn('xclip', ['-selection', 'clipboard', '-target', 'text/uri-list'], { env: desk.environment })
  fileManager.stdin.end(files)
  await expect.poll(() => readClipboard(desk, 'text/uri-list')).toBe(files)

  await insert(vudedir, 'Hello. ')
  await expect.poll(letter.text).toBe('Hello. ')
  await expect.poll(() => readClipboard(desk, 'text/uri-list')).toBe(files)
})
