const LOSS_CHECK_MS = 1000

export interface MediaRecording {
  /** What was recorded, once the recorder has stopped, for whatever reason. None when it got no sound. */
  clip: Promise<Blob | null>
  stop: () => void
}

/** Records the stream as one compressed clip. Throws when the browser refuses to. */
export function startMediaRecording(stream: MediaStream): MediaRecording {
  const mimeType = ['audio/webm', 'audio/mp4'].find((type) => MediaRecorder.isTypeSupported(type))
  if (!mimeType) {
    console.warn('mediaRecorderHandler: audio/webm and audio/mp4 not supported, using default MediaRecorder mimeType.')
  }
  const recorder = new MediaRecorder(stream, { mimeType, audioBitsPerSecond: 96_000 })
  const pieces: Blob[] = []
  recorder.ondataavailable = ({ data }) => {
    if (data.size > 0) pieces.push(data)
  }

  const clip = new Promise<Blob | null>((resolve) => {
    recorder.onstop = () => {
      const audioBlob = new Blob(pieces, { type: recorder.mimeType })
      console.log('mediaRecorderHandler: onstop: Generated audioBlob type:', audioBlob.type, 'size:', audioBlob.size)
      resolve(audioBlob.size > 0 ? audioBlob : null)
    }
  })
  // It stops by itself after an error, and only then hands over what it has.
  recorder.onerror = ({ error }: Event & { error?: unknown }) =>
    console.error('mediaRecorderHandler: MediaRecorder error:', error)
  const stop = () => {
    if (recorder.state !== 'inactive') recorder.stop()
  }
  const stopWatching = watchForLoss(stream, stop)
  void clip.then(stopWatching)

  recorder.start()
  console.log('mediaRecorderHandler: MediaRecorder started. State:', recorder.state, 'mimeType:', recorder.mimeType)

  return { clip, stop }
}

/** An unplugged microphone ends its track, while the recorder would wait for more sound for ever. */
function watchForLoss(stream: MediaStream, onLost: () => void): () => void {
  const [track] = stream.getAudioTracks()
  track?.addEventListener('ended', onLost)
  // Under Linux the browser looks for lost sound devices only when somebody asks for the list.
  const timer = setInterval(() => navigator.mediaDevices.enumerateDevices().catch(() => {}), LOSS_CHECK_MS)
  return () => {
    track?.removeEventListener('ended', onLost)
    clearInterval(timer)
  }
}
