/*
 * Two forms for adding or editing a glossary entry, one for a plain term and one for a heard text
 * with its replacement. Both keep the typed text in their own state and pass it on untrimmed, so
 * `onSave` has to clean it. Initial values are read only on mount: the parent must change the
 * `key` to load another entry.
 */
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { normalizeTermKey } from '../../../shared/sync/syncPayloads'
import { excerpt } from '../../../utils/cutText'
import { FormDialog, type FormDialogProps } from '../../components/ui/FormDialog'
import { TextField } from '../../components/ui/TextField'

interface DialogProps<Saved> {
  open: boolean
  /** Absent when adding. */
  initialTerm?: string
  onClose: FormDialogProps['onClose']
  onSave: (saved: Saved) => void
}

/**
 * An empty `initialTerm` means adding, which selects the titles and descriptions.
 */
export function SmartTermDialog({ initialTerm = '', onSave, ...dialog }: DialogProps<string>) {
  const { t } = useTranslation('glossary', { keyPrefix: 'smartDialog' })
  const [term, setTerm] = useState(initialTerm)
  return (
    <FormDialog
      {...dialog}
      title={t(initialTerm ? 'editTitle' : 'addTitle')}
      description={t(initialTerm ? 'editDescription' : 'addDescription')}
      cancelText={t('cancel')}
      submitText={t('save')}
      canSubmit={Boolean(term.trim())}
      onSubmit={() => onSave(term)}
    >
      <TextField label={t('termLabel')} placeholder={t('termPlaceholder')} value={term} onChange={setTerm} />
    </FormDialog>
  )
}

/**
 * When editing, `initialTerm` must be the stored key, because the check for a clash compares it
 * with a normalised one.
 */
export function ManualReplacementDialog({
  initialTerm = '',
  initialReplacement = '',
  replacements,
  onSave,
  ...dialog
}: DialogProps<{ term: string; replacement: string }> & {
  initialReplacement?: string
  replacements: Record<string, string>
}) {
  const { t } = useTranslation('glossary', { keyPrefix: 'manualDialog' })
  const [term, setTerm] = useState(initialTerm)
  const [replacement, setReplacement] = useState(initialReplacement)
  // The key the entry would be saved under. When `two` is edited and "One" typed, this is `one`,
  // and the notice appears if `one` exists. `Object.hasOwn` keeps a term such as "constructor"
  // from matching an inherited property.
  const heard = normalizeTermKey(term)
  // While the form fades out, its own entry is among the replacements.
  const isReplacing = dialog.open && heard !== initialTerm && Object.hasOwn(replacements, heard)
  return (
    <FormDialog
      {...dialog}
      title={t(initialTerm ? 'editTitle' : 'addTitle')}
      description={t('description')}
      cancelText={t('cancel')}
      submitText={t('save')}
      canSubmit={Boolean(term.trim() && replacement.trim())}
      onSubmit={() => onSave({ term, replacement })}
    >
      <TextField
        label={t('termLabel')}
        placeholder={t('termPlaceholder')}
        value={term}
        onChange={setTerm}
        notice={isReplacing ? t('replaces', { term: excerpt(heard) }) : ''}
      />
      <TextField
        rows={3}
        label={t('replacementLabel')}
        placeholder={t('replacementPlaceholder')}
        value={replacement}
        onChange={setReplacement}
      />
    </FormDialog>
  )
}
