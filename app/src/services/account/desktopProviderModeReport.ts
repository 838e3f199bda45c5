/** Records this installation's service mode in the profile when it changes. Used only for statistics. */
import type { UserProfile } from '../../shared/userProfile'

interface Report {
  mode: string
  update?: (values: Partial<UserProfile>) => Promise<{ error: unknown }>
  now?: Date
}

type ReportAnswer = { reported: true } | { reported: false; reason: 'unavailable' | 'unchanged' | 'failed' }

const REPORTED_MODES = ['cloud', 'local', 'bring-your-key']

let lastReport: { userId: string; mode: string } | undefined

const toReportedDesktopMode = (mode: string) => REPORTED_MODES.find((reported) => reported === mode) ?? null

export async function reportDesktopProviderMode(
  profile: UserProfile | null,
  { mode: chosen, update, now = new Date() }: Report,
): Promise<ReportAnswer> {
  const mode = toReportedDesktopMode(chosen)
  if (!mode || !profile?.id || !update) return { reported: false, reason: 'unavailable' }
  const known = lastReport?.userId === profile.id ? lastReport.mode : profile.desktop_provider_mode
  if (known === mode) return { reported: false, reason: 'unchanged' }

  // Set before the request, so that a concurrent call does not write the same change again.
  const before = lastReport
  const report = { userId: profile.id, mode }
  lastReport = report
  try {
    const { error } = await update({ desktop_provider_mode: mode, desktop_provider_mode_updated_at: now.toISOString() })
    if (error) throw error
    return { reported: true }
  } catch (error) {
    if (lastReport === report) lastReport = before
    console.warn('[Providers] desktop mode report failed', (error as Error).message)
    return { reported: false, reason: 'failed' }
  }
}
