import { readError } from '../../shared/errors'

/** Whether the backend has ended the session, so that only a new sign-in helps. False for a lost connection. */
export const isSessionOver = (error: unknown): boolean =>
  /Invalid Refresh Token|Auth session missing/.test(readError(error).message ?? '')
