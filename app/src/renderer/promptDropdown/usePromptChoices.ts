import { useEffect, useState } from 'react'
import { hasSeenDataFile } from '../../services/settings/persistentSnapshot'
import { on } from '../../services/windowEvents'
import { type PromptChoices, readPromptChoices, settleConflicts } from './promptChoices'

/** The current choices, whichever window changed them. They are read again whenever the window opens. */
export function usePromptChoices(isVisible: boolean): PromptChoices {
  const [choices, setChoices] = useState(readPromptChoices)

  useEffect(() => {
    const refresh = () => {
      // Reading stores the default prompts, which could land on top of those that the main window is restoring.
      if (!isVisible && !hasSeenDataFile()) return
      settleConflicts()
      setChoices(readPromptChoices())
    }
    refresh()
    const stop = on(
      ['settings-changed', 'prompts-changed', 'provider-mode-changed', 'storage-namespace-changed'],
      refresh,
    )
    // Another window's storage write can arrive after its settings message.
    window.addEventListener('storage', refresh)
    return () => {
      stop()
      window.removeEventListener('storage', refresh)
    }
  }, [isVisible])
  return choices
}
