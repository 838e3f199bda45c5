/**
 * Where an answer may be pasted: only into the window from which its question was spoken, only once, and only until a newer
 * question is spoken from another window.
 */
import { randomUUID } from 'node:crypto'
import { clipboard } from 'electron'
import type { InsertionResult, InsertionState } from '../../shared/ask'
import { formatAnswerText } from '../../shared/text/answerFormatting'
import { enqueueTextInsertion } from '../insertion/insertionQueue'
import { captureSourceWindow, restoreSourceWindow, type SourceWindow } from '../localLlm/sourceWindow'
import { withSystemLineBreaks } from '../utils/lineBreaks'
import { getWindow } from '../windowManager'
import { hideAskWindow, sendToAskWindow, showAskWindow } from '../windowManager/askWindowHandler'

interface InsertionTarget {
  id: string
  /** Null while the capture runs, and when it failed. */
  source: SourceWindow | null
}

let insertionTarget: InsertionTarget | undefined
let inserting = false
/** By run id, so that a late answer still finds the destination of its own recording. */
const recordingTargets = new Map<string, InsertionTarget | undefined>()
const insertionTargets = new Map<string, InsertionTarget>()
const answerInsertions = new Map<string, { sessionId: string; text: string; target?: InsertionTarget }>()

export const getInsertionState = (): InsertionState => ({
  targetId: insertionTarget?.source ? insertionTarget.id : null,
  inserting,
})

const publish = () => sendToAskWindow('ask:insertion-state', getInsertionState())

export function captureInsertionTarget(runId: string | null): void {
  // A follow-up spoken from the Ask window keeps the destination of the earlier question.
  if (!getWindow('ask')?.isFocused()) {
    insertionTarget = getWindow('main')?.isFocused() ? undefined : captureForegroundWindow()
    publish()
  }
  if (runId) recordingTargets.set(runId, insertionTarget)
}

function captureForegroundWindow(): InsertionTarget {
  const target: InsertionTarget = { id: randomUUID(), source: null }
  insertionTargets.set(target.id, target)
  void captureSourceWindow().then((source) => {
    target.source = source
    if (target === insertionTarget) publish()
  })
  return target
}

/** The target of a recording, or the current one for a request without a recording. */
export const getInsertionTargetId = (runId?: string): string | null =>
  (runId ? recordingTargets.get(runId) : insertionTarget)?.id ?? null

export function registerAnswer(sessionId: string, answer: string, targetId?: string | null) {
  const answerId = randomUUID()
  const target = insertionTargets.get(targetId ?? '')
  answerInsertions.set(answerId, { sessionId, text: formatAnswerText(answer), target })
  return { answerId, insertionTargetId: target?.id ?? null }
}

export function clearInsertionContext(): void {
  insertionTarget = undefined
  recordingTargets.clear()
  insertionTargets.clear()
  answerInsertions.clear()
  publish()
}

/** `mayInsert` is asked again after every wait: the conversation can end while the answer is in the queue. */
export async function insertAnswer(
  sessionId: string,
  answerId: string,
  mayInsert: () => boolean,
): Promise<InsertionResult> {
  const record = answerInsertions.get(answerId)
  const source = record?.target?.source
  const isCurrent = () => mayInsert() && record?.sessionId === sessionId && record.target === insertionTarget
  if (inserting || !source || !isCurrent()) return { ok: false, reason: 'unavailable' }

  inserting = true
  publish()
  try {
    hideAskWindow()
    const beforePaste = async () => isCurrent() && (await restoreSourceWindow(source)) && isCurrent()
    const isPasted = await enqueueTextInsertion(record.text, beforePaste, { caretContext: true })
    if (!isCurrent()) return { ok: false, reason: 'unavailable' }
    if (isPasted) {
      insertionTarget = undefined
      return { ok: true }
    }
    await clipboard.writeText(withSystemLineBreaks(record.text))
    showAskWindow()
    return { ok: false, reason: 'paste-manually' }
  } catch (error) {
    console.warn('contextSessionManager: insertion failed', error)
    if (isCurrent()) showAskWindow()
    return { ok: false, reason: 'insert-failed' }
  } finally {
    inserting = false
    publish()
  }
}
