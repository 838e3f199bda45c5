/** Which release this device has been told about, and which release notes are shown for a version. */
import { utcDay } from '../../utils/calendarDays'
import { compareSemver } from './versionControl'

const WHATS_NEW_STORAGE_KEY = 'vudedir_whats_new_v1'

/** It belongs to the installation, not to an account. */
export interface WhatsNewState {
  /** The version that was running when the record was made. */
  baselineVersion: string
  /** The newest version whose notes were dismissed. */
  seenThroughVersion: string
}

const ENTRY_TYPES = ['feature', 'improvement', 'fix', 'infra'] as const

/** All of its texts are plain text, never markup. */
export interface ChangelogEntry {
  id: string
  version: string
  date: string
  type: (typeof ENTRY_TYPES)[number] | 'update'
  title: string
  summary: string
  details: string[]
}

type DeviceStorage = Pick<Storage, 'getItem' | 'setItem'> | null | undefined

/** The window storage. It is looked up at each use, where a failure is caught. */
export const deviceStorage: DeviceStorage = {
  getItem: (key) => window.localStorage.getItem(key),
  setItem: (key, value) => window.localStorage.setItem(key, value),
}

/** "v01.2.3" gives "1.2.3"; anything but three numbers gives null. */
export function normalizeReleaseVersion(value: unknown): string | null {
  const match = typeof value === 'string' && /^v?(\d+)\.(\d+)\.(\d+)$/i.exec(value.trim())
  return match ? match.slice(1).map(Number).join('.') : null
}

/** Without a usable record this is a first run, which announces nothing. */
export function readWhatsNewState(storage: DeviceStorage, currentVersion: string): WhatsNewState {
  try {
    const stored = JSON.parse(storage?.getItem(WHATS_NEW_STORAGE_KEY) ?? 'null')
    const baselineVersion = normalizeReleaseVersion(stored?.baselineVersion)
    const seenThroughVersion = normalizeReleaseVersion(stored?.seenThroughVersion)
    if (baselineVersion && seenThroughVersion) return { baselineVersion, seenThroughVersion }
  } catch {
    // A damaged record must not look like an update.
  }
  const state = { baselineVersion: currentVersion, seenThroughVersion: currentVersion }
  saveWhatsNewState(storage, state)
  return state
}

export function saveWhatsNewState(storage: DeviceStorage, state: WhatsNewState): void {
  try {
    storage?.setItem(WHATS_NEW_STORAGE_KEY, JSON.stringify(state))
  } catch {
    // The caller keeps the state until its window closes.
  }
}

export const shouldAnnounceRelease = (state: WhatsNewState | null | undefined, version: string | null | undefined) =>
  Boolean(state && version && compareSemver(version, state.seenThroughVersion) > 0)

/** The published notes up to the current version, or with `exact` of that version alone. Newest first. */
export function selectChangelogEntries(
  rows: unknown,
  currentVersion: string,
  { exact = false, today = utcDay() } = {},
): ChangelogEntry[] {
  if (!normalizeReleaseVersion(currentVersion) || !Array.isArray(rows)) return []
  return rows
    .flatMap((row) => readEntry(row ?? {}) ?? [])
    .filter(({ version, date }) => {
      const order = compareSemver(version, currentVersion)
      return date <= today && (exact ? order === 0 : order <= 0)
    })
    .sort((one, other) => compareSemver(other.version, one.version) || other.date.localeCompare(one.date))
}

const trimmed = (value: unknown) => (typeof value === 'string' ? value.trim() : '')

function readEntry(row: Record<string, unknown>): ChangelogEntry | undefined {
  const version = normalizeReleaseVersion(row.release_version)
  const title = trimmed(row.title)
  const { date } = row
  if (!row.is_published || !version || !title || typeof date !== 'string' || !/^\d{4}-\d\d-\d\d$/.test(date)) return
  return {
    id: String(row.id),
    version,
    date,
    type: ENTRY_TYPES.find((type) => type === row.type) ?? 'update',
    title,
    summary: trimmed(row.summary),
    details: Array.isArray(row.details) ? row.details.filter(trimmed) : [],
  }
}
