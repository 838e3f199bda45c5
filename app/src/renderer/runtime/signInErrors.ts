/** Translated messages for sign-in failures. */

import i18next from 'i18next'
import { readError } from '../../shared/errors'
import type texts from '../i18n/en/onboardingLite.json'

type Reason = keyof typeof texts.lite.account.errors

const textOf = (reason: Reason) => i18next.t(`onboardingLite:lite.account.errors.${reason}`)

/** The browser's and the backend's own messages for these errors mean nothing to users. */
const UNREACHABLE = ['AuthRetryableFetchError', 'AuthUnknownError', 'TimeoutError', 'TypeError']

export const signInError = (reason: Reason) => new Error(textOf(reason))

/** The message to show. Falls back to the text for `reason` when the error has no message. */
export function errorText(error: unknown, reason: Reason): string {
  const { name, code, message } = readError(error)
  if (name && UNREACHABLE.includes(name)) return textOf('unreachable')
  if (code === 'otp_expired') return textOf('code')
  // The code is the same as for a second mail within a minute, but here the whole project has sent too many within an hour.
  if (/email rate limit/i.test(message ?? '')) return textOf('mailLimit')
  // The backend sends no second code within a minute.
  if (code?.startsWith('over_')) return textOf('tooSoon')
  // The same goes for the reasons why a browser did not open.
  if (reason === 'browser') return textOf(reason)
  return message || textOf(reason)
}
