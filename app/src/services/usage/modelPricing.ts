/** Cost estimates for requests made with the user's own key. */
import { OWN_KEY_MODELS, type OwnKeyModel } from '../../shared/ownKeyModels'

/** For a model that is not in the table. */
const DEFAULT_PRICE = { input: 0.005, output: 0.015 }

const priceOf = (model: string): OwnKeyModel['price'] =>
  OWN_KEY_MODELS.find(({ id }) => id === model)?.price ?? DEFAULT_PRICE

interface Consumption {
  minutes?: number
  promptTokens: number
  completionTokens: number
}

/** Without a token count, a model's input rate is read as a price per minute. */
export function estimateCost(model: string, { minutes = 0, promptTokens, completionTokens }: Consumption): number {
  const price = priceOf(model)
  if ('perMinute' in price) return minutes * price.perMinute
  if (!promptTokens && !completionTokens) return minutes * price.input
  return (promptTokens / 1000) * price.input + (completionTokens / 1000) * price.output
}
