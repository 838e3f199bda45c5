import type { User } from '@supabase/supabase-js'
import { useEffect, useState } from 'react'
import { getCurrentUser, getSession } from '../../../../services/account/supabase'
import { useAuthController } from '../../../runtime/useAuthController'

/** The backend's record of the signed-in user: undefined while it loads, null without a session. */
export function useAccountUser() {
  const { authState, profile } = useAuthController()
  const isSignedIn = authState.status === 'authenticated'
  const [user, setUser] = useState<User | null>()

  useEffect(() => {
    if (!isSignedIn) return
    let isCurrent = true
    async function load() {
      // The session's copy first: it needs no network, and the backup must be within reach without one.
      const { session } = await getSession()
      if (isCurrent) setUser(session?.user ?? null)
      const { user: fresh, error } = await getCurrentUser()
      if (error) throw error
      if (isCurrent) setUser(fresh)
    }
    load().catch((error) => {
      console.error('Failed to load user:', error)
      if (isCurrent) setUser((known) => known ?? null)
    })
    return () => {
      isCurrent = false
    }
  }, [isSignedIn, profile?.id])

  return [isSignedIn ? user : null, setUser] as const
}
