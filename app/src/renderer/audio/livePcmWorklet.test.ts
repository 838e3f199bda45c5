/*
 * Runs the worklet processor outside the audio thread by stubbing the worklet globals, and feeds
 * it a rising ramp whose sample values equal their positions.
 */
import { expect, test, vi } from 'vitest'

test('posts every full chunk in order, and ends after the stop', async () => {
  const posted: number[][] = []
  const port = {
    postMessage: ({ buffer }: { buffer: ArrayBuffer }) => posted.push([...new Int16Array(buffer)]),
    onmessage: (_message: { data: unknown }) => {},
  }
  // The module extends and registers its class while loading, so both globals must exist before
  // the import.
  vi.stubGlobal('registerProcessor', vi.fn())
  vi.stubGlobal(
    'AudioWorkletProcessor',
    class {
      port = port
    },
  )
  const { VudedirLivePcmProcessor } = await import('./livePcmWorklet')
  const processor = new VudedirLivePcmProcessor({
    processorOptions: { sourceSampleRate: 16_000, sourceChunkSize: 200 },
  })

  // The browser reuses the same buffer for every block.
  const block = new Float32Array(128)
  // Starts at 1 to show that the processor silences its output.
  const output = Float32Array.of(1)
  const hear = (first: number) => {
    block.forEach((_, index) => {
      block[index] = (first + index) / 32_767
    })
    return processor.process([[block]], [[output]])
  }
  // Five blocks make 640 samples: three chunks of 200 are posted and 40 samples stay pending.
  for (let first = 0; first < 640; first += 128) expect(hear(first)).toBe(true)
  const sent = posted.flat()
  expect(posted.map(({ length }) => length)).toEqual([200, 200, 200])
  // Conversion to 16 bits may round by one.
  expect(sent.every((sample, index) => Math.abs(sample - index) <= 1)).toBe(true)
  expect(output[0]).toBe(0)

  port.onmessage({ data: { type: 'stop' } })
  expect(hear(0)).toBe(false)
  expect(posted).toHaveLength(3)
})
