/** Why a sign-in did not work, in the words of the interface. */

import i18next from 'i18next'
import { readError } from '../../shared/errors'
import type texts from '../i18n/en/onboardingLite.json'

type Reason = keyof typeof texts.lite.account.errors

const textOf = (reason: Reason) => i18next.t(`onboardingLite:lite.account.errors.${reason}`)

export const signInError = (reason: Reason) => new Error(textOf(reason))

/** What the user is told. Of an error without words of its own the reason is given. */
export function errorText(error: unknown, reason: Reason): string {
  const { name, code, message } = readError(error)
  // These arrive in the words of the browser and of the backend, which help nobody.
  if (name === 'AuthRetryableFetchError' || name === 'TypeError') return textOf('unreachable')
  if (code === 'otp_expired') return textOf('code')
  // Nor do the reasons why a browser does not open.
  if (reason === 'browser') return textOf(reason)
  return message || textOf(reason)
}
