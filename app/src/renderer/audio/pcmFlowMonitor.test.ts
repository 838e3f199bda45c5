/*
 * Feeds arrival times to a fresh monitor and checks only the verdict after the last chunk. With
 * the defaults, a gap of exactly 350 ms still counts as steady, while gaps of 351 ms restart the
 * count at each chunk.
 */
import { expect, test } from 'vitest'
import { createPcmFlowMonitor } from './pcmFlowMonitor'

test.each([
  { options: {}, chunks: [0, 100, 200], confirmed: false },
  { options: {}, chunks: [0, 100, 200, 300], confirmed: true },
  { options: {}, chunks: [0, 350, 700], confirmed: true },
  { options: {}, chunks: [0, 351, 702, 1053], confirmed: false },
  { options: { requiredChunks: 2, minSpanMs: 0 }, chunks: [0], confirmed: false },
  { options: { requiredChunks: 2, minSpanMs: 0 }, chunks: [0, 90], confirmed: true },
  { options: { requiredChunks: 2, minSpanMs: 0 }, chunks: [0, 90, 1000], confirmed: true },
])('chunks at $chunks with $options: steady is $confirmed', ({ options, chunks, confirmed }) => {
  const monitor = createPcmFlowMonitor(options)
  expect(chunks.map(monitor.observe).at(-1)?.confirmed).toBe(confirmed)
})
