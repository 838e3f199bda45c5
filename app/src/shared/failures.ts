/**
 * The failures that a user can tell apart, because each calls for something else. `services/failureKind` recognises them, and
 * `i18n/…/failures.json` has a sentence for each.
 */
import type { ToastAction } from './toastPayload'

/** What helps: a new try, something that the user has to do first, or nothing. */
const CURES = {
  keyMissing: 'open-api-settings',
  keyRejected: 'open-api-settings',
  /** The key is valid, but may not use the model. */
  keyRestricted: 'open-api-settings',
  noOpenAiCredit: 'open-openai-billing',
  noGeminiQuota: 'open-gemini-billing',
  countryUnsupported: 'open-service-modes',
  /** Gemini stops at texts that it knows or finds unsafe. Other services may write them. */
  contentRefused: 'open-service-modes',
  /** The cloud session has ended. */
  signedOut: 'open-sign-in',
  cloudQuotaUsed: 'open-service-modes',
  speechModelMissing: 'open-local-models',
  textModelMissing: 'open-local-models',
  localCannotTranslate: 'open-service-modes',
  noSpeech: 'open-audio-settings',
  tooLong: 'none',
  recordingMissing: 'none',
  offline: 'retry',
  unreachable: 'retry',
  timedOut: 'retry',
  overloaded: 'retry',
  /** There were too many requests within a short time. */
  rateLimited: 'retry',
  other: 'retry',
} as const satisfies Record<string, ToastAction | 'retry' | 'none'>

export type FailureKind = keyof typeof CURES

export const isFailureKind = (name: string): name is FailureKind => Object.hasOwn(CURES, name)

export const canRetry = (kind: FailureKind): boolean => CURES[kind] === 'retry'

/** Whatever else went wrong may be mended. But without a recording, or without any words in it, there is nothing to try again. */
export const canRetryLater = (kind: FailureKind): boolean => kind !== 'noSpeech' && kind !== 'recordingMissing'

export function remedyFor(kind: FailureKind): ToastAction | undefined {
  const cure = CURES[kind]
  return cure === 'retry' || cure === 'none' ? undefined : cure
}
