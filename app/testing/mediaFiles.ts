/** Real media files for page tests and journeys, and dropping them on a page. */
import { execFileSync } from 'node:child_process'
import type { Locator } from 'playwright-core'

/** Writes the file with ffmpeg, in the format given by its extension. Returns its path. */
export function makeMedia(file: string, ...options: string[]): string {
  execFileSync('ffmpeg', ['-loglevel', 'error', ...options, file])
  return file
}

/** ffmpeg's options for a steady tone, which counts as speech without any pause. */
export const tone = (seconds: number, hertz = 200) => ['-f', 'lavfi', '-i', `sine=${hertz}:r=8000:d=${seconds}`]

/** Drags the files in from outside, as from the file manager, so that the page learns their paths. */
export async function dropFiles(target: Locator, files: string[]): Promise<void> {
  await target.scrollIntoViewIfNeeded()
  const { x = 0, y = 0, width = 0, height = 0 } = (await target.boundingBox()) ?? {}
  const drag = { x: x + width / 2, y: y + height / 2, data: { items: [], files, dragOperationsMask: 1 } }
  const page = target.page()
  const devtools = await page.context().newCDPSession(page)
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
    await devtools.send('Input.dispatchDragEvent', { type, ...drag })
  }
  await devtools.detach()
}
