/** The real worker and the real runtime, on the tiny text models. Their answers show what input they received. */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { offerTinyModels, runRealWorkers } from '../../../testing/localModels'
import type { LocalLlmMessage, LocalLlmRequest } from '../../shared/localLlm'
import { benchmarkLocalLlm } from './localLlmBenchmark'
import { LOCAL_LLM_MODELS } from './localLlmCatalog'
import { cancelLocalLlm, preloadLocalLlm, runLocalLlm, unloadLocalLlm } from './localLlmService'

vi.mock('../storage/jsonStore', () => ({ createJsonStore: () => new Map() }))
// Loading the runtime takes seconds on a busy machine.
vi.setConfig({ testTimeout: 90_000 })

/**
 * The é takes more than one byte in UTF-8, so the comparisons would also show a character that was
 * split while streaming.
 */
const USUAL = 'We meet at the café on Thursday.'
/**
 * An entry applies when its cue occurs in the model's input, and the one without a cue is the
 * usual answer. With both 'recent' and 'oldest' present, the tests expect the later entry,
 * 'oldest'.
 */
const answers = [
  { text: USUAL },
  { cue: '</think>', text: 'No thought was needed.' },
  { cue: '<|turn>', text: 'My turn has come.' },
  { cue: 'recent', text: 'The last exchange is here.' },
  { cue: 'oldest', text: 'The first one is here too.' },
  { cue: 'forever', text: 'and on it goes ', endless: true },
]
/**
 * These are 360 characters. The first test compares token counts with that length, to tell a
 * reused instruction from one that was read again.
 */
const SYSTEM = 'Rewrite the text. '.repeat(20)

function request(texts: string[], options: Partial<LocalLlmRequest> = {}): LocalLlmRequest {
  // Roles alternate from the user on, so an odd number of texts ends with the user's question.
  const turns = texts.map((content, index): LocalLlmMessage => ({ role: index % 2 ? 'assistant' : 'user', content }))
  return { messages: [{ role: 'system', content: SYSTEM }, ...turns], maxTokens: 100, ...options }
}

beforeEach(async () => {
  const models = await offerTinyModels({ answers })
  for (const { id } of LOCAL_LLM_MODELS) models.install(id)
  runRealWorkers()
})
afterEach(() => unloadLocalLlm())

it.each([
  ['qwen2.5-1.5b-instruct-q4km', USUAL],
  ['qwen3-4b-q4km', 'No thought was needed.'],
  ['gemma-4-e2b-it-qat-q4', 'My turn has come.'],
])('%s gets its own chat template, streams its answer and reuses a primed instruction', async (id, expected) => {
  // Loads the model and reads the instruction in advance, which is why the run below is no cold
  // start.
  expect(await preloadLocalLlm(SYSTEM, id)).toBe(true)
  const chunks: string[] = []
  const { text, truncated, timing } = await runLocalLlm(request(['so um thursday']), (chunk) => chunks.push(chunk), id)
  expect([text, chunks.join(''), truncated]).toEqual([expected, expected, false])
  expect(timing.coldStart).toBe(false)
  // The shared beginning covers the instruction, and the next line shows that what was left to
  // evaluate is shorter than it.
  expect(timing.matchingPrefixTokens).toBeGreaterThan(SYSTEM.length)
  expect(timing.evaluatedInputTokens).toBeLessThan(SYSTEM.length)
})

it('obeys a grammar, the token limit and a cancel, and serves the next request as before', async () => {
  // The grammar allows only lines that begin with an asterisk and a space and end with a line
  // break, so the usual answer comes back wrapped in exactly these.
  const listed = await runLocalLlm(request(['thursday'], { grammar: 'root ::= ("* " [^\\n]+ "\\n")+' }))
  expect(listed.text).toBe(`* ${USUAL}\n`)
  // This answer has no end of its own, so the limit of six tokens is what stops it.
  expect(await runLocalLlm(request(['talk forever'], { maxTokens: 6 }))).toMatchObject({ truncated: true })

  // Cancels from within the first token. Later ones may still arrive from the worker, but the
  // service no longer passes them on.
  const onToken = vi.fn(cancelLocalLlm)
  await expect(runLocalLlm(request(['talk forever'], { maxTokens: 7000 }), onToken)).rejects.toThrow('cancelled')
  expect(onToken).toHaveBeenCalledOnce()
  // The open parenthesis makes the grammar invalid. Only this request may fail, as the usual
  // answer on the next line shows.
  await expect(runLocalLlm(request(['thursday'], { grammar: 'root ::= (' }))).rejects.toThrow(/grammar/i)
  expect((await runLocalLlm(request(['thursday']))).text).toBe(USUAL)

  const { rating, tokensPerSecond } = await benchmarkLocalLlm('qwen2.5-1.5b-instruct-q4km', runLocalLlm)
  expect([rating, tokensPerSecond]).toEqual([expect.any(String), expect.any(Number)])
})

it('drops the oldest exchange of a conversation that does not fit, and never cuts a request', async () => {
  const conversation = (oldest: string) => [oldest, 'An answer.', 'A recent question.', 'An answer.', 'And now?']
  // The padding sits in the same message as the cue 'oldest', so dropping that exchange removes
  // both and leaves 'recent' to choose the answer.
  const tooLong = conversation(`The oldest question. ${'x'.repeat(8100)}`)
  const trimmed = async (texts: string[]) => (await runLocalLlm(request(texts, { trimHistory: true }))).text

  expect(await trimmed(conversation('The oldest question.'))).toBe('The first one is here too.')
  expect(await trimmed(tooLong)).toBe('The last exchange is here.')
  // Without trimHistory nothing may be dropped, so the same conversation is refused.
  await expect(runLocalLlm(request(tooLong))).rejects.toThrow('selection-too-long')
  // A single message is the request itself. There is no history to drop, and shortening it is not
  // allowed.
  await expect(trimmed(['x'.repeat(8100)])).rejects.toThrow('selection-too-long')
})
