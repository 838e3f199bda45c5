/*
 * Shows one of three lists, languages, models or prompts, as the desktop side directs.
 * `useSubmenu` follows the state that arrives from there, and the kind in it decides which list is
 * rendered. A choice is applied to the settings and then closes the window, as Escape does without
 * a choice.
 */
import { useEffect, useState } from 'react'
import { chooseDictationPrompt } from '../../services/settings/promptSelection'
import type { PromptSubmenuKind, PromptSubmenuState } from '../../shared/promptWindows'
import { PromptLanguageList } from './PromptLanguageList'
import { PromptModelList } from './PromptModelList'
import { PromptsSubmenu } from './PromptsSubmenu'
import { PromptWindowFrame } from './PromptWindowFrame'
import { chooseLanguage, chooseModel } from './promptChoices'
import { usePromptChoices } from './usePromptChoices'

interface Submenu {
  /** Null while closed: the window opens with the last picture that its page painted, and the next list may be another. */
  kind: PromptSubmenuKind | null
  openings: number
}

export function PromptSubmenuWindow() {
  const { kind, openings } = useSubmenu()
  const choices = usePromptChoices(kind !== null)

  return (
    // The key resets the search each time the submenu opens.
    <PromptWindowFrame key={openings} onEscape={close}>
      {kind === 'languages' && (
        <PromptLanguageList {...choices} handleLanguageSelect={thenClose(chooseLanguage)} maxHeight={186} />
      )}
      {kind === 'model' && <PromptModelList {...choices} handleModelSelect={thenClose(chooseModel)} maxHeight={188} />}
      {kind === 'prompts' && (
        <PromptsSubmenu {...choices} onPromptSelect={thenClose(chooseDictationPrompt)} maxHeight={168} />
      )}
    </PromptWindowFrame>
  )
}

function useSubmenu(): Submenu {
  const [submenu, setSubmenu] = useState<Submenu>({ kind: null, openings: 0 })
  useEffect(() => {
    // Each visible state raises the count and a hidden one leaves it alone: open, closed and open
    // again give 1, 1 and 2. A new count remounts the frame and everything in it.
    const follow = ({ kind, visible }: PromptSubmenuState) =>
      setSubmenu(({ openings }) => ({ kind, openings: openings + Number(visible) }))
    const { desktopAPI } = window
    // The submenu may have been opened before this page began to listen, so the current state is
    // also asked for once. If that fails, the window stays empty until the next state arrives.
    desktopAPI.getPromptSubmenuState().then(follow, () => {})
    return desktopAPI.onPromptSubmenuState(follow)
  }, [])
  return submenu
}

const close = () => window.desktopAPI.hidePromptSubmenu({ focusDropdown: true })

const thenClose =
  <Choice,>(choose: (choice: Choice) => void) =>
  (choice: Choice) => {
    // The choice is handed over before the window is asked to hide; nothing waits for it to
    // finish.
    choose(choice)
    close()
  }
