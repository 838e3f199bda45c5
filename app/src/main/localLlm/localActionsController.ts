/**
 * Owns the conversation of Ask in Local mode and makes every decision about it. The Ask window draws the state and sends
 * intents, and the main window stores the finished turns. No selection, question or answer may reach the log.
 */
import { randomUUID } from 'node:crypto'
import { clipboard } from 'electron'
import { errorMessage } from '../../shared/errors'
import {
  isBusyPhase,
  isModelError,
  type LocalActionRequest,
  type LocalActionsState,
  type LocalVoiceResult,
  type SavedLocalConversation,
} from '../../shared/localActions'
import {
  buildActionRequest,
  buildLocalChatRequest,
  finishActionResult,
  getLocalActionQuestion,
  type LocalActionInput,
  MAX_SELECTION_CHARS,
  routeAction,
} from '../../shared/localTextActions'
import { getIsRecording, type RecordingStateListener } from '../appState'
import { getHistoryNamespace } from '../contextSession/historyNamespace'
import { enqueueTextInsertion } from '../insertion/insertionQueue'
import { isLocalNetworkLockEnabled } from '../localMode/localNetworkLock'
import { sendToWindows } from '../messaging/channels'
import { withSystemLineBreaks } from '../utils/lineBreaks'
import {
  ensureAskWindow,
  hideAskWindow,
  sendToAskWindow,
  setAskWindowMinimized,
  showAskWindow,
} from '../windowManager/askWindowHandler'
import { getActiveLocalLlmId } from './localLlmPreferences'
import { cancelLocalLlm, preloadLocalLlm, runLocalLlm } from './localLlmService'
import { getLlmStatus, requireLlm } from './localLlmStore'
import * as voiceQuestion from './localVoiceQuestion'
import { restoreSourceWindow, type SourceWindow } from './sourceWindow'

/**
 * Null while no conversation is open. It is replaced as a whole, never changed in place, so a
 * `turns` array read before a wait stays as it was.
 */
let state: LocalActionsState | null = null
/** Where the current selection came from. */
let sourceWindow: SourceWindow | null = null
/** Incremented whenever the work in progress is abandoned. A request that started under an earlier number changes nothing. */
let revision = 0
/** Outlasts the conversation. */
let contextEnabled = true

export const getLocalActionsState = (): LocalActionsState | null => state

const hasModel = () => getLlmStatus(requireLlm(getActiveLocalLlmId())).state === 'installed'

/**
 * Merges the patch and sends the whole state to the Ask window. Without a conversation it does
 * nothing, so late callbacks need no check of their own before calling it.
 */
function publish(patch: Partial<LocalActionsState> = {}): void {
  if (!state) return
  state = { ...state, ...patch }
  sendToAskWindow('local-actions:state', state)
}

/**
 * Leaves `result`, `turns` and `pendingRequest` alone: the last answer stays visible and the
 * failed request can be repeated.
 */
const failed = (error: string) => ({ phase: 'error', error, draftResult: '' }) as const

/**
 * The phase to fall back to when nothing runs: `result` if an answer is there to show, otherwise
 * `idle`.
 */
const atRest = () => ({ phase: state?.result ? 'result' : 'idle', error: null, draftResult: '' }) as const

const atRestOrModelMissing = () => (hasModel() ? atRest() : failed('model-missing'))

const newConversation = (): LocalActionsState => ({
  id: randomUUID(),
  selection: '',
  selectionVersion: 0,
  selectionTooLong: false,
  result: '',
  draftResult: '',
  turns: [],
  pendingRequest: null,
  phase: 'idle',
  error: null,
  contextEnabled,
  canInsert: false,
})

/**
 * The number goes up first, so whatever the two calls below set off already counts as outdated.
 * Nothing is published here; a caller that keeps the conversation must set the next phase itself.
 */
function abandonWork(): void {
  revision++
  cancelLocalLlm()
  voiceQuestion.discardVoiceQuestion()
}

