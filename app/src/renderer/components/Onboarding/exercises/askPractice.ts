/** The Ask exercise's state machine. It infers what happened from the recording events and its own field. */

export type AskTask = 'rewrite' | 'ask'

export interface AskPractice {
  task: AskTask
  stage: 'idle' | 'selected' | 'recording' | 'processing' | 'done' | 'noReplace'
  /** The extra round in which the result is asked for in a window. */
  windowTry: 'off' | 'active' | 'done' | 'replaced'
  isDone: Record<AskTask, boolean>
  /** The field's content at the last selection. */
  remembered: string
}

export type AskEvent =
  | { type: 'select-all'; text: string; forWindow: boolean }
  | { type: 'selection'; text: string; isEmpty: boolean }
  | { type: 'input'; text: string }
  | { type: 'recording-started' | 'recording-stopped' | 'cancelled' | 'answer-shown' | 'timed-out' }
  | { type: 'switch'; task: AskTask }

export const ASK_PRACTICE_START: AskPractice = {
  task: 'rewrite',
  stage: 'idle',
  windowTry: 'off',
  isDone: { rewrite: false, ask: false },
  remembered: '',
}

/** Returns the state changes and the analytics action for an event, or undefined when the event is ignored. */
export function reactTo(
  event: AskEvent,
  practice: AskPractice,
): (Partial<AskPractice> & { action?: string }) | undefined {
  const { task, stage, windowTry, remembered } = practice
  const done = { stage: 'done', isDone: { ...practice.isDone, [task]: true } } as const

  switch (event.type) {
    case 'select-all':
      return event.forWindow
        ? { stage: 'selected', remembered: event.text, windowTry: 'active', action: 'ask_window_tip_started' }
        : { stage: 'selected', remembered: event.text, windowTry: 'off', action: 'ask_select_clicked' }
    case 'selection':
      if (task !== 'rewrite' || windowTry === 'active' || !['idle', 'selected', 'noReplace'].includes(stage)) return
      return event.isEmpty ? { stage: 'idle' } : { stage: 'selected', remembered: event.text }
    case 'input':
      if (task !== 'rewrite' || event.text === remembered) return
      if (windowTry === 'active' || windowTry === 'done') {
        return { stage: 'done', windowTry: 'replaced', action: 'ask_window_tip_replaced' }
      }
      return stage === 'done' ? undefined : { ...done, action: 'ask_rewrite_completed' }
    case 'recording-started':
      return { stage: 'recording' }
    case 'recording-stopped':
      if (stage !== 'recording') return
      if (task === 'ask') return { ...done, action: 'ask_question_completed' }
      if (windowTry === 'active') return { stage: 'done', windowTry: 'done', action: 'ask_window_tip_completed' }
      return { stage: 'processing' }
    case 'cancelled':
      // The stop that follows must not count as a question that was asked.
      if (stage !== 'recording' && stage !== 'processing') return
      return { stage: windowTry === 'active' ? 'selected' : 'idle' }
    case 'answer-shown':
    case 'timed-out':
      if (stage !== 'processing') return
      return { stage: 'noReplace', action: 'ask_rewrite_no_replace' }
    case 'switch':
      return { task: event.task, stage: 'idle', windowTry: 'off' }
  }
}
