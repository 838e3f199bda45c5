/** Transcribes whole audio and video files with the user's own OpenAI key. */

import { createError, readError } from '../../shared/errors'
import { getBlobDurationSeconds } from '../audio/recordingDuration'
import { failureKind } from '../failureKind'
import { getCachedOpenAIClient } from '../ownKey/ownKeyClients'
import { getFileTranscriptionSourceLanguage } from '../settings/advancedSettings'
import { getActiveApiKey, hasUserProvidedApiKey } from '../settings/apiSettings'
import { getStorageNamespace } from '../settings/storageNamespace'
import { createTranscription, translateText } from './transcriptionApi'
import { recordTranscriptionUsage } from './transcriptionUsage'
import { convertFileToWavChunks, type WavChunk } from './wavChunks'

export interface FileTranscriptionOptions {
  /** "original" for no translation. */
  targetLanguage?: string
  /** Both numbers count from 1. */
  onChunkTranscribed?: (done: number, total: number) => void
}

/** The texts of the parts of files that failed or were stopped. A retry uploads only the others, because OpenAI bills each. */
const unfinished = new WeakMap<File, { sourceLanguage: string; texts: string[] }>()

/**
 * Shared by the whole module, so a cancellation is not tied to a particular file.
 */
let cancellation = new AbortController()

/** The request in flight completes, but no further one is sent. */
export function cancelFileTranscription(): void {
  cancellation.abort()
}

export function resetTranscriptionCancellation(): void {
  // An aborted controller cannot be used again, so a new one takes its place.
  cancellation = new AbortController()
}

function throwIfCancelled(message: string): void {
  if (!cancellation.signal.aborted) return
  console.log(message)
  throw new Error('Transcription cancelled')
}

export async function transcribeAudioFile(
  file: File | undefined,
  { targetLanguage = 'original', onChunkTranscribed }: FileTranscriptionOptions = {},
): Promise<string> {
  if (!file) throw new Error('No file provided for transcription.')
  if (!hasUserProvidedApiKey())
    throw createError('API_KEY_MISSING', 'A personal API key is required to transcribe files.')
  // The key and the account are read before the first wait, so usage is recorded for those the run
  // started with, even if they change meanwhile.
  const apiKey = getActiveApiKey()
  const namespace = getStorageNamespace()
  // Clears an earlier cancellation. It comes before decoding, so that a cancellation during
  // decoding still counts.
  resetTranscriptionCancellation()

  const client = await getCachedOpenAIClient(apiKey)
  const chunks = await convertToChunks(file)
  const sourceLanguage = getFileTranscriptionSourceLanguage()
  const hints = sourceLanguage === 'auto' ? {} : { languages: [sourceLanguage] }
  const earlier = unfinished.get(file)
  // Texts made under another source language setting are dropped. The array itself is stored in
  // the map, so each push below is remembered without another `set`.
  const texts = earlier?.sourceLanguage === sourceLanguage ? earlier.texts : []
  unfinished.set(file, { sourceLanguage, texts })
  // Each text belongs to the chunk at the same index. With 2 texts kept from 5 chunks, the loop
  // resumes at the third.
  for (const chunk of chunks.slice(texts.length)) {
    throwIfCancelled('Transcription cancelled by user')
    const transcript = await createTranscription(client, chunk.file, hints).catch((error) => {
      // Only the fallback uploads the original file itself. A 400 for a WAV chunk encoded here
      // says nothing about the user's file, so that error passes through unchanged.
      const isUnreadable = chunk.file === file && readError(error).status === 400 && failureKind(error) === 'other'
      throw isUnreadable ? createError('file-unreadable', undefined, { cause: error }) : error
    })
    // Stored as soon as it arrives, so that nothing that fails later makes a retry upload this
    // chunk again.
    texts.push(transcript.text)
    recordTranscriptionUsage({
      ...transcript,
      apiKey,
      provider: 'openai',
      namespace,
      durationSeconds: chunk.durationSeconds,
      includeInDictationTotals: false,
    })
    try {
      // Kept texts count as done: a retry that starts with 2 of 5 first reports 3 of 5.
      onChunkTranscribed?.(texts.length, chunks.length)
    } catch (error) {
      console.warn('onChunkTranscribed callback threw an error', error)
    }
  }

  let text = texts.join('\n').trim()
  if (text && targetLanguage && targetLanguage !== 'original') {
    throwIfCancelled('Transcription cancelled before translation')
    text = await translateText(client, text, targetLanguage)
  }
  // Reached only on success. If translation throws or is cancelled, the texts remain, and a retry
  // goes straight to translating.
  unfinished.delete(file)
  return text
}

const LARGEST_UPLOAD_BYTES = 25 * 1024 * 1024

/** OpenAI may be able to read a file that this computer cannot decode. */
async function convertToChunks(file: File): Promise<WavChunk[]> {
  try {
    return await convertFileToWavChunks(file, cancellation.signal)
  } catch (error) {
    // Aborting the signal can also end the decoding with an error. Without this check, a cancelled
    // file would go on to the upload fallback.
    throwIfCancelled('Transcription cancelled while decoding')
    if (file.size > LARGEST_UPLOAD_BYTES) throw createError('file-unreadable', undefined, { cause: error })
    console.warn('Falling back to original file for transcription.', error)
    return [{ file, durationSeconds: await getBlobDurationSeconds(file) }]
  }
}
