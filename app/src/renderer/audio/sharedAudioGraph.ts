/**
 * One audio context for the whole window. It sleeps between recordings instead of being closed, because a new one costs
 * time at the start of a dictation. Each microphone stream has one source in it, shared by everything that listens.
 */
import pcmWorkletAddress from './livePcmWorklet?worker&url'

let context: AudioContext | undefined
let workletLoad: Promise<void> | undefined
const sources = new Map<MediaStream, { source: MediaStreamAudioSourceNode; references: number }>()

/** Answers the context, and whether it was there already. */
export function getSharedAudioContext(): { context: AudioContext; warmContext: boolean } {
  if (context && context.state !== 'closed') return { context, warmContext: true }
  if (!globalThis.AudioContext) throw new Error('AudioContext is unavailable.')
  context = new AudioContext()
  workletLoad = undefined
  console.log('sharedAudioGraph: Persistent AudioContext created.')
  return { context, warmContext: false }
}

/** The one loading of the PCM worklet; nothing where there are no worklets. A failed one is not tried again. */
export function loadPcmWorkletModule(context: AudioContext): Promise<void> | undefined {
  if (window.localStorage.getItem('vudedir_live_audio_worklet_disabled') || !context.audioWorklet) return undefined
  workletLoad ??= context.audioWorklet
    .addModule(pcmWorkletAddress)
    .then(() => console.log('sharedAudioGraph: PCM worklet loaded.'))
  return workletLoad
}

export async function ensurePcmWorkletLoaded(
  context: AudioContext,
): Promise<{ supported: boolean; workletReadyMs: number }> {
  const startedAt = performance.now()
  const load = loadPcmWorkletModule(context)
  if (!load) return { supported: false, workletReadyMs: 0 }
  await load
  return { supported: true, workletReadyMs: Math.round(performance.now() - startedAt) }
}

/** Wakes the context and answers the stream's source in it. Each call is given back with `releaseSharedAudioGraph`. */
export async function acquireSharedAudioGraph(stream: MediaStream) {
  const { context, warmContext } = getSharedAudioContext()
  let entry = sources.get(stream)
  if (!entry) {
    entry = { source: context.createMediaStreamSource(stream), references: 0 }
    sources.set(stream, entry)
  }
  // Counted before the wait, so that nobody's release sends the context to sleep meanwhile.
  entry.references++
  try {
    if (context.state !== 'running') await context.resume()
  } catch (error) {
    await releaseSharedAudioGraph(stream)
    throw error
  }
  return { context, source: entry.source, warmContext }
}

export async function releaseSharedAudioGraph(stream: MediaStream): Promise<void> {
  const entry = sources.get(stream)
  if (entry && --entry.references === 0) {
    entry.source.disconnect()
    sources.delete(stream)
  }
  await suspendWhenUnused()
}

/** Prepares the first dictation when the window starts. */
export async function warmUpSharedAudioGraph(): Promise<void> {
  try {
    const { context } = getSharedAudioContext()
    await loadPcmWorkletModule(context)?.catch((error) =>
      console.warn('sharedAudioGraph: PCM worklet failed to load:', error),
    )
    await suspendWhenUnused()
  } catch (error) {
    console.warn('sharedAudioGraph: Audio graph is not ready yet:', error)
  }
}

async function suspendWhenUnused(): Promise<void> {
  if (sources.size > 0 || context?.state !== 'running') return
  await context.suspend()
  console.log('sharedAudioGraph: Persistent AudioContext suspended.')
}