interface Opening {
  selection?: string
  sourceWindow?: SourceWindow | null
  /** Starts a spoken question. */
  voice?: boolean
  /** Shows the Recent list in place of the conversation. */
  recents?: boolean
}

/**
 * Opens or raises the window and keeps a conversation that already exists. An insertion in
 * progress is left alone, since it has hidden the window in order to paste elsewhere.
 */
export function openLocalActions({ selection = '', sourceWindow = null, voice, recents }: Opening = {}): void {
  if (!isLocalNetworkLockEnabled() || state?.phase === 'inserting') return
  ensureAskWindow()
  sendToAskWindow('ask:mode', 'local-actions')
  setAskWindowMinimized(false)
  state ??= newConversation()
  showAskWindow()
  sendToAskWindow(recents ? 'ask:show-recents' : 'local-actions:show-conversation')

  // While a request or any recording is running, a new selection is ignored and the current state
  // is only sent again.
  const isOccupied = isBusyPhase(state.phase) || getIsRecording()
  if (isOccupied) publish()
  else if (selection.trim()) takeSelection(state, selection, sourceWindow)
  else publish(state.error === 'model-missing' || !hasModel() ? atRestOrModelMissing() : {})
  if (isOccupied || recents || !hasModel()) return

  if (voice) startListening()
  // The weights load while the user types or speaks.
  void preloadLocalLlm()
}

/**
 * Each selection gets a new version, even if its text is the same. An answer made on version 1 can
 * therefore neither be inserted nor have its preset repeated once version 2 is current. The length
 * is measured before trimming, so surrounding spaces count towards the limit.
 */
function takeSelection({ selectionVersion }: LocalActionsState, selection: string, source: SourceWindow | null): void {
  const selectionTooLong = selection.length > MAX_SELECTION_CHARS
  // Set before `publish`, which derives `canInsert` from it.
  sourceWindow = selectionTooLong ? null : source
  publish({
    ...atRestOrModelMissing(),
    selection: selectionTooLong ? '' : selection.trim(),
    selectionTooLong,
    selectionVersion: selectionVersion + 1,
    canInsert: sourceWindow !== null,
    pendingRequest: null,
  })
}

/** Shows a saved conversation. Nothing is run, and none of its answers can be inserted. */
export function reopenLocalActions(saved: SavedLocalConversation): boolean {
  const namespace = getHistoryNamespace()
  if (!isLocalNetworkLockEnabled() || !namespace || saved?.namespace !== namespace) return false
  // History entries can come from a backup.
  const turns = (Array.isArray(saved.turns) ? saved.turns : [])
    .filter((turn) => typeof turn?.question === 'string' && typeof turn.answer === 'string')
    .map((turn) => ({ ...turn, id: turn.id ?? randomUUID(), selectionVersion: -1 }))
  // The turns kept above carry version -1. Live versions start at 0 and only grow, so a saved turn
  // never matches the current selection. An entry without a usable turn is refused.
  const last = turns.at(-1)
  if (!last || typeof saved.sessionId !== 'string') return false

  // If this conversation is already open at the same last turn, it stays as it is, along with its
  // selection and source window. Otherwise the open one is dismissed first, which also abandons
  // its work.
  if (state?.id !== saved.sessionId || state.turns.at(-1)?.id !== last.id) {
    dismissLocalActions()
    state = { ...newConversation(), id: saved.sessionId, turns, result: last.answer, phase: 'result' }
  }
  openLocalActions()
  return true
}

/**
 * Sends null itself, because `publish` does nothing once the state is gone. The context setting is
 * kept for the next conversation.
 */
export function dismissLocalActions(): void {
  if (!state) return
  abandonWork()
  state = null
  sourceWindow = null
  sendToAskWindow('local-actions:state', null)
}

/** Returns false for a refusal, and true once the request has ended in any way. */
export async function runLocalAction(request: LocalActionRequest): Promise<boolean> {
  if (!state || request?.sessionId !== state.id || isBusyPhase(state.phase)) return false
  const input = request.repeat ? findRepeat(state, request.turnId) : request
  // A dictation blocks the request. The recording of a spoken question does not, because `execute`
  // discards it.
  if (!input || (getIsRecording() && !voiceQuestion.isVoiceQuestionRecording())) return false
  await execute(input)
  return true
}

