/** The floating button's notice for each status: its text, duration and action. */
import i18next from 'i18next'
import { canRetry, canRetryLater, type FailureKind, remedyFor } from '../../shared/failures'
import type { ToastAction, ToastPayload } from '../../shared/toastPayload'
import type { TranscriptionStatus, TranscriptionStatusReport } from '../../shared/transcriptionStatus'
import { languageName } from '../i18n/languageName'

/**
 * The keys come from the English texts, so a rule that names a text missing there fails type
 * checking.
 */
type NoticeText = keyof typeof import('../i18n/en/promptDropdown.json')['microphoneToasts']

interface NoticeRule {
  text: NoticeText
  /** Without it the notice stays until the next status. */
  forMs?: number
  action?: ToastAction
}

/**
 * A status may be left out, and noticeFor then returns undefined. prompt-error and
 * regenerate-needed are absent for another reason: their notices depend on the kind of failure, so
 * noticeFor builds them before it looks here.
 */
const NOTICES: { [Status in TranscriptionStatus]?: NoticeRule } = {
  'cancelled-recoverable': { text: 'cancelledRecoverable', forMs: 4000 },
  interrupted: { text: 'interrupted', forMs: 7000 },
  'interrupted-recoverable': { text: 'interruptedRecoverable', forMs: 7000 },
  restarting: { text: 'restarting', forMs: 5000 },
  delayed: { text: 'delayed', forMs: 8000 },
  'late-text': { text: 'lateText', forMs: 8000 },
  'nothing-to-recover': { text: 'nothingToRecover', forMs: 4000 },
  'nothing-to-paste': { text: 'nothingToPaste', forMs: 4000 },
  'disk-full': { text: 'diskFull', forMs: 8000 },
  'disk-full-retry': { text: 'diskFullRetry', forMs: 10_000 },
  'no-speech': { text: 'noSpeech', forMs: 8000, action: 'open-audio-settings' },
  'mic-error': { text: 'micError', forMs: 8000, action: 'open-audio-settings' },
  'mic-unavailable': { text: 'micUnavailable', forMs: 8000, action: 'open-audio-settings' },
  'missing-api-key': { text: 'missingApiKey', forMs: 8000, action: 'open-api-settings' },
  error: { text: 'recordingError', forMs: 3500 },
  'paste-not-permitted': { text: 'pasteNotPermitted', forMs: 12_000, action: 'open-accessibility-settings' },
  'accessibility-withdrawn': { text: 'accessibilityWithdrawn', forMs: 12_000, action: 'open-accessibility-settings' },
  'paste-by-hand': { text: 'pasteByHand', forMs: 12_000 },
  'no-field-in-front': { text: 'noFieldInFront', forMs: 12_000 },

  'long-silence': { text: 'longSilence', forMs: 30_000 },
  'silence-auto-stop-warning': { text: 'silenceAutoStopWarning' },
  'silence-auto-stopped': { text: 'silenceAutoStopped', forMs: 8000 },
  // The user is still speaking, and may be looking elsewhere.
  'max-duration-auto-stopped': { text: 'maxDurationAutoStopped', forMs: 15_000 },

  'clipboard-too-long': { text: 'clipboardTooLong', forMs: 3500 },
  'glossary-added': { text: 'glossaryAdded', forMs: 3200 },
  'glossary-duplicate': { text: 'glossaryDuplicate', forMs: 3200 },
  'glossary-no-selection': { text: 'glossaryNoSelection', forMs: 3200 },
  'glossary-too-long': { text: 'clipboardTooLong', forMs: 3500 },
  'glossary-error': { text: 'glossaryError', forMs: 3200 },

  'local-speech-unrecognized': { text: 'localNotRecognized', forMs: 10_000, action: 'open-speech-language-menu' },
  'local-speech-model-missing': { text: 'localSpeechModelMissing', forMs: 9000, action: 'open-local-models' },
  'local-text-model-missing': { text: 'localTextModelMissing', forMs: 9000, action: 'open-local-models' },
  'local-pasted-without-rewrite': { text: 'localPastedWithoutRewrite', forMs: 9000, action: 'open-local-models' },
  'local-pasted-rewrite-failed': { text: 'localPastedRewriteFailed', forMs: 7000 },
  'local-prompt-failed': { text: 'localPromptFailed', forMs: 6000 },
}

