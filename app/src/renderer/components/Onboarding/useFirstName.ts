import { useEffect, useState } from 'react'
import type { DerivedFirstName } from '../../../services/account/profileName'
import { resolveFirstName, saveFirstName } from '../../../services/account/userFirstName'
import type { Track } from './useOnboardingAnalytics'

type FirstNameSuggestion = DerivedFirstName | { name: ''; source: 'cleared' }
export type FirstName = ReturnType<typeof useFirstName>

/** The name that signs the practice e-mail. A guess is used elsewhere only after the user has seen it there. */
export function useFirstName(email: string | null | undefined, isOnScreen: boolean, track: Track) {
  const [suggestion, setSuggestion] = useState<FirstNameSuggestion>()
  const [draft, setDraft] = useState<string>()
  const [wasShown, setShown] = useState(false)
  const name = suggestion?.name ?? ''
  const source = suggestion?.source ?? 'none'

  useEffect(() => {
    void resolveFirstName({ email }).then((found) => setSuggestion((current) => current ?? found ?? undefined))
  }, [email])

  useEffect(() => {
    if (!isOnScreen) return
    setShown(true)
    track('name_suggestion_shown', { name_source: source })
  }, [isOnScreen])

  return {
    /** What the editor holds. */
    text: draft ?? name,
    source,
    /** Empty unless the user has seen or saved it. */
    known: wasShown || source === 'profile' ? name : '',
    isKept: wasShown && name !== '',
    type: setDraft,
    commit() {
      const value = draft?.trim() ?? name
      setDraft(undefined)
      if (value === name) return
      track(value ? 'name_edited' : 'name_cleared', { name_source: source })
      setSuggestion(value ? { name: value, source: 'profile' } : { name: '', source: 'cleared' })
      saveFirstName(value)
    },
  }
}
