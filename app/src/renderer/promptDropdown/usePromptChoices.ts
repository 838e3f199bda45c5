import { useEffect, useState } from 'react'
import { hasSeenDataFile } from '../../services/settings/persistentSnapshot'
import { on } from '../../services/windowEvents'
import { type PromptChoices, readPromptChoices, settleConflicts } from './promptChoices'

/** The choices as they are, whichever window changed them. They are read anew whenever the window opens. */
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
    // What another window stores can arrive here after the message that tells of it.
    window.addEventListener('storage', refresh)
    return () => {
      stop()
      window.removeEventListener('storage', refresh)
    }
  }, [isVisible])
  return choices
}
