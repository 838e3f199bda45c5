/** The maximum size of one uploaded file chunk. */
export const MAX_CHUNK_BYTES = 20 * 1024 * 1024
/** Used for file chunks, and in place of any model that is not OpenAI's. */
export const DEFAULT_WHISPER_MODEL = 'whisper-1'
