/** How long the microphone took to become ready at recent cold starts, in milliseconds, oldest first. */
const KEY = 'vudedir_start_mic_latency_samples'
const KEPT_SAMPLES = 5

export function readMicLatencySamples(): number[] {
  try {
    const stored: unknown = JSON.parse(window.localStorage.getItem(KEY) ?? '[]')
    return Array.isArray(stored) ? stored.filter(Number.isFinite) : []
  } catch {
    return []
  }
}

export function recordMicLatencySample(milliseconds: number): void {
  const samples = readMicLatencySamples()
  if (Number.isFinite(milliseconds) && milliseconds >= 0) samples.push(Math.round(milliseconds))
  try {
    window.localStorage.setItem(KEY, JSON.stringify(samples.slice(-KEPT_SAMPLES)))
  } catch {
    // Harmless: without samples, the next start cue waits for the microphone.
  }
}
