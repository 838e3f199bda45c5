/*
 * Joins stored settings, pending edits and the loader into one object for the settings tabs. An
 * edit goes to `change`, shows up in `values` through `unsaved` at once, and is stored later by
 * the autosave.
 */
import { useState, useSyncExternalStore } from 'react'
import { useOnLeave } from '../../hooks/useOnLeave'
import { useProviderMode } from '../../hooks/useProviderMode'
import { useSetting } from '../../hooks/useSetting'
import { useWindowEvent } from '../../hooks/useWindowEvent'
import { createAutosave } from './autosave'
import { type FormChanges, type FormValues, readFormValues, saveFormChanges } from './formValues'
import { saveOrReport } from './saveOrReport'
import { useSettingsLoader } from './useSettingsLoader'

export type SettingsForm = ReturnType<typeof useSettingsForm>

/** The form shows the stored settings as they are now, with the changes that wait for the autosave laid over them. */
export function useSettingsForm() {
  // The lazy initial state creates one autosave per mounted form; a new one on each render would
  // lose pending changes.
  const [autosave] = useState(() =>
    createAutosave<FormValues>((changes) => saveOrReport(() => saveFormChanges(changes))),
  )
  const unsaved = useSyncExternalStore(autosave.subscribe, autosave.getUnsaved)
  const values: FormValues = { ...useSetting(readFormValues), ...unsaved }

  // Pending edits belong to the previous account and must not be saved into the next one.
  useWindowEvent('storage-namespace-changed', autosave.discard)
  useOnLeave(autosave.flush)

  useSettingsLoader()

  return {
    values,
    providerMode: useProviderMode(),
    change: (changes: FormChanges) => autosave.change(changes),
  }
}
