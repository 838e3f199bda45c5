/** The stored figures of one API key, and of each model that it was used with. */
import { textKeyedRecord } from '../../shared/textKeyedRecord'

/** Each figure's name in a model's entry, and the name of its total in the key's entry. */
const TOTALS = {
  promptTokens: 'totalPromptTokens',
  completionTokens: 'totalCompletionTokens',
  totalTokens: 'totalTokens',
  /** Reported tokens, plus estimated ones for transcriptions that reported none. */
  approximateTokens: 'totalApproximateTokens',
  costUsd: 'totalCostUsd',
  audioSeconds: 'totalAudioSeconds',
  dictationMinutes: 'totalDictationMinutes',
  words: 'totalWords',
  interactions: 'interactions',
} as const

type Figure = keyof typeof TOTALS
const FIGURES = Object.keys(TOTALS) as Figure[]

export type ModelUsageEntry = Record<Figure, number> & { model: string; lastUsed: string | null }

export type UsageEntry = Record<(typeof TOTALS)[Figure], number> & {
  fingerprint: string
  models: Record<string, ModelUsageEntry>
  lastUpdated: string | null
}

/** What one request adds. The two omitted figures are derived from the others. */
export type UsageAmounts = Partial<Record<Exclude<Figure, 'totalTokens' | 'dictationMinutes'>, number>>

function readFigures<Name extends string>(names: Name[], stored: Record<string, unknown>) {
  const figures = names.map((name) => [name, Number.isFinite(stored[name]) ? stored[name] : 0])
  return Object.fromEntries(figures) as Record<Name, number>
}

const readTime = (stored: unknown) => (typeof stored === 'string' ? stored : null)

function readModelEntry(model: string, stored?: unknown): ModelUsageEntry {
  const fields = textKeyedRecord(stored)
  return { model, ...readFigures(FIGURES, fields), lastUsed: readTime(fields.lastUsed) }
}

/** Returns an empty entry if nothing is stored. */
export function readUsageEntry(fingerprint: string, stored?: unknown): UsageEntry {
  const fields = textKeyedRecord(stored)
  const models = Object.entries(textKeyedRecord(fields.models))
  return {
    fingerprint,
    ...readFigures(Object.values(TOTALS), fields),
    models: Object.fromEntries(models.map(([model, entry]) => [model, readModelEntry(model, entry)])),
    lastUpdated: readTime(fields.lastUpdated),
  }
}

export function addUsage(entry: UsageEntry, model: string, amounts: UsageAmounts): UsageEntry {
  const { promptTokens = 0, completionTokens = 0, audioSeconds = 0 } = amounts
  const added = { ...amounts, totalTokens: promptTokens + completionTokens, dictationMinutes: audioSeconds / 60 }
  const now = new Date().toISOString()
  const ofModel = { ...readModelEntry(model, entry.models[model]), lastUsed: now }
  const ofKey = { ...entry, models: { ...entry.models, [model]: ofModel }, lastUpdated: now }
  for (const figure of FIGURES) {
    ofModel[figure] += added[figure] ?? 0
    ofKey[TOTALS[figure]] += added[figure] ?? 0
  }
  ofModel.costUsd = Number(ofModel.costUsd.toFixed(6))
  ofKey.totalCostUsd = Number(ofKey.totalCostUsd.toFixed(6))
  return ofKey
}
