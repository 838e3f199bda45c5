/** What the user's own API keys have consumed, per account, key and model. A key is stored only as its fingerprint. */
import { isJsonObject } from '../../shared/appData'
import { textKeyedRecord } from '../../shared/textKeyedRecord'
import { persistSnapshotNow } from '../settings/persistentSnapshot'
import { storageGetJSON, storageSetJSON } from '../settings/storageNamespace'
import { raise } from '../windowEvents'
import { estimateCost } from './modelPricing'
import { addUsage, readUsageEntry, type UsageAmounts, type UsageEntry } from './usageEntry'

export type { ModelUsageEntry, UsageEntry } from './usageEntry'

/** By key fingerprint. */
export type UsageStats = Record<string, UsageEntry>

/**
 * The placeholder key for clips transcribed by the managed cloud, so that their cost is not charged to the user's own
 * key.
 */
export const MANAGED_CLOUD_KEY = 'cloud-managed'

const STORAGE_KEY = 'usage_stats_v1'
const APPROX_TOKENS_PER_SECOND = 2.5

interface CompletionUsage {
  apiKey: string | null | undefined
  model?: string
  promptTokens?: number
  completionTokens?: number
}

interface TranscriptionUsage extends CompletionUsage {
  durationSeconds?: number
  costUsd?: number
  wordCount?: number
  /** False for file parts, which count only towards tokens and cost. */
  includeInDictationTotals?: boolean
}

/** The 32-bit FNV-1a hash of the trimmed key; empty without a key. */
export function fingerprintApiKey(apiKey: string | null | undefined): string {
  const key = apiKey?.trim()
  if (!key) return ''
  let hash = 2166136261
  for (let index = 0; index < key.length; index++) hash = Math.imul(hash ^ key.charCodeAt(index), 16777619)
  return (hash >>> 0).toString(16).padStart(8, '0')
}

const positive = (value = 0) => (Number.isFinite(value) && value > 0 ? value : 0)

export function recordCompletionUsage(usage: CompletionUsage): void {
  const model = usage.model || 'unknown'
  const promptTokens = positive(usage.promptTokens)
  const completionTokens = positive(usage.completionTokens)
  const approximateTokens = promptTokens + completionTokens
  if (!approximateTokens) return
  const costUsd = estimateCost(model, { promptTokens, completionTokens })
  record(usage.apiKey, model, { promptTokens, completionTokens, approximateTokens, costUsd, interactions: 1 })
}

export function recordApproximateTranscriptionUsage(usage: TranscriptionUsage): void {
  const model = usage.model || 'transcription'
  const promptTokens = positive(usage.promptTokens)
  const completionTokens = positive(usage.completionTokens)
  const audioSeconds = positive(usage.durationSeconds)
  const words = Math.round(positive(usage.wordCount))
  const givenCost = positive(usage.costUsd)
  const tokens = promptTokens + completionTokens
  if (!(tokens || audioSeconds || words || givenCost)) return

  const estimatedTokens = audioSeconds && Math.max(1, Math.round(audioSeconds * APPROX_TOKENS_PER_SECOND))
  record(usage.apiKey, model, {
    promptTokens,
    completionTokens,
    approximateTokens: tokens || estimatedTokens,
    costUsd: givenCost || estimateCost(model, { minutes: audioSeconds / 60, promptTokens, completionTokens }),
    ...(usage.includeInDictationTotals !== false && { audioSeconds, words, interactions: 1 }),
  })
}

function record(apiKey: CompletionUsage['apiKey'], model: string, amounts: UsageAmounts): void {
  const fingerprint = fingerprintApiKey(apiKey)
  if (!fingerprint) return
  const stats = getUsageStats()
  stats[fingerprint] = addUsage(stats[fingerprint] ?? readUsageEntry(fingerprint), model, amounts)
  save(stats)
}

/** A fresh copy. Figures that an older version or a damaged import lacks read as 0. */
export function getUsageStats(): UsageStats {
  try {
    const stored = Object.entries(textKeyedRecord(storageGetJSON(STORAGE_KEY)))
    return Object.fromEntries(stored.map(([fingerprint, entry]) => [fingerprint, readUsageEntry(fingerprint, entry)]))
  } catch (error) {
    console.error('Failed to load usage stats from storage', error)
    return {}
  }
}

export const getUsageEntries = (): UsageEntry[] => Object.values(getUsageStats())

/** Without the managed cloud's clips, which no key of the user paid for. */
export const getOwnKeyUsageEntries = (): UsageEntry[] =>
  getUsageEntries().filter(({ fingerprint }) => fingerprint !== fingerprintApiKey(MANAGED_CLOUD_KEY))

/** Ignores anything but a map, so that a snapshot without statistics does not wipe them. */
export function replaceUsageStats(stats: unknown): void {
  if (isJsonObject(stats)) save(stats)
}

export function clearUsageStatsForFingerprint(fingerprint: string): void {
  const { [fingerprint]: cleared, ...others } = getUsageStats()
  if (cleared) save(others)
}

export const clearAllUsageStats = (): void => save({})

function save(stats: object): void {
  try {
    storageSetJSON(STORAGE_KEY, stats)
  } catch (error) {
    console.error('Failed to persist usage stats', error)
    return
  }
  raise('divediruz-usage-stats-updated')
  void persistSnapshotNow()
}
