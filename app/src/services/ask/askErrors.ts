/** A failure for the Ask window: its translation key and its English text. */
import { errorReason } from '../../shared/errors'

const ASK_ERROR_MESSAGES = {
  noPrompt: 'No prompt detected.',
  selectionTooLong: 'Selected text is too long. Select a smaller portion.',
  missingApiKey: 'No API key configured.',
  rateLimited: 'Rate-limited. Try again shortly.',
  audioUnavailable: 'The recording for this request is no longer available.',
  generic: "Couldn't process the request.",
}

type AskErrorKey = keyof typeof ASK_ERROR_MESSAGES

const KEYS_BY_REASON = new Map<string, AskErrorKey>([
  ['missing-api-key', 'missingApiKey'],
  // From the transcription of a retried question.
  ['API_KEY_MISSING', 'missingApiKey'],
  ['rate-limit', 'rateLimited'],
  ['resource-exhausted', 'rateLimited'],
  ['clipboard-too-long', 'selectionTooLong'],
  ['content-too-long', 'selectionTooLong'],
  ['TRANSCRIPTION_EMPTY', 'noPrompt'],
  ['AUDIO_LOAD_FAILED', 'audioUnavailable'],
])

export const makeAskError = (code: AskErrorKey) => ({ code, message: ASK_ERROR_MESSAGES[code] })

export const toAskError = (error: unknown) => makeAskError(KEYS_BY_REASON.get(errorReason(error)) ?? 'generic')