/**
 * Without a turn id, this takes the pending request, which is what a failure leaves behind. A chat
 * question can be repeated on any selection. A preset gets its action back as `button`, so that it
 * is routed as a preset again.
 */
function findRepeat(current: LocalActionsState, turnId?: string): LocalActionInput | undefined {
  const turn = current.turns.find(({ id }) => id === turnId)
  const route = turnId ? turn?.route : current.pendingRequest?.route
  if (!route || route.action === 'chat') return route
  // A preset on an earlier selection cannot be redone on another one.
  if (turn && turn.selectionVersion !== current.selectionVersion) return undefined
  return { ...route, button: route.action }
}

/**
 * The common path of typed, repeated and spoken requests. Empty input returns without a change,
 * and `runLocalAction` still reports true for it.
 */
async function execute(input: LocalActionInput): Promise<void> {
  if (!state || !isLocalNetworkLockEnabled()) throw new Error('Local action is no longer active')
  if (input.button ? !state.selection : !input.command?.trim()) return
  if (!hasModel()) return publish(failed('model-missing'))

  const { id: sessionId, selection, selectionVersion, turns } = state
  abandonWork()
  // Read after `abandonWork` has raised it. If that made it 5, a later cancel makes it 6, and from
  // then on `isCurrent` is false for this request.
  const number = revision
  const isCurrent = () => number === revision
  try {
    const route = routeAction(input)
    const pendingRequest = { id: String(number), route, question: route.command }
    publish({ phase: 'thinking', error: null, draftResult: '', pendingRequest })

    const isChat = route.action === 'chat'
    const history = contextEnabled ? turns : []
    // A selection goes with one question. Later questions find it in the history.
    const attached = isChat && history.at(-1)?.selectionVersion === selectionVersion ? '' : selection
    const request = isChat
      ? buildLocalChatRequest(route.command, attached, history)
      : buildActionRequest(route, selection, history)
    // Tokens are appended to the draft: 'The ' and 'keeper' give 'The keeper'. Those of an
    // abandoned request are dropped.
    const onToken = (text: string) => isCurrent() && publish({ draftResult: `${state?.draftResult}${text}` })
    const output = await runLocalLlm(request, onToken, getActiveLocalLlmId(), { runId: sessionId })
    if (!isCurrent()) return

    const { text: answer, error } = finishActionResult(route, selection, output.text)
    // Being cut short outranks any error found in the text, and no turn is recorded in either
    // case.
    const failure = output.truncated ? 'result-truncated' : error
    if (failure) return publish(failed(failure))

    const question = getLocalActionQuestion(route)
    // An empty `attached` spreads to nothing, so a turn has a `selection` only if its request
    // carried one.
    const used = attached && { selection: attached }
    const turn = { id: randomUUID(), route, question, answer, selectionVersion, at: Date.now(), ...used }
    // `atRest` still looks at the old state, which has no result before the first answer, so the
    // phase is set explicitly.
    publish({ ...atRest(), phase: 'result', result: answer, pendingRequest: null, turns: [...turns, turn] })
    const namespace = getHistoryNamespace()
    // `turns` was read before the request, so its last entry is the predecessor of the new turn,
    // or undefined for the first.
    const previousTurnId = turns.at(-1)?.id
    if (namespace) sendToWindows(['main'], 'local-actions:save-turn', { namespace, sessionId, previousTurnId, turn })
  } catch (error) {
    // An abandoned request may also end in an error, which must not overwrite the newer state.
    if (isCurrent()) publish(failed(errorMessage(error)))
  }
}

/**
 * Returns to the last answer, if there is one. The cancelled request is cleared, so it cannot be
 * repeated.
 */
export function cancelLocalAction(): void {
  abandonWork()
  publish({ ...atRest(), pendingRequest: null })
}

