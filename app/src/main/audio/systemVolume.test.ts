import { expect, it, vi } from 'vitest'
import { runOn } from '../../../testing/platform'
import { createAudioDucking } from './audioDucking'
import { loadSystemVolume } from './systemVolume'

const output = vi.hoisted(() => ({ volume: Number.NaN }))
vi.mock('loudness', () => ({
  default: {
    getVolume: async () => output.volume,
    setVolume: async (volume: number) => Object.assign(output, { volume }),
  },
}))

it('lowers the volume again after an output that has none', async () => {
  for (const level of ['log', 'info'] as const) vi.spyOn(console, level).mockReturnValue()
  runOn('darwin')
  const { setDucked } = createAudioDucking(loadSystemVolume)
  await expect(setDucked(true)).rejects.toThrow('cannot be read')
  await setDucked(false)
  output.volume = 60
  await setDucked(true)
  expect(output.volume).toBe(10)
  await setDucked(false)
  expect(output.volume).toBe(60)
})
