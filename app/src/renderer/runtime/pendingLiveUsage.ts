import { flushPendingLiveUsageEvents } from '../../services/cloud/supabaseCloud'
import { during } from './authStore'

/** Resends usage reports that failed when their live run ended: after a sign-in, and when the network returns. */
export function resendLiveUsageWhileSignedIn(): void {
  during('authenticated', () => {
    void resendPendingLiveUsage()
    window.addEventListener('online', resendPendingLiveUsage)
    return () => window.removeEventListener('online', resendPendingLiveUsage)
  })
}

async function resendPendingLiveUsage(): Promise<void> {
  try {
    const recovered = (await flushPendingLiveUsageEvents()).filter(({ ok }) => ok).length
    if (recovered > 0) console.log('[LIVE usage] recovered pending session events', { recovered })
  } catch (error) {
    console.warn('[LIVE usage] pending event recovery failed', error)
  }
}
