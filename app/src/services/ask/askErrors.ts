/** How a failed question is reported: in the Ask window, and by the floating button. */
import type { AskErrorCode } from '../../shared/ask'
import { errorReason } from '../../shared/errors'
import type { TranscriptionStatusReport } from '../../shared/transcriptionStatus'
import { failureKind } from '../failureKind'

const isSelectionTooLong = (error: unknown) => ['clipboard-too-long', 'content-too-long'].includes(errorReason(error))

export const askErrorCode = (error: unknown): AskErrorCode =>
  isSelectionTooLong(error) ? 'selectionTooLong' : failureKind(error)

export const questionReport = (error: unknown): TranscriptionStatusReport =>
  isSelectionTooLong(error) ? ['clipboard-too-long'] : ['prompt-error', { kind: failureKind(error) }]
