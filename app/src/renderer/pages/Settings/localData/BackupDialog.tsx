/*
 * Lets the user choose which data goes into a backup. The dialog holds no state: the checkboxes
 * show the options it is given, and each change goes to onChange as a complete new object. Since
 * onConfirm passes nothing, the owner must keep the latest options and use them. The two toggles
 * uphold one rule between them, that chosen audio needs chosen history.
 */
import { useTranslation } from 'react-i18next'
import { type BackupOptions, DATA_CATEGORIES, type DataCategory } from '../../../../shared/appData'
import { Button } from '../../../components/ui/Button'
import { Checkbox } from '../../../components/ui/Checkbox'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '../../../components/ui/Dialog'
import { styled } from '../../../components/ui/styled'

interface BackupDialogProps {
  open: boolean
  /**
   * Should already satisfy the rule on audio and history, because toggling some other category
   * does not restore it.
   */
  options: BackupOptions
  onChange: (options: BackupOptions) => void
  /**
   * Also called when the dialog itself asks to change its open state. The owner then has to set
   * open to false.
   */
  onClose: () => void
  onConfirm: () => void
}

export function BackupDialog({ open, options, onChange, onClose, onConfirm }: BackupDialogProps) {
  const { t } = useTranslation('settings', { keyPrefix: 'dataDialogs.backup' })
  const { categories, includeAudio } = options
  // The id serves both as part of the translation keys and as the id that ties a label to its
  // checkbox.
  const choice = (id: DataCategory | 'audio') => ({
    id,
    label: t(`choices.${id}.label`),
    description: t(`choices.${id}.description`),
  })

  function toggleCategory(category: DataCategory, isChosen: boolean) {
    // Removing the category first avoids a duplicate if one that is already listed is chosen
    // again. A chosen category goes to the end.
    const others = categories.filter((other) => other !== category)
    // Giving up 'history' gives up the audio with it: ['history'] with audio becomes an empty list
    // without audio. Giving up another category leaves the audio as it was.
    onChange({
      categories: isChosen ? [...others, category] : others,
      includeAudio: includeAudio && (isChosen || category !== 'history'),
    })
  }
  /** An import can only bring back the recordings of entries that it also finds. */
  function toggleAudio(isChosen: boolean) {
    // Choosing audio with an empty list yields ['history'] with audio. Unchecking audio leaves the
    // categories alone, so history stays chosen.
    const isMissing = isChosen && !categories.includes('history')
    onChange({ categories: isMissing ? [...categories, 'history'] : categories, includeAudio: isChosen })
  }

  return (
    <Dialog open={open} onOpenChange={onClose}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{t('title')}</DialogTitle>
          <DialogDescription>{t('description')}</DialogDescription>
        </DialogHeader>
        <div className="grid gap-3">
          <Choices>
            {Object.values(DATA_CATEGORIES).map((category) => (
              <Choice
                key={category}
                {...choice(category)}
                checked={categories.includes(category)}
                onChange={(isChosen) => toggleCategory(category, isChosen)}
              />
            ))}
          </Choices>
          <Choices>
            <Choice {...choice('audio')} checked={includeAudio} onChange={toggleAudio} />
          </Choices>
        </div>
        <DialogFooter>
          <Button variant="outline" onClick={onClose}>
            {t('cancel')}
          </Button>
          <Button disabled={!categories.length} onClick={onConfirm}>
            {t('confirm')}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}

/**
 * Frames a group of choices. Audio gets a group of its own, as it is a separate flag and not one
 * of the categories; audio alone would not enable the confirm button.
 */
const Choices = styled('div', 'divide-y overflow-hidden rounded-xl border')

interface ChoiceProps {
  id: string
  label: string
  description: string
  checked: boolean
  onChange: (checked: boolean) => void
}

/**
 * The label encloses the whole row, so a click on the description toggles the checkbox too.
 * Comparing with true hands the toggles a plain boolean, whatever else the checkbox may report.
 */
const Choice = ({ id, label, description, checked, onChange }: ChoiceProps) => (
  <label htmlFor={id} className="flex items-center gap-3 px-4 py-2 transition-colors hover:bg-marked">
    <Checkbox id={id} checked={checked} onCheckedChange={(next) => onChange(next === true)} />
    <span className="grid">
      <span className="font-medium">{label}</span>
      <span className="text-[0.8125rem] text-muted">{description}</span>
    </span>
  </label>
)
