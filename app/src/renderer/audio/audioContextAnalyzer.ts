import type { LevelMeter } from './levelMeter'
import { acquireSharedAudioGraph, releaseSharedAudioGraph } from './sharedAudioGraph'

const POLL_MS = 20

/** Feeds the stream's level to the meter until `stop` is called. `warmContext` is true if the audio context already existed. */
export async function startLevelAnalysis(stream: MediaStream, meter: LevelMeter) {
  const { context, source, warmContext } = await acquireSharedAudioGraph(stream)
  // With this range, quiet speech is above the meter's threshold and room noise is below it.
  const analyser = new AnalyserNode(context, {
    fftSize: 512,
    smoothingTimeConstant: 0.5,
    minDecibels: -75,
    maxDecibels: -20,
  })
  source.connect(analyser)
  const frequencies = new Uint8Array(analyser.frequencyBinCount)
  const poll = () => {
    analyser.getByteFrequencyData(frequencies)
    meter.read(frequencies, performance.now())
  }
  poll()
  const timer = setInterval(poll, POLL_MS)
  console.log('audioContextAnalyzer: Started interval-based frequency analysis (throttled IPC).')

  return {
    warmContext,
    async stop() {
      clearInterval(timer)
      source.disconnect(analyser)
      window.desktopAPI.updateFrequency(0)
      await releaseSharedAudioGraph(stream).catch((error) =>
        console.error('audioContextAnalyzer: Error releasing shared AudioContext:', error),
      )
    },
  }
}
