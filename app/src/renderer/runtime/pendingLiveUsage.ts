import { flushPendingLiveUsageEvents } from '../../../services/cloud/supabaseCloud'

/** Reports the live runs whose use could not be reported when they ended. */
export async function resendPendingLiveUsage(): Promise<void> {
  try {
    const recovered = (await flushPendingLiveUsageEvents()).filter(({ ok }) => ok).length
    if (recovered > 0) console.log('[LIVE usage] recovered pending session events', { recovered })
  } catch (error) {
    console.warn('[LIVE usage] pending event recovery failed', error)
  }
}
