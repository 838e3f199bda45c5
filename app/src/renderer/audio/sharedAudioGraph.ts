/**
 * One audio context for the whole window. It is suspended between recordings rather than closed, because creating one delays
 * the start of a dictation. Each microphone stream has one source node, shared by all its consumers.
 */
import pcmWorkletAddress from './livePcmWorklet?worker&url'

let context: AudioContext | undefined
let workletLoad: Promise<void> | undefined
const sources = new Map<MediaStream, { source: MediaStreamAudioSourceNode; references: number }>()

/** Returns the context and whether it already existed. */
function getSharedAudioContext(): { context: AudioContext; warmContext: boolean } {
  if (context && context.state !== 'closed') return { context, warmContext: true }
  if (!globalThis.AudioContext) throw new Error('AudioContext is unavailable.')
  context = new AudioContext()
  workletLoad = undefined
  console.log('sharedAudioGraph: Persistent AudioContext created.')
  return { context, warmContext: false }
}

/** Loads the PCM worklet once; a failed load is not retried. Returns undefined if worklets are unavailable. */
function loadPcmWorkletModule(context: AudioContext): Promise<void> | undefined {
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

/** Resumes the context and returns the stream's source node. Pair each call with `releaseSharedAudioGraph`. */
export async function acquireSharedAudioGraph(stream: MediaStream) {
  const { context, warmContext } = getSharedAudioContext()
  let entry = sources.get(stream)
  if (!entry) {
    entry = { source: context.createMediaStreamSource(stream), references: 0 }
    sources.set(stream, entry)
  }
  // Count the reference first, so that another release cannot suspend the context during the await.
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

/** Called at start-up, so that the first dictation starts quickly. */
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
