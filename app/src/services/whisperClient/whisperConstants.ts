/** The largest upload of a file's part. */
export const MAX_CHUNK_BYTES = 20 * 1024 * 1024
/** Takes the parts of files, and whatever was recorded for a model that is not OpenAI's. */
export const DEFAULT_WHISPER_MODEL = 'whisper-1'