export function setLocalActionsContext(sessionId: string, enabled: boolean): void {
  if (!state || state.id !== sessionId || !isLocalNetworkLockEnabled() || typeof enabled !== 'boolean') return
  contextEnabled = enabled
  publish({ contextEnabled })
}

function startListening(): void {
  if (!state || isBusyPhase(state.phase) || getIsRecording() || !hasModel()) return
  if (voiceQuestion.startVoiceQuestion()) publish({ phase: 'listening', error: null, pendingRequest: null })
}

export function toggleLocalVoice(): void {
  if (!isLocalNetworkLockEnabled()) return
  if (voiceQuestion.isVoiceQuestionRecording()) voiceQuestion.finishVoiceQuestion()
  else startListening()
}

/**
 * Called for recordings of every kind. Only the end of one in prompt mode that belongs to a spoken
 * question starts the wait for a transcript.
 */
export const followLocalRecording: RecordingStateListener = ({ isRecording, mode }) => {
  if (!isRecording && mode === 'prompt' && voiceQuestion.hasVoiceQuestion()) publish({ phase: 'transcribing' })
}

/** The main window has no question in progress, for instance after a reload. */
export function stopAwaitingTranscript(): void {
  if (state?.phase === 'transcribing') cancelLocalAction()
}

export async function receiveLocalVoice(result: LocalVoiceResult): Promise<void> {
  // Accepts only the question being awaited, so a late or foreign transcript changes nothing.
  if (!voiceQuestion.takeVoiceQuestion(result?.voiceId)) return
  const { cancelled, error, command, speechLanguage } = result
  if (cancelled) publish(atRest())
  else if (error || !command?.trim()) publish(failed('no-speech'))
  else await execute({ command, speechLanguage })
}

/** Pastes an answer about the current selection into the window that the selection came from. */
export async function insertLocalAnswer(sessionId: string, turnId: string): Promise<boolean> {
  // Held in a local variable, because the module's own can change during the waits below.
  const source = sourceWindow
  if (!source || state?.id !== sessionId || state.phase !== 'result' || !isLocalNetworkLockEnabled()) return false
  const turn = state.turns.find(({ id }) => id === turnId)
  if (!turn || turn.selectionVersion !== state.selectionVersion) return false

  // Published before the first wait, so a second click finds the phase `inserting` and is refused.
  publish({ phase: 'inserting' })
  hideAskWindow()
  // Checked again after every wait: the conversation can end while the answer is in the queue.
  const isWanted = () => state?.id === sessionId && state.phase === 'inserting' && isLocalNetworkLockEnabled()
  // Restoring the window takes time, so the conversation is checked before it and again right
  // before the paste.
  const beforePaste = async () => isWanted() && (await restoreSourceWindow(source)) && isWanted()
  const isPasted = await enqueueTextInsertion(turn.answer, beforePaste, { caretContext: true })
  // The text may have been pasted although the conversation has ended. The result is reported, but
  // the state now belongs to something else.
  if (!isWanted()) return isPasted

  if (isPasted) {
    // One insertion per selection: without a source window, further calls are refused until text
    // is selected again.
    sourceWindow = null
    publish({ ...atRest(), canInsert: false })
    return true
  }
  const error = await copyForManualPaste(turn.answer)
  if (!isWanted()) return false
  // The phase is `result` despite the error, so Insert can be tried again. The source window is
  // kept for that.
  publish({ phase: 'result', error })
  showAskWindow()
  return false
}

/** Returns the code of the message to show. */
async function copyForManualPaste(answer: string): Promise<string> {
  try {
    await clipboard.writeText(withSystemLineBreaks(answer))
    return 'paste-manually'
  } catch (error) {
    console.warn('localActionsController: copy failed', error)
    return 'insert-failed'
  }
}

/** The turns stay, and the next request runs on the model that is active then. */
export function localActionsModelChanged(): void {
  abandonWork()
  publish({ ...atRestOrModelMissing(), pendingRequest: null })
}

export function refreshLocalActionsModelStatus(): void {
  // Clears errors about the model only; others, such as `no-speech`, stay.
  if (state && isModelError(state.error) && hasModel()) publish(atRest())
}
