/*
 * Renders a labelled select for a list of models, each with an optional description. It is
 * controlled: the caller holds the value and gets the chosen id through `onChange`.
 */
import { useTranslation } from 'react-i18next'
import { Label } from '../../../components/ui/Label'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '../../../components/ui/Select'

interface ModelSelectProps<Id extends string> {
  id: string
  label: string
  value: Id
  options: { id: Id; label: string; description?: string }[]
  onChange: (id: Id) => void
  disabled?: boolean
}

/**
 * The generic `Id` ties value, options and callback to the same set of ids. The cast on `next`
 * holds because the items take their values from `options`.
 */
export function ModelSelect<Id extends string>({
  id,
  label,
  value,
  options,
  onChange,
  disabled,
}: ModelSelectProps<Id>) {
  const { t } = useTranslation('settings')
  // A value that is not among the options leaves this undefined, and the select falls back to its
  // placeholder. Passing just the label to the trigger keeps the description out of it.
  const chosen = options.find((option) => option.id === value)
  return (
    <div className="grid gap-2.5">
      <Label htmlFor={id}>{label}</Label>
      <Select value={chosen?.id ?? ''} disabled={disabled} onValueChange={(next) => onChange(next as Id)}>
        <SelectTrigger id={id}>
          <SelectValue placeholder={t('advanced.models.placeholder')}>{chosen?.label}</SelectValue>
        </SelectTrigger>
        <SelectContent>
          {options.map((option) => (
            <SelectItem key={option.id} value={option.id} className="h-auto py-1.5">
              {option.label}
              {option.description && <span className="block text-xs text-muted">{option.description}</span>}
            </SelectItem>
          ))}
        </SelectContent>
      </Select>
    </div>
  )
}
