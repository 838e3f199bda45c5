/*
 * Opens the app page in Local mode and checks the messages that reach the simulated main process,
 * from the change of service mode to the text that is finally inserted.
 */
import { expect } from 'vitest'
import { pageTest } from '../../../../testing/pages'
import { encodeWav } from '../../../services/audio/wav'

const LOCAL = { deviceSettings: { 'vudedir-device-provider-mode': 'local' } }

pageTest('Local mode locks the network and loads the recogniser; leaving it undoes both', async ({ open, main }) => {
  await open('/', { ...LOCAL, settings: { smart_glossary: ['Vudedir', 'Anna'] } })
  // The glossary is the second argument of the preload, and its terms arrive in a different order
  // from the setting.
  await expect.poll(() => main.received('local-asr:preload').at(-1)?.[1]).toEqual(['Anna', 'Vudedir'])
  expect(main.received('local-mode:set-active')).not.toContainEqual([false])
  expect(main.received('local-asr:unload')).toEqual([])

  await main.send('settings-update', 'providerMode', 'cloud')
  // The lock is switched before the unload is requested, so once the unload has arrived the lock
  // message can be checked without polling.
  await expect.poll(() => main.received('local-asr:unload')).not.toEqual([])
  expect(main.received('local-mode:set-active').at(-1)).toEqual([false])
})

pageTest('a saved stereo recording reaches the recogniser as 16 kHz mono', async ({ open, main }) => {
  // The two levels average to 0.5. At 48 kHz, 24,000 frames last half a second, which makes 8000
  // samples at 16 kHz.
  const channels = [0.75, 0.25].map((level) => new Float32Array(24_000).fill(level))
  const wav = encodeWav(channels, 48_000)
  main.recordings.set(1, new Uint8Array(wav))
  let samples = new Int16Array()
  main.answer('local-asr:transcribe-recording', ({ pcm }) => {
    samples = new Int16Array(pcm as ArrayBuffer)
    return { text: 'twenty five people', tokens: [], timestamps: [], audioSeconds: 0.5, tailMs: 1, computeRtf: 1 }
  })
  await open('/', {
    ...LOCAL,
    settings: { vudedir_local_speech_language: 'en' },
    history: [{ timestamp: 1, audioTimestamp: 1, text: '', status: 'failed' }],
  })
  await expect.poll(() => main.received('local-asr:preload')).not.toEqual([])

  await main.send('regenerate-latest-transcript')
  await expect.poll(() => main.received('insert-text')[0]?.[0]).toBe('25 people. ')
  expect(samples).toHaveLength(8000)
  // A sample from the middle of the clip, scaled back from 16 bits.
  expect((samples[4000] ?? 0) / 32_767).toBeCloseTo(0.5)
})
