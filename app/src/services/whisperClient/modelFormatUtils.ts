/*
 * Answers what a transcription model accepts by matching the start of its id against a shared
 * table of families. One matching family that takes the input is enough, and an id that matches
 * none gets false.
 */
import { OPENAI_TRANSCRIPTION_FAMILIES, RENAMED_TRANSCRIPTION_MODELS } from '../../shared/ownKeyModels'

type Taken = (typeof OPENAI_TRANSCRIPTION_FAMILIES)[number]['takes'][number]

const takes = (modelId: string, what: Taken) =>
  OPENAI_TRANSCRIPTION_FAMILIES.some(
    ({ idPrefix, takes }) => modelId.startsWith(idPrefix) && (takes as readonly Taken[]).includes(what),
  )

/** Whether the model follows a prompt. */
export const isGptTranscribeModel = (modelId: string): boolean => takes(modelId, 'prompt')
/** Whether the model accepts a recording in its original format. */
export const shouldUseNativeUpload = (modelId: string): boolean => takes(modelId, 'recording as recorded')
export const isWhisperModel = (modelId: string): boolean => takes(modelId, 'language')

/**
 * Ids that were not renamed, including unknown ones, are returned unchanged.
 */
export const resolveTranscriptionModel = (modelId: string): string =>
  RENAMED_TRANSCRIPTION_MODELS.get(modelId) ?? modelId
