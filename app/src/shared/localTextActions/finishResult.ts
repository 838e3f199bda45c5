import { formatEmailText } from '../text/answerFormatting'
import type { LocalActionRoute } from './route'

export interface LocalActionResult {
  text: string
  /** Whether the text may be shown as a result and inserted. */
  valid: boolean
  error: 'model-failed' | null
}

/** A correction or an e-mail shorter than this share of its source has lost content. */
const SHORTEST_REWRITE = 0.3

export function finishActionResult(
  { action, command }: LocalActionRoute,
  selection: string,
  output?: string | null,
): LocalActionResult {
  let text = (output ?? '').trim()
  if (action === 'email') text = formatEmailText(removeEmailScaffold(text, selection, command))
  if (action === 'list') text = removeItemPeriods(text)

  const keepsContent = action === 'fix' || action === 'email'
  const valid = text !== '' && !(keepsContent && text.length < SHORTEST_REWRITE * selection.trim().length)
  return { text, valid, error: valid ? null : 'model-failed' }
}

const splitLines = (text: string) => text.split(/\r\n?|\n/)

const removeItemPeriods = (list: string) =>
  splitLines(list)
    .map((line) => line.trim().replace(/[.。]+$/, ''))
    .join('\n')

const SCAFFOLD_LABEL = /^(?:(greeting|closing)(?: line)?|(body))[ \t]*:$/i
const SENDER_PLACEHOLDER = /^[[<]?sender name[\]>]?$/i

function scaffoldLabel(line: string): string | undefined {
  const [, outer, body] = SCAFFOLD_LABEL.exec(line.trim()) ?? []
  return (outer ?? body)?.toLowerCase()
}

/** Whether the text is laid out under the three headings "Greeting:", "Body:" and "Closing:". */
function hasScaffold(text: string): boolean {
  const labels = splitLines(text.trim()).map(scaffoldLabel)
  return labels[0] === 'greeting' && labels.filter(Boolean).join() === 'greeting,body,closing'
}

/** Small models sometimes print the template that they were told to follow. */
function removeEmailScaffold(answer: string, selection: string, command: string): string {
  if (!hasScaffold(answer) || hasScaffold(selection)) return answer
  const wantsPlaceholder = [selection, command].some((text) => /sender name/i.test(text))
  return splitLines(answer)
    .filter((line) => !scaffoldLabel(line) && (wantsPlaceholder || !SENDER_PLACEHOLDER.test(line.trim())))
    .join('\n')
    .replace(/\n(?:[ \t]*\n){2,}/g, '\n\n')
    .trim()
}
