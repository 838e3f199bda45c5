/*
 * Holds the state of one regeneration at a time and reports how it ended. Opening stores the entry
 * as the dialog's target, confirming starts the run and waits for it, and the end of the run
 * closes the dialog and shows a toast. An open dialog that is not confirmed is the question; open
 * and confirmed means progress.
 */
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from 'sonner'
import { getLastSelectedStyleMode } from '../../../services/settings/formattingSettings'
import type { HistoryRegenerateMode } from '../../../services/settings/historySettings'
import { getLanguage } from '../../../services/settings/languageSettings'
import { REGENERATION_CANCELLED, regenerateHistoryEntry } from '../../../services/transcriptRegenerator'
import type { HistoryEntry } from '../../../shared/historyEntry'
import { useDialog } from '../../hooks/useDialog'
import type texts from '../../i18n/en/history.json'

/**
 * Error codes that have a message of their own; others fall back to 'regenerateFailed'. The value
 * type lets the compiler reject a key that the English texts lack.
 */
const FAILURES: Record<string, keyof typeof texts.toasts> = {
  AUDIO_NOT_AVAILABLE: 'audioUnavailableRegeneration',
  AUDIO_LOAD_FAILED: 'audioLoadRegenerationFailed',
  TRANSCRIPTION_EMPTY: 'transcriptionEmpty',
  PROCESSING_FAILED: 'processingFailed',
}

export type Regeneration = ReturnType<typeof useRegeneration>

/** A regeneration from this page: the dialog asks how, then shows the progress until the run ends. */
export function useRegeneration() {
  const { t } = useTranslation('history', { keyPrefix: 'toasts' })
  const dialog = useDialog<HistoryEntry>()
  const [isConfirmed, setConfirmed] = useState(false)
  // 'auto' is no target for a translation, so 'en' takes its place. The setting is read only on
  // the first render.
  const [lastLanguage, setLastLanguage] = useState(() => (getLanguage() === 'auto' ? 'en' : getLanguage()))
  const timestamp = dialog.target?.timestamp

  async function confirm(mode: HistoryRegenerateMode, language: string) {
    if (!timestamp) return
    const isTranslation = mode === 'translate'
    // A 'fast' run leaves the remembered language alone, as its language argument was not used.
    if (isTranslation) setLastLanguage(language)
    setConfirmed(true)
    const result = await regenerateHistoryEntry({
      timestamp,
      mode,
      languageOverride: isTranslation ? language : undefined,
      styleMode: getLastSelectedStyleMode(),
      isFromPage: true,
    })
    // Closes on success and failure alike, before the toast. A cancelled run closes too, but gets
    // no toast.
    dialog.close()
    if (result.success) toast.success(t('regeneratedSuccess'))
    else if (result.error !== REGENERATION_CANCELLED) toast.warning(t(FAILURES[result.error] ?? 'regenerateFailed'))
  }

  return {
    isOpen: dialog.isOpen,
    isConfirmed,
    /** The timestamp of the entry being regenerated. */
    running: dialog.isOpen && isConfirmed ? timestamp : undefined,
    lastLanguage,
    open(entry: HistoryEntry) {
      // isConfirmed stays true after a run, so without this reset the next entry would open on the
      // progress view.
      setConfirmed(false)
      dialog.open(entry)
    },
    close: dialog.close,
    confirm,
  }
}
