/** Cost estimates for requests made with the user's own key. */

/** US dollars per 1,000 tokens. */
export interface ModelPrice {
  input: number
  output: number
}

const MODEL_PRICING: Record<string, ModelPrice> = {
  'gpt-4.1': { input: 0.01, output: 0.03 },
  'gpt-4.1-mini': { input: 0.01, output: 0.01 },
  'gpt-4.1-nano': { input: 0.0015, output: 0.003 },
  'gpt-4o': { input: 0.0025, output: 0.0075 },
  'gpt-4o-mini': { input: 0.00015, output: 0.0006 },
  'gpt-4o-transcribe': { input: 0.005775, output: 0.0075 },
  'gpt-4o-mini-transcribe': { input: 0.002974, output: 0.002974 },
}
const DEFAULT_MODEL_PRICING: ModelPrice = { input: 0.005, output: 0.015 }
const WHISPER_PRICING_PER_MINUTE = 0.0096

const priceOf = (model: string) =>
  (Object.hasOwn(MODEL_PRICING, model) && MODEL_PRICING[model]) || DEFAULT_MODEL_PRICING

export const getModelPricingTable = () => structuredClone(MODEL_PRICING)

export function costOfTokens(model: string, promptTokens: number, completionTokens: number): number {
  const { input, output } = priceOf(model)
  return (promptTokens / 1000) * input + (completionTokens / 1000) * output
}

/** For a transcription that reports no tokens. Apart from Whisper's, a model's input rate is read as a price per minute. */
export const costOfMinutes = (model: string, minutes: number): number =>
  minutes * (model === 'whisper-1' ? WHISPER_PRICING_PER_MINUTE : priceOf(model).input)
