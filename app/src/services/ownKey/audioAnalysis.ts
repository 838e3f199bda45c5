/** What can be told of a finished clip from its sound alone. */

const WINDOW_SECONDS = 0.02
/** A voice in a quiet recording is louder than this, the hiss of a room is not. */
const SPEECH_LEVEL = 0.005
/** A click or a cough is shorter. */
const SHORTEST_SPEECH_SECONDS = 0.1

/** A clip that cannot be decoded counts as speech of unknown length: better an odd text than a lost recording. */
export async function analyzeAudioContent(clip: Blob): Promise<{ hasSpeech: boolean; durationSeconds: number }> {
  try {
    const sound = await decode(clip)
    return { hasSpeech: hasSpeech(sound.getChannelData(0), sound.sampleRate), durationSeconds: sound.duration }
  } catch (error) {
    console.warn('The clip could not be checked for speech:', error)
    return { hasSpeech: true, durationSeconds: 0 }
  }
}

export function hasSpeech(samples: Float32Array, sampleRate: number): boolean {
  const windowLength = Math.round(WINDOW_SECONDS * sampleRate)
  let speechSeconds = 0
  for (let start = 0; start + windowLength <= samples.length; start += windowLength) {
    const power = samples.subarray(start, start + windowLength).reduce((sum, sample) => sum + sample ** 2, 0)
    if (Math.sqrt(power / windowLength) > SPEECH_LEVEL) speechSeconds += WINDOW_SECONDS
  }
  return speechSeconds >= SHORTEST_SPEECH_SECONDS
}

/** A context that plays nothing needs no audio device and no closing. */
const decode = async (clip: Blob) => new OfflineAudioContext(1, 1, 16_000).decodeAudioData(await clip.arrayBuffer())
