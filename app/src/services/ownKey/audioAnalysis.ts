/** Detects speech in a finished clip from its audio level. */

const WINDOW_SECONDS = 0.02
/** Above room noise, but below a quiet voice. */
export const SPEECH_LEVEL = 0.005
/** Longer than a click or a cough. */
const SHORTEST_SPEECH_SECONDS = 0.1

/** A clip that cannot be decoded counts as speech of unknown length, so that no recording is lost. */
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

/** An offline context needs no audio device and does not have to be closed. */
const decode = async (clip: Blob) => new OfflineAudioContext(1, 1, 16_000).decodeAudioData(await clip.arrayBuffer())
