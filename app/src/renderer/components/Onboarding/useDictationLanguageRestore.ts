import { useState } from 'react'
import {
  getLanguage,
  getLocalSpeechLanguage,
  saveLanguage,
  saveLocalSpeechLanguage,
} from '../../../services/settings/languageSettings'
import { sendSettingsUpdate } from '../../../services/settings/setting'
import { getStorageNamespace } from '../../../services/settings/storageNamespace'
import { useOnLeave } from '../../hooks/useOnLeave'
import { useWindowEvent } from '../../hooks/useWindowEvent'

/**
 * Notes the dictation language, which the translation exercise has the user change, and restores it however the flow
 * ends. Otherwise every later dictation would be translated. Returns a function that restores it earlier.
 */
export function useDictationLanguageRestore(): () => void {
  const [{ restore, restoreStored }] = useState(noteLanguages)
  // No broadcast: it would arrive after the switch and be saved for the next account.
  useWindowEvent('storage-namespace-leaving', restoreStored)
  useOnLeave(restore)
  return restore
}

function noteLanguages() {
  const namespace = getStorageNamespace()
  const noted = [
    { key: 'language', value: getLanguage(), get: getLanguage, save: saveLanguage },
    // In Local mode the floating button sets this one instead.
    {
      key: 'localSpeechLanguage',
      value: getLocalSpeechLanguage(),
      get: getLocalSpeechLanguage,
      save: saveLocalSpeechLanguage,
    },
  ] as const

  /** Returns the settings that had changed. */
  function restoreStored() {
    const changed = getStorageNamespace() === namespace ? noted.filter(({ get, value }) => get() !== value) : []
    for (const { save, value } of changed) save(value)
    return changed
  }
  function restore() {
    for (const { key, value } of restoreStored()) sendSettingsUpdate(key, value)
  }
  return { restore, restoreStored }
}
