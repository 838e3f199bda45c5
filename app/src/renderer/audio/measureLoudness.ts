/**
 * Opens a microphone and reports its loudness (root mean square, 0 to 1) once per frame until the signal aborts. Without an
 * id it opens the system's default input.
 */
export async function measureLoudness(signal: AbortSignal, report: (loudness: number) => void, deviceId?: string) {
  const stream = await navigator.mediaDevices.getUserMedia({
    audio: deviceId ? { deviceId: { exact: deviceId } } : true,
  })
  onAbort(signal, () => {
    for (const track of stream.getTracks()) track.stop()
  })
  if (signal.aborted) return

  const context = new AudioContext()
  onAbort(signal, () => void context.close().catch(() => {}))
  const analyser = new AnalyserNode(context, { fftSize: 2048 })
  context.createMediaStreamSource(stream).connect(analyser)
  const samples = new Uint8Array(analyser.frequencyBinCount)

  function measure() {
    if (signal.aborted) return
    analyser.getByteTimeDomainData(samples)
    report(Math.sqrt(samples.reduce((sum, byte) => sum + ((byte - 128) / 128) ** 2, 0) / samples.length))
    requestAnimationFrame(measure)
  }
  measure()
}

export function onAbort(signal: AbortSignal, release: () => void): void {
  if (signal.aborted) release()
  else signal.addEventListener('abort', release)
}
