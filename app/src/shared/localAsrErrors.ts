import { type CodedError, createError, errorMessage } from './errors'

/** Only the message of an error crosses the bridge, so a missing model is recognised by its wording. */
export function toRecogniserError(thrown: unknown, otherCode: string): CodedError {
  const message = errorMessage(thrown)
  return /not installed/i.test(message) ? createError('local-model-missing') : createError(otherCode, message)
}
