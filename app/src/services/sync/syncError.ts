export type SyncErrorCode =
  | 'ALREADY_ENABLED'
  | 'INVALID_RECOVERY_KEY_FORMAT'
  | 'NOT_ENABLED'
  | 'WRONG_RECOVERY_KEY'
  | 'KEY_STORAGE_UNAVAILABLE'
  | 'KEY_CHANGED'
  | 'NOT_SIGNED_IN'
  | 'ACCOUNT_MISMATCH'
  | 'SERVER_ERROR'

/** The settings section has a text for each code. */
export class SyncError extends Error {
  override name = 'SyncError'

  constructor(
    readonly code: SyncErrorCode,
    message: string = code,
  ) {
    super(message)
  }
}
