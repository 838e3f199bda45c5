import { setTimeout as wait } from 'node:timers/promises'
import { it } from 'vitest'
import { createRecogniser } from './recogniser'
import { speechModelIsInstalled } from './speechModel'

it.skipIf(!speechModelIsInstalled())('can be stopped while decoding', async () => {
  const recogniser = createRecogniser()
  void recogniser.hear(new Float32Array(32_000).fill(0.1))
  await wait(200)
  await recogniser.stop()
})
