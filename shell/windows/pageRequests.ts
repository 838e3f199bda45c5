import type { Rectangle } from 'x11'
import { answerQuestion } from '../requests'
import { runtime } from '../runtime'
import { windows } from './registry'
import type { WebContents } from './webContents'

/** Window requests from the shell's page script. */
export function setupPageRequests(): void {
  const windowOf = (contents: WebContents) => windows().find((window) => window.id === contents.id)
  answerQuestion('close', (contents) => windowOf(contents)?.close())
  answerQuestion('context menu', (contents, details) => void contents.emit('context-menu', {}, details))
  answerQuestion('file paths', (contents, count) => windowOf(contents)?.filePaths(count as number))
  answerQuestion('painted areas', (contents, areas) =>
    runtime().display.tellWindow(contents.id, 'setPaintedAreas', areas as Rectangle[]),
  )
  answerQuestion('drag window', (contents) => {
    const window = windowOf(contents)
    if (window) runtime().display.tell('dragWithPointer', window.id, window.getBounds())
  })
}
