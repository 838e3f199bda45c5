import { convertBlobToWavFile } from './audioConversion'
import { shouldUseNativeUpload } from './modelFormatUtils'
import { DEFAULT_WHISPER_MODEL } from './whisperConstants'

/** Returns the recording in a format that the model accepts. OpenAI detects the format from the file name. */
export async function toUploadFile(recording: Blob, model: string): Promise<File> {
  const [mainType = '', subtypeWithParameters = ''] = (recording.type || 'audio/webm').split('/')
  const subtype = subtypeWithParameters.replace(/;.*/s, '').trim() || 'webm'
  const type = `${mainType}/${subtype}`.toLowerCase()
  const extension = subtype.replace(/[^A-Za-z0-9]/g, '') || 'webm'
  const unchanged = (name: string) => new File([recording], name, { type })

  if (shouldUseNativeUpload(model)) return unchanged(`audio.${extension}`)
  if (model === DEFAULT_WHISPER_MODEL) return unchanged('audio.webm')
  try {
    return await convertBlobToWavFile(recording)
  } catch (error) {
    console.warn('The recording is sent as it is, since it cannot be converted to WAV:', error)
    return unchanged(`audio.${extension}`)
  }
}