/** Returns undefined for a status that only clears the current notice. */
export function noticeFor(
  report: TranscriptionStatusReport,
  retryHotkey: string,
  pasteHotkey = '',
): { notice: ToastPayload; forMs?: number } | undefined {
  if (report[0] === 'prompt-error') {
    const { kind } = report[1]
    // The promptError text appears only for the kind 'other'; other kinds have their own reason.
    // The questionKept text follows only if canRetryLater accepts the kind.
    return failureNotice(kind, 'promptError', canRetryLater(kind) ? i18next.t('failures:questionKept') : undefined)
  }
  if (report[0] === 'regenerate-needed') {
    const { kind, timestamp, isOlder } = report[1]
    // For a kind that can be retried this says how, with the hotkey or the retryInHistory text.
    // For the rest it falls back to the recordingKept text.
    const next = canRetry(kind) ? text('retry', { hotkey: wayToRetry(retryHotkey, isOlder) }) : text('recordingKept')
    // Without a timestamp the message ends after the reason. The comparison is with null, so a
    // timestamp of 0 still counts as one.
    return failureNotice(kind, 'regenerateNeeded', timestamp === null ? undefined : next)
  }
  const rule = NOTICES[report[0]]
  if (!rule) return undefined
  const { forMs, action } = rule
  return { notice: { message: wording(rule.text, report, retryHotkey, pasteHotkey), button: buttonFor(action) }, forMs }
}

/** `other` is the text for a failure of an unknown kind, and `next` what the user can do afterwards. */
function failureNotice(kind: FailureKind, other: NoticeText, next?: string) {
  // Every kind except 'other' needs a text of its own under failures:reasons.
  const reason = kind === 'other' ? text(other) : i18next.t(`failures:reasons.${kind}`)
  const button = buttonFor(remedyFor(kind))
  // A notice with a button stays for 10 seconds, one without for 7.
  return { notice: { message: next ? `${reason} ${next}` : reason, button }, forMs: button ? 10_000 : 7000 }
}

/**
 * Without an action the result is undefined and the notice has no button. The label is looked up
 * by the action's name, so a new action also needs a text under failures:remedies.
 */
const buttonFor = (action?: ToastAction) => action && { action, label: i18next.t(`failures:remedies.${action}`) }

/**
 * The result is passed on as the hotkey value of a text, so for an older recording the sentence
 * contains the retryInHistory text in place of a key combination. A missing isOlder counts as
 * false.
 */
const wayToRetry = (hotkey: string, isOlder = false) => (isOlder ? text('retryInHistory') : hotkey)

/** Stays until processing ends. Dismissing it cancels the dictation. */
export const slowNotice = (retryHotkey: string, isOlder: boolean): ToastPayload => ({
  message: text('slowWarning', { hotkey: wayToRetry(retryHotkey, isOlder) }),
  isDismissible: true,
  cancelOnDismiss: true,
})

/**
 * The lookup happens on each call, so a notice is in the language that is active when it is built.
 * A notice already in the store is not translated again.
 */
const text = (key: NoticeText, values: { hotkey?: string; term?: string; language?: string } = {}): string =>
  i18next.t(`promptDropdown:microphoneToasts.${key}`, values)

/**
 * Fills in the values that depend on the status. Most texts are used as the rule names them, but
 * an unrecognized language can switch to another text, and no-field-in-front can gain a second
 * sentence.
 */
function wording(key: NoticeText, report: TranscriptionStatusReport, hotkey: string, pasteHotkey: string): string {
  switch (report[0]) {
    case 'glossary-added':
    case 'glossary-duplicate':
      // Uses || and not ??, so that an empty term is also replaced by the general word.
      return text(key, { term: report[1]?.term || text('term') })
    case 'local-speech-unrecognized': {
      const expected = report[1]?.language
      // There is no language name to insert if none was reported or the setting is 'auto', so a
      // text without a name is used.
      if (!expected || expected === 'auto') return text('localNotRecognizedAuto')
      return text(key, { language: languageName(expected) })
    }
    case 'no-field-in-front':
      // The second sentence needs a hotkey to name, so it is left out if the caller passes none.
      return pasteHotkey ? `${text(key)} ${text('pasteLatest', { hotkey: pasteHotkey })}` : text(key)
    default:
      // Passed to all remaining texts, whether they mention a hotkey or not; i18next ignores
      // values that a text does not use.
      return text(key, { hotkey })
  }
}
