/*
 * Types handed from step to step while a live transcript is finished: the transcript and the run's
 * context go in, and the finished text comes out.
 */
import type { LiveProviderId, LiveResult } from '../../../shared/liveTranscription'
import type { DictationRun } from './dictationRun'
import type { DictationSettings } from './dictationSettings'
import type { PipelineTiming } from './pipelineTiming'

export interface LiveTranscript {
  provider: LiveProviderId
  result: LiveResult
}

export interface FinalizeContext {
  run: DictationRun
  settings: DictationSettings
  timing: PipelineTiming
}

export interface FinishedTranscript {
  /**
   * Empty if nothing worth pasting was left.
   */
  text: string
  /** Whether a language model has already applied the glossary. */
  neuralGlossaryApplied: boolean
}
