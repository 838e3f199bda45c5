import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import { expect } from 'vitest'
import type { Desk } from '.'
import type { TextWindow } from './textWindow'

/** Reads the clipboard as another program would. Returns nothing if the format is missing. */
export const readClipboard = (desk: Desk, format = 'UTF8_STRING') =>
  promisify(execFile)('xclip', ['-out', '-selection', 'clipboard', '-target', format], {
    env: desk.environment,
    encoding: 'latin1',
  }).then(
    ({ stdout }) => stdout,
    () => undefined,
  )

/** Copies from the text window, putting the given text on the clipboard for each format. */
export async function copy(desk: Desk, letter: TextWindow, content: Record<string, string>) {
  await letter.page.evaluate((content) => {
    const write = (event: ClipboardEvent) => {
      for (const [type, value] of Object.entries(content)) event.clipboardData?.setData(type, value)
      event.preventDefault()
    }
    addEventListener('copy', write, { once: true })
  }, content)
  await desk.press('ctrl+c')
  await expect.poll(() => readClipboard(desk)).toBe(content['text/plain'])
}
