/** The speed test: one fixed rewrite. It uses no text of the user and does not judge the answer. */
import type { LocalLlmBenchmark } from '../../shared/localLlm'
import { buildLocalPromptRequest } from '../../shared/localPromptRequest'
import type { runLocalLlm } from './localLlmService'

const BENCHMARK_PROMPT =
  'Rewrite the transcript into clear, professional English with complete sentences. Keep every fact. Output only the rewritten text.'
const BENCHMARK_TEXT =
  'so um the meeting with the team got moved to thursday at three and i still need the budget numbers from you by wednesday so that we can go over them together'

const FAST_MS = 2500
const USABLE_MS = 6000

function rateBenchmark(milliseconds: number): LocalLlmBenchmark['rating'] {
  if (!Number.isFinite(milliseconds) || milliseconds < 0) return null
  if (milliseconds <= FAST_MS) return 'fast'
  return milliseconds <= USABLE_MS ? 'ok' : 'slow'
}

/** A cold load is reported apart and does not count against the model. */
export async function benchmarkLocalLlm(modelId: string, run: typeof runLocalLlm): Promise<LocalLlmBenchmark> {
  const request = buildLocalPromptRequest(BENCHMARK_TEXT, BENCHMARK_PROMPT)
  const { timing } = await run(request, undefined, modelId, { scope: 'dictation' })
  const { loadMs, inferenceMs: rewriteMs, outputTokens, generationAfterFirstTokenMs: generationMs } = timing
  const tokensPerSecond = outputTokens && generationMs ? outputTokens / (generationMs / 1000) : null
  return { modelId, loadMs, rewriteMs, tokensPerSecond, rating: rateBenchmark(rewriteMs) }
}
