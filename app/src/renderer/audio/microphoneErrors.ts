/*
 * Tells refused access and a missing device apart by the error's name alone, whatever its class or
 * message.
 */
import { readError } from '../../shared/errors'

const hasName = (error: unknown, ...names: string[]) => names.some((name) => name === readError(error).name)

export const isPermissionError = (error: unknown) => hasName(error, 'NotAllowedError', 'SecurityError')
export const isMissingDeviceError = (error: unknown) => hasName(error, 'NotFoundError', 'OverconstrainedError')
