/*
 * Dictates a sentence in Local mode, then asks the local language model for a rewrite through the
 * page's desktop API, so that recognition and rewriting are each exercised without depending on
 * the other's exact wording.
 */
import { expect, inject } from 'vitest'
import { USUAL_ANSWER } from '../servers/models/mirror'
import { startWritingLocally } from './desk/localMode'
import { journey } from './journey'

journey('a Local dictation is heard and rewritten by the real runtimes', async ({ desk, servers }) => {
  const writer = await startWritingLocally(desk, servers, inject('built'))
  await writer.dictate('Hello world, we meet at twenty five.')
  await expect.poll(writer.letter.text).toContain('Hello')
  const answer = await writer.page.evaluate(() =>
    window.desktopAPI.localLlm.applyPrompt({ requestId: 'one', text: 'so um hello', prompt: 'Rewrite.' }),
  )
  expect(answer.text).toBe(USUAL_ANSWER)
})
