/*
 * Draws a row of options of which one can be chosen, as a Radix radio group whose selected value
 * is held by the caller.
 */
import { RadioGroup } from 'radix-ui'

interface SegmentedRadioGroupProps<Value extends string> {
  /**
   * Undefined means nothing is chosen. It is passed on as null, because Radix takes undefined as a
   * group that keeps its own value.
   */
  value: Value | undefined
  options: { value: Value; label: string }[]
  onChange: (value: Value) => void
  ariaLabel: string
}

export const SegmentedRadioGroup = <Value extends string>({
  value,
  options,
  onChange,
  ariaLabel,
}: SegmentedRadioGroupProps<Value>) => (
  <RadioGroup.Root
    aria-label={ariaLabel}
    value={value ?? null}
    onValueChange={(chosen) => onChange(chosen as Value)}
    className="inline-flex h-8 gap-0.5 rounded-lg border bg-surface p-0.5"
  >
    {options.map((option) => (
      <RadioGroup.Item
        key={option.value}
        value={option.value}
        className="app-button rounded-md px-3 text-[0.8125rem] font-medium whitespace-nowrap text-muted hover:text-text data-[state=checked]:bg-accent/12 data-[state=checked]:text-accent-text"
      >
        {option.label}
      </RadioGroup.Item>
    ))}
  </RadioGroup.Root>
)
