interface PcmFlowOptions {
  requiredChunks?: number
  maxGapMs?: number
  minSpanMs?: number
}

/** Detects when PCM chunks arrive steadily, so that the user can be prompted to speak. */
export function createPcmFlowMonitor(options: PcmFlowOptions = {}) {
  const requiredChunks = atLeast(1, options.requiredChunks, 3)
  const maxGapMs = atLeast(0, options.maxGapMs, 350)
  const minSpanMs = atLeast(0, options.minSpanMs, 300)
  let consecutiveChunks = 0
  let lastAt: number | undefined
  let steadySince = 0
  let maxObservedGapMs = 0
  let confirmed = false

  return {
    /** Takes the arrival time of a chunk. Once confirmed, the flow stays confirmed. */
    observe(now: number) {
      const gapMs = lastAt === undefined ? 0 : Math.max(0, now - lastAt)
      maxObservedGapMs = Math.max(maxObservedGapMs, gapMs)
      if (lastAt === undefined || gapMs > maxGapMs) {
        consecutiveChunks = 0
        steadySince = now
      }
      consecutiveChunks++
      lastAt = now
      const stableSpanMs = Math.max(0, now - steadySince)
      confirmed ||= consecutiveChunks >= requiredChunks && stableSpanMs >= minSpanMs
      return { confirmed, consecutiveChunks, gapMs, maxObservedGapMs, stableSpanMs }
    },
  }
}

const atLeast = (least: number, value: number | undefined, fallback: number) =>
  Number.isFinite(value) ? Math.max(least, value as number) : fallback
