/** The conversation of Cloud and own-key mode, as the main process reports it. */
import { useEffect, useEffectEvent, useState } from 'react'
import type {
  AskAnswer,
  AskErrorCode,
  AskStatus,
  ContextSessionSnapshot,
  DisplayedTurn,
  InsertionState,
} from '../../../shared/ask'

/**
 * Treated as immutable: the helpers below return a new object, or the same one when nothing
 * changes.
 */
export interface Conversation {
  /**
   * Null until an answer or a reopened conversation brings an id. Without one, `insertAnswer` does
   * nothing.
   */
  sessionId: string | null
  turns: DisplayedTurn[]
  /** The question that is being answered. */
  pendingQuestion: string
  /** "working" is the time between the end of a recording and its transcript. */
  phase: 'idle' | 'listening' | 'working' | 'thinking'
  /**
   * Cleared by the next recording or "thinking" status, and by every update that starts from
   * `EMPTY`.
   */
  error?: ConversationErrorCode
  /** The user chose an empty conversation, which waits for its first question. */
  isNew: boolean
}

const EMPTY: Conversation = { sessionId: null, turns: [], pendingQuestion: '', phase: 'idle', isNew: false }
const NO_TARGET: InsertionState = { targetId: null, inserting: false }
/**
 * Maps the reason of a refused insertion to the error to show. `unavailable` maps to undefined, so
 * that refusal leaves the conversation as it is.
 */
const INSERTION_ERRORS = {
  'paste-manually': 'pasteManually',
  'insert-failed': 'insertFailed',
  unavailable: undefined,
} as const

export type ConversationErrorCode = AskErrorCode | 'pasteManually' | 'insertFailed'

/**
 * An error or a session id alone does not count as activity.
 */
export const hasActivity = ({ turns, pendingQuestion, phase }: Conversation): boolean =>
  turns.length > 0 || pendingQuestion !== '' || phase !== 'idle'

/** A status from an earlier question must not end the listening phase of a new one. */
const unlessListening = ({ phase }: Conversation, next: Conversation['phase']) => (phase === 'listening' ? phase : next)

/**
 * Appends an answer to the turns of its own session; one from another session starts a new list,
 * so the turns of two sessions never mix. Building on `EMPTY` also drops the pending question, the
 * error and `isNew`.
 */
function withAnswer(current: Conversation, message: AskAnswer): Conversation {
  const { answerId: id, sessionId, question, answer, selectedText: selection, insertionTargetId } = message
  const earlier = sessionId === current.sessionId ? current.turns : []
  const turns = [...earlier, { id, question, answer, selection, insertionTargetId }]
  return { ...EMPTY, sessionId, turns, phase: unlessListening(current, 'idle') }
}

/**
 * "thinking" shows the question and removes the old error. Other phases remove the question, and
 * only "error" sets a code, "other" by default. An "idle" that follows an error therefore leaves
 * the error on screen.
 */
function withStatus(current: Conversation, { phase, question = '', code = 'other' }: AskStatus): Conversation {
  if (phase === 'thinking') {
    return { ...current, pendingQuestion: question, phase: unlessListening(current, phase), error: undefined }
  }
  const error = phase === 'error' ? code : current.error
  return { ...current, pendingQuestion: '', phase: unlessListening(current, 'idle'), error }
}

function withRecording(current: Conversation, isRecording: boolean): Conversation {
  if (isRecording) return { ...current, phase: 'listening', error: undefined }
  // A recording that ends in another phase changes nothing, and returning the same object lets
  // React skip the render.
  return current.phase === 'listening' ? { ...current, phase: 'working' } : current
}

export type ConversationEvent = 'question' | 'answer' | 'context-added' | 'error' | 'reopened' | 'reset'

/** `onEvent` is for what the view does besides drawing: expanding, focusing, leaving the Recent list. */
export function useAskConversation(onEvent: (event: ConversationEvent) => void) {
  const [conversation, setConversation] = useState(EMPTY)
  const [snapshot, setSnapshot] = useState<ContextSessionSnapshot>()
  const [insertion, setInsertion] = useState(NO_TARGET)
  // Lets subscriptions that are made once call the `onEvent` of the latest render.
  const emit = useEffectEvent(onEvent)

  const receiveAnswer = useEffectEvent((answer: AskAnswer) => {
    setConversation((current) => withAnswer(current, answer))
    setSnapshot(answer.snapshot)
    setInsertion(answer.insertionState)
    onEvent('answer')
    // `conversation` is still the one from the last render, before this answer was added. The
    // comparison thus asks whether the answer continues the session on screen, so the first answer
    // of a new session does not report added context.
    if (answer.contextAdded && answer.sessionId === conversation.sessionId) onEvent('context-added')
  })

  useEffect(() => {
    const { askWindow, contextSession } = window.desktopAPI
    contextSession.getState().then(
      (state) => {
        setSnapshot(state)
        setInsertion(state.insertionState)
      },
      // The next change of the session brings its state.
      () => {},
    )
    const subscriptions = [
      contextSession.onState(setSnapshot),
      askWindow.onInsertionState(setInsertion),
      askWindow.onAnswer(receiveAnswer),
      askWindow.onStatus((status) => {
        setConversation((current) => withStatus(current, status))
        if (status.phase !== 'idle') emit(status.phase === 'error' ? 'error' : 'question')
      }),
      askWindow.onRecording(({ isRecording, isPrompt }) => {
        // Recordings that are not for a prompt leave the conversation alone.
        if (!isPrompt) return
        setConversation((current) => withRecording(current, isRecording))
        if (isRecording) emit('question')
      }),
      askWindow.onConversation(({ sessionId, turns, snapshot, insertionState }) => {
        // Replaces everything, the phase included, unlike an answer, which lets a running
        // recording go on.
        setConversation({ ...EMPTY, sessionId, turns })
        setSnapshot(snapshot)
        setInsertion(insertionState)
        emit('reopened')
      }),
      askWindow.onReset(() => {
        setConversation(EMPTY)
        setInsertion(NO_TARGET)
        emit('reset')
      }),
    ]
    return () => {
      for (const unsubscribe of subscriptions) unsubscribe()
    }
  }, [])

  function startNew() {
    window.desktopAPI.askWindow.newConversation()
    // Keeps the phase, so that a recording already under way still shows as such.
    setConversation(({ phase }) => ({ ...EMPTY, phase, isNew: true }))
  }

  /** On return from the Recent list, an empty conversation is shown as a new one. */
  const resume = () => setConversation((current) => ({ ...current, isNew: !hasActivity(current) }))

  async function insertAnswer(answerId: string) {
    // The id is taken before the wait. If another session is on screen by the time the result
    // arrives, its error is dropped instead of appearing in the wrong conversation. A call that
    // rejects is reported like a failed insertion.
    const { sessionId } = conversation
    if (!sessionId) return
    const code = await window.desktopAPI.askWindow.insert(sessionId, answerId).then(
      (result) => (result.ok ? undefined : INSERTION_ERRORS[result.reason]),
      () => INSERTION_ERRORS['insert-failed'],
    )
    if (code) setConversation((current) => (current.sessionId === sessionId ? { ...current, error: code } : current))
  }

  return { conversation, snapshot, insertion, startNew, resume, insertAnswer }
}
