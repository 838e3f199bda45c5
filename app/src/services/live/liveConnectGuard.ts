/** Decides whether a live run can still cover the whole recording, or the saved audio should be transcribed instead. */
import { type CodedError, createError } from '../../shared/errors'
import type { LivePcmChunk } from '../../shared/liveTranscription'
import { MAX_LIVE_REPLAY_AUDIO_BYTES } from './liveSessionUtils'

const LIVE_CONNECT_GRACE_AFTER_STOP_MS = 2500
/** A very busy computer drops live audio that the saved recording still has. This much is a sentence. */
const MOST_MISSING_MS = 2000
/** 16 kHz, 16 bits. */
const BYTES_PER_MS = 32
export const LIVE_CONNECT_TIMEOUT_CODE = 'live-connect-timeout'
export const LIVE_AUDIO_INCOMPLETE_CODE = 'live-audio-incomplete'

/** The processor then transcribes the saved recording instead. */
export const audioIncomplete = () =>
  createError(LIVE_AUDIO_INCOMPLETE_CODE, 'Live transcription missed a part of the recording.')

export type LiveConnectGuard = ReturnType<typeof createLiveConnectGuard>

export function createLiveConnectGuard({
  graceMs = LIVE_CONNECT_GRACE_AFTER_STOP_MS,
  /** The most audio a run can buffer; anything earlier is lost. */
  maxBufferedBytes = MAX_LIVE_REPLAY_AUDIO_BYTES,
  timers = globalThis as Pick<typeof globalThis, 'setTimeout' | 'clearTimeout'>,
} = {}) {
  let isOpen = false
  let reportOpening = () => {}
  const opening = new Promise<void>((resolve) => {
    reportOpening = resolve
  })
  let bytesBeforeOpen = 0
  let firstChunkAt: number | undefined
  let lastChunkAt = 0
  let bytesSinceFirstChunk = 0

  /** Whether the grace period expired before the socket opened or the run ended. */
  function isTooLate(result: Promise<unknown>): Promise<boolean> {
    let timer: ReturnType<typeof setTimeout> | undefined
    const timeout = new Promise<true>((resolve) => {
      timer = timers.setTimeout(() => resolve(true), graceMs)
    })
    const isNotTooLate = () => false
    const settled = result.then(isNotTooLate, isNotTooLate)
    return Promise.race([opening.then(isNotTooLate), settled, timeout]).finally(() => timers.clearTimeout(timer))
  }

  return {
    markOpen() {
      isOpen = true
      reportOpening()
    },
    trackChunk(chunk: LivePcmChunk) {
      if (!isOpen) bytesBeforeOpen += chunk.byteLength
      lastChunkAt = performance.now()
      if (firstChunkAt === undefined) firstChunkAt = lastChunkAt
      else bytesSinceFirstChunk += chunk.byteLength
    },
    getBytesBeforeOpen: () => bytesBeforeOpen,

    /** Null if the run's result can be used, or the run has already ended. */
    async checkAfterStop(result: Promise<unknown>): Promise<CodedError | null> {
      if (!isOpen && (await isTooLate(result))) {
        return createError(LIVE_CONNECT_TIMEOUT_CODE, 'Live transcription could not connect in time.')
      }
      const missingMs = lastChunkAt - (firstChunkAt ?? lastChunkAt) - bytesSinceFirstChunk / BYTES_PER_MS
      if (!isOpen || (bytesBeforeOpen <= maxBufferedBytes && missingMs <= MOST_MISSING_MS)) return null
      return audioIncomplete()
    },
  }
}
