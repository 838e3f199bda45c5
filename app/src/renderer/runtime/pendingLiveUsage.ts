import { flushPendingLiveUsageEvents } from '../../services/cloud/supabaseCloud'
import { during } from './authStore'

/** Reports the live runs whose use could not be reported when they ended: after a sign-in, and when the network is back. */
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
