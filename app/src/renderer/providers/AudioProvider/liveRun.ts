/*
 * Ties one recording to one live transcription session. Audio flows from the recorder through
 * `recorderOptions` to the live client, and the client's callbacks feed the silence and language
 * watches. A run ends through `stop`, which records a short tail before it signals the end of the
 * audio, or through `cancel`, which drops the session. The `runId` is passed along with each call
 * after the start, so that it applies to this run.
 */
import type * as liveTranscriptionClient from '../../../services/live/liveTranscriptionClient'
import { getLanguage } from '../../../services/settings/languageSettings'
import type { LiveAudioEndContext, LiveProviderId } from '../../../shared/liveTranscription'
import type { AudioRecorder, RecorderStartOptions } from '../../audio/audioRecorder'
import { type Recording, sendTiming } from './recording'
import { startSilenceWatch } from './silenceWatch'
import { startSpeechLanguageWatch } from './speechLanguageWatch'

export type LiveTranscription = Omit<typeof liveTranscriptionClient, 'liveProviders'>

export type LiveRun = ReturnType<typeof startLiveRun>

/** Starts live transcription of a recording and monitors it for silence. */
export function startLiveRun(
  recording: Recording,
  provider: LiveProviderId,
  live: LiveTranscription,
  recorder: AudioRecorder,
) {
  const { runId, mode, startTapAt } = recording
  // Transcript activity from the provider and speech heard by the recorder both reach
  // `noteActivity`, so either one counts.
  const silenceWatch = startSilenceWatch()
  // There may be no language watch for a recording, hence the optional calls on it.
  const languageWatch = startSpeechLanguageWatch(recording, recorder)
  const endWatches = () => {
    silenceWatch.end()
    languageWatch?.end()
  }
  live.startLiveTranscriptionSession(provider, {
    runId,
    recordingMode: mode,
    language: getLanguage(),
    startTapAt,
    onTimingEvent: (name, payload) => sendTiming(recording, name, payload),
    onTranscriptActivity: silenceWatch.noteActivity,
    onProviderSpeechState: silenceWatch.noteProviderSpeechState,
    onRecognizedText: languageWatch?.noteRecognizedText,
  })

  return {
    /** The recorder options that feed the run. */
    recorderOptions: {
      onPcmChunk: (chunk) => live.pushLiveTranscriptionPcmChunk(chunk, runId),
      onLocalSpeechActivity: silenceWatch.noteActivity,
      liveSampleRate: provider === 'assemblyai' ? undefined : 16_000,
    } satisfies RecorderStartOptions,

    /** Records the tail, and only then signals the end of the audio to the run. */
    async stop() {
      // Taken before anything is awaited, so that it marks the stop itself and not the end of the
      // tail.
      const stopTapAt = Date.now()
      // The tail is chosen while the watch is still running. The age of the activity is split off
      // because it belongs in the timing events, not in the end signal.
      const { activityAgeMs, ...tail } = silenceWatch.chooseCaptureTail()
      endWatches()
      // From here on the next recording may start without ending this run.
      live.markLiveTranscriptionStopped(runId)
      const decision = { stopTapAt, tailMs: tail.tailMs, reason: tail.tailReason, activityAgeMs }
      console.log('[LIVE renderer] STOP_TAP_RECEIVED', { runId, provider, ...decision })
      sendTiming(recording, 'STOP_TAP_RECEIVED', decision)
      sendTiming(recording, 'ADAPTIVE_TAIL_DECISION', decision)

      // The timing events below get copies, because `captureStopFailed` may still be added to this
      // object.
      const context: LiveAudioEndContext & { runId: string } = { runId, provider, stopTapAt, ...tail }
      try {
        // Has to be awaited: the tail's last chunks must reach the run before the end of the audio
        // is signalled.
        await recorder.stopRecording({ liveCaptureTailMs: tail.tailMs })
        sendTiming(recording, 'LAST_PCM_CHUNK_FLUSHED', { ...context })
      } catch (error) {
        console.warn('[LIVE renderer] live capture stop failed before audio end signal', { runId, provider, error })
        // A failed stop does not skip the signal below. The run is still told that the audio has
        // ended, along with this flag.
        context.captureStopFailed = true
      }
      sendTiming(recording, 'AUDIO_END_SIGNALLED', { ...context })
      live.signalLiveTranscriptionAudioEnd(context)
    },

    cancel() {
      // Only the watches and the session end here. Stopping the recorder is left to the caller.
      endWatches()
      live.cancelLiveTranscriptionSession({ runId })
    },
  }
}
