import { expect, it } from 'vitest'
import { createRecogniser } from './recogniser'
import { speechModelIsInstalled } from './speechModel'

it.skipIf(!speechModelIsInstalled())('can be stopped while decoding', async () => {
  const recogniser = createRecogniser()
  const hear = () => recogniser.hear(new Float32Array(32_000).fill(0.1))
  const [first, second] = [hear(), hear()]
  // The worker starts on the second recording as soon as it has answered the first.
  const text = await first
  await recogniser.stop()
  expect(await second).toBe(text)
})
