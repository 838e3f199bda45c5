import { useEffect, useState } from 'react'
import { PROVIDER_MODE_CHANGED_EVENT } from '../../services/providers'
import { PROMPTS_CHANGED_EVENT } from '../../services/settings/gptSettings'
import { STORAGE_NAMESPACE_CHANGED_EVENT } from '../../services/settings/storageNamespace'
import { SETTINGS_CHANGED_EVENT } from '../../services/settingsSync'
import { type PromptChoices, readPromptChoices, settleConflicts } from './promptChoices'

const CHANGES = [
  SETTINGS_CHANGED_EVENT,
  PROMPTS_CHANGED_EVENT,
  PROVIDER_MODE_CHANGED_EVENT,
  STORAGE_NAMESPACE_CHANGED_EVENT,
  // What another window stores can arrive here after the message that tells of it.
  'storage',
]

/** The choices as they are, whichever window changed them. They are read anew whenever the window opens. */
export function usePromptChoices(isVisible: boolean): PromptChoices {
  const [choices, setChoices] = useState(readPromptChoices)

  useEffect(() => {
    const refresh = () => {
      settleConflicts()
      setChoices(readPromptChoices())
    }
    refresh()
    for (const change of CHANGES) window.addEventListener(change, refresh)
    return () => {
      for (const change of CHANGES) window.removeEventListener(change, refresh)
    }
  }, [isVisible])
  return choices
}
