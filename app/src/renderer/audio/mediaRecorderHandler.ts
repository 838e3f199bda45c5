const LOSS_CHECK_MS = 1000
const PIECE_MS = 1000

export interface MediaRecording {
  /** Resolves when the recorder stops for any reason. Null if nothing was recorded. */
  clip: Promise<Blob | null>
  stop: () => void
  isUnplugged: () => boolean
}

/**
 * Records the stream as one compressed clip. Throws if the browser cannot start a recorder. `onPiece` also receives the clip in
 * pieces while it is recorded.
 */
export function startMediaRecording(stream: MediaStream, onPiece?: (piece: Blob) => void): MediaRecording {
  const mimeType = ['audio/webm', 'audio/mp4'].find((type) => MediaRecorder.isTypeSupported(type))
  if (!mimeType) {
    console.warn('mediaRecorderHandler: audio/webm and audio/mp4 not supported, using default MediaRecorder mimeType.')
  }
  const recorder = new MediaRecorder(stream, { mimeType, audioBitsPerSecond: 96_000 })
  const pieces: Blob[] = []
  recorder.ondataavailable = ({ data }) => {
    if (data.size === 0) return
    pieces.push(data)
    onPiece?.(data)
  }

  const clip = new Promise<Blob | null>((resolve) => {
    recorder.onstop = () => {
      const audioBlob = new Blob(pieces, { type: recorder.mimeType })
      console.log('mediaRecorderHandler: onstop: Generated audioBlob type:', audioBlob.type, 'size:', audioBlob.size)
      resolve(audioBlob.size > 0 ? audioBlob : null)
    }
  })
  // After an error the recorder stops by itself, and only then delivers its data.
  recorder.onerror = ({ error }: Event & { error?: unknown }) =>
    console.error('mediaRecorderHandler: MediaRecorder error:', error)
  const stop = () => {
    if (recorder.state !== 'inactive') recorder.stop()
  }
  let isUnplugged = false
  const stopWatching = watchForLoss(stream, () => {
    isUnplugged = true
    stop()
  })
  void clip.then(stopWatching)

  recorder.start(onPiece && PIECE_MS)
  console.log('mediaRecorderHandler: MediaRecorder started. State:', recorder.state, 'mimeType:', recorder.mimeType)

  return { clip, stop, isUnplugged: () => isUnplugged }
}

/** Unplugging a microphone ends its track, but the recorder would keep waiting for audio. */
function watchForLoss(stream: MediaStream, onLost: () => void): () => void {
  const [track] = stream.getAudioTracks()
  track?.addEventListener('ended', onLost)
  // On Linux the browser detects lost audio devices only when the device list is requested.
  const timer = setInterval(() => navigator.mediaDevices.enumerateDevices().catch(() => {}), LOSS_CHECK_MS)
  return () => {
    track?.removeEventListener('ended', onLost)
    clearInterval(timer)
  }
}
