/*
 * Looks up the session once on mount, then follows auth changes, keeping just the email address.
 */
import { useEffect, useState } from 'react'
import { getSession, onAuthStateChange } from '../../../services/account/supabase'

/** The signed-in account's email address; empty without a backend session. */
export function useSessionEmail(): string {
  const [email, setEmail] = useState('')
  useEffect(() => {
    // Unsubscribing can't cancel the pending lookup, so this flag discards an answer that arrives
    // after unmounting.
    let isShown = true
    getSession().then(
      ({ session }) => isShown && setEmail(session?.user.email ?? ''),
      () => {},
    )
    const subscription = onAuthStateChange((_event, session) => setEmail(session?.user.email ?? ''))
    return () => {
      isShown = false
      subscription.unsubscribe()
    }
  }, [])
  return email
}
