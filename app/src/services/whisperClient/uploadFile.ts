/** Returns the unchanged recording with a name that fits its type: OpenAI detects the format from the name. */
export function toUploadFile(recording: Blob): File {
  const [type = ''] = (recording.type || 'audio/webm').toLowerCase().split(';')
  const extension = type.trim().replace(/^.*\/(x-)?/, '') || 'webm'
  return new File([recording], `audio.${extension}`, { type: type.trim() })
}
