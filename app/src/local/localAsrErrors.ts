import { type CodedError, createError, errorMessage } from '../shared/errors'

/** Only the message of an error crosses the bridge, so a missing model is recognised by its wording. */
export function toRecogniserError(thrown: unknown, otherCode: string): CodedError {
  const message = errorMessage(thrown)
  return createError(/not installed/i.test(message) ? 'local-model-missing' : otherCode, message)
}
