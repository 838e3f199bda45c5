/** Transcribes a file with the on-device recogniser, in parts of 2 to 4 minutes. Nothing here reaches the network. */
import { createError } from '../../shared/errors'
import { toRecogniserError } from '../../shared/localAsrErrors'
import { resolveLocalSpeechLanguage } from '../../shared/localSpeechLanguages'
import { float32ToInt16Buffer } from '../../shared/pcmConversion'
import { cleanupDisfluencies } from '../../shared/text/disfluencyCleanup'
import { buildPauseParagraphs, type TimedPieces } from '../../shared/text/pauseParagraphs'
import { formatSharedMessageParagraphs } from '../../shared/text/sharedMessageParagraphs'
import { getDictationStyleMode } from '../settings/formattingSettings'
import { getLocalAsrGlossaryTerms } from '../settings/glossarySettings'
import { getLocalSpeechLanguage } from '../settings/languageSettings'
import { applyCommandReplacements, applyGlossaryCorrections } from '../textProcessor/corrections'
import {
  type FileJob,
  getJobText,
  LOCAL_JOB_PREFIX,
  type PrepareOptions,
  prepareFileJob,
  type RunOptions,
  throwIfCancelled,
} from './fileJob'

/**
 * The last part may be shorter than this: the test's recording gives parts of 200.14 and 50.26
 * seconds.
 */
const LOCAL_CHUNK_MIN_SECONDS = 120
const LOCAL_CHUNK_MAX_SECONDS = 240

export const prepareLocalFileJob = (file: File, options: PrepareOptions = {}): Promise<FileJob> =>
  prepareFileJob(file, options, {
    idPrefix: LOCAL_JOB_PREFIX,
    logTag: '[LocalFileTranscription]',
    minSeconds: LOCAL_CHUNK_MIN_SECONDS,
    maxSeconds: LOCAL_CHUNK_MAX_SECONDS,
  })

/** A stop cannot interrupt the recogniser: the part in flight is finished, and its answer dropped. */
export async function runLocalFileJob(
  job: FileJob,
  { signal, onChunkStart, onChunkDone }: RunOptions = {},
): Promise<string> {
  const transcribe = window.desktopAPI?.localAsr?.transcribeRecording
  if (!transcribe) throw createError('local-asr-unavailable', 'Local transcription is not available in this build.')
  // Read once, so all parts of a run start from the same language even if the setting changes
  // meanwhile.
  const language = resolveLocalSpeechLanguage(getLocalSpeechLanguage())
  const total = job.chunks.length

  for (const [index, { start, end }] of job.chunks.entries()) {
    // Null marks a part still to be done. An empty string is a finished part without speech, so a
    // test for falsy values would send silent parts again on every resume.
    if (job.texts[index] !== null) continue
    throwIfCancelled(signal)
    const pcm = float32ToInt16Buffer(job.samples.subarray(start, end)).buffer
    // Read for each part, or the recogniser would load the old glossary again after a dictation with the new one.
    const glossaryTerms = getLocalAsrGlossaryTerms()
    onChunkStart?.(index)
    // A failure here ends the run, but the texts of earlier parts stay in the job, so a later run
    // sends only the rest.
    const first = await transcribe({ pcm, language, glossaryTerms }).catch(throwRecogniserError)
    throwIfCancelled(signal)
    // No text in a fixed language usually means that another language was spoken.
    const answer =
      first.text.trim() || language === 'auto'
        ? first
        : await transcribe({ pcm, language: 'auto', glossaryTerms }).catch(() => first)
    // Stored before `onChunkDone`, because the queue runner saves the job's texts from that
    // callback.
    job.texts[index] = finishLocalFileChunk(answer, { verbatim: job.verbatim, isLastChunk: index === total - 1 })
    onChunkDone?.(index + 1, total)
  }
  return getJobText(job)
}

/**
 * Returning `never` keeps the type of the caught promise that of a recogniser answer.
 */
function throwRecogniserError(thrown: unknown): never {
  throw toRecogniserError(thrown, 'local-asr-failed')
}

export function finishLocalFileChunk(result: TimedPieces, { verbatim = false, isLastChunk = false } = {}): string {
  const recognised = buildPauseParagraphs(result)
  if (!recognised) return ''
  const paragraphs = formatSharedMessageParagraphs(recognised)
  const cleaned = verbatim ? paragraphs : cleanupDisfluencies(paragraphs)
  // No-break spaces become plain ones before runs are collapsed, or one beside a plain space would
  // survive as a double gap. Line breaks are not collapsed, so paragraphs stay apart.
  const text = applyCommandReplacements(applyGlossaryCorrections(cleaned), getDictationStyleMode())
    .text.replaceAll('\u00a0', ' ')
    .replace(/[ \t]{2,}/g, ' ')
    .trim()
  // "we have 12" gains a full stop, while text that ends in punctuation or a quote, or is empty,
  // stays as it is.
  const ended = isLastChunk && /[\p{L}\p{N}]$/u.test(text) ? `${text}.` : text
  // Without the `m` flag, `^` matches only the start of the text, so a letter after a single line
  // break keeps its case.
  return ended.replace(/(?<=^|\n\n)\p{Ll}/gu, (letter) => letter.toUpperCase())
}
