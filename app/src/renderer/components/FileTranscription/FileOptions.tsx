/** The choices that apply to the files that have not started yet. */
import { useId } from 'react'
import { useTranslation } from 'react-i18next'
import { WHISPER_LANGUAGES } from '../../../shared/languages'
import { HelpPopover } from '../ui/HelpPopover'
import { Label } from '../ui/Label'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '../ui/Select'
import { Switch } from '../ui/Switch'

/**
 * Both controls are controlled: they keep no state of their own, so the parent must store what
 * onChange reports and pass it back as value.
 */
interface OptionProps<Value> {
  value: Value
  onChange: (value: Value) => void
}

export function VerbatimSwitch({ value, onChange }: OptionProps<boolean>) {
  const { t } = useTranslation('fileTranscription', { keyPrefix: 'file' })
  // The generated id ties the label to the switch, so a click on the text toggles it, and it stays
  // unique if the component is rendered more than once.
  const id = useId()
  return (
    <div className="flex items-center gap-2">
      <Switch id={id} checked={value} onCheckedChange={onChange} />
      <Label htmlFor={id}>{t('verbatim')}</Label>
      <HelpPopover label={t('verbatimHelp')} docs="core/file-transcription#clean-text-or-verbatim">
        {t('verbatimHint')}
      </HelpPopover>
    </div>
  )
}

/**
 * The value is either a language code or the word original, which stands for no change of
 * language. The code auto is filtered out because it names no language to write in, so onChange
 * cannot report it from this list.
 */
export function OutputLanguageSelect({ value, onChange }: OptionProps<string>) {
  const { t } = useTranslation('fileTranscription', { keyPrefix: 'file' })
  const id = useId()
  return (
    <div className="flex items-center gap-2">
      <Label htmlFor={id} className="whitespace-nowrap">
        {t('outputLanguage')}
      </Label>
      <Select value={value} onValueChange={onChange}>
        <SelectTrigger id={id} className="w-44">
          <SelectValue />
        </SelectTrigger>
        <SelectContent>
          <SelectItem value="original">{t('sameAsSource')}</SelectItem>
          {WHISPER_LANGUAGES.filter(({ code }) => code !== 'auto').map(({ code, name }) => (
            <SelectItem key={code} value={code}>
              {name}
            </SelectItem>
          ))}
        </SelectContent>
      </Select>
    </div>
  )
}
