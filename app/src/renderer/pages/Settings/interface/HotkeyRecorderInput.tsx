import { Keyboard } from 'lucide-react'
import { useEffect, useEffectEvent, useId, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { twMerge } from 'tailwind-merge'
import { isMac } from '../../../../shared/operatingSystem'
import { fieldClasses } from '../../../components/ui/fields'
import { Keycap } from '../../../components/ui/Keycap'
import { SettingsRow } from '../../../components/ui/SettingsRow'
import { hotkeyText } from '../../../i18n/hotkeyText'
import { pressKey, type Recording, type RecordingProblem, toAccelerator } from './hotkeyRecording'

interface HotkeyRecorderInputProps {
  label: string
  /** Undefined while it is being read. */
  value: string | undefined
  onChange: (accelerator: string) => void
  /** Called instead if the recorded keys cannot be a hotkey. */
  onRefuse: (problem: RecordingProblem) => void
  helperText?: string
  /** Shown in place of the helper text. */
  error?: string
  /** The owner decides which of its fields records. */
  isRecording: boolean
  onStartRecording: () => void
  onStopRecording: () => void
}

export function HotkeyRecorderInput(props: HotkeyRecorderInputProps) {
  const { label, value, helperText, error, isRecording, onStartRecording, onStopRecording } = props
  const { t } = useTranslation('settings', { keyPrefix: 'interface.hotkeys' })
  const id = useId()
  const recording = useKeyRecording(props)

  const held = [...(recording?.modifiers ?? []), recording?.key ?? '']
  const keys = hotkeyText((isRecording ? held.join('+') : value) ?? '')
  const placeholder = isRecording ? t('pressKeys') : value === '' && t('notSet')

  return (
    <SettingsRow
      label={<span id={`${id}-label`}>{label}</span>}
      description={
        error ? (
          <span role="alert" className="text-danger-text">
            {error}
          </span>
        ) : (
          helperText
        )
      }
    >
      <button
        type="button"
        id={id}
        aria-labelledby={`${id}-label ${id}`}
        aria-pressed={isRecording}
        className={twMerge(
          fieldClasses,
          'flex h-9 w-auto min-w-60 items-center gap-1 pl-1.5 text-[0.8125rem] text-muted',
          isRecording && 'border-accent hover:border-accent',
          error && 'border-danger hover:border-danger focus:border-danger',
        )}
        onClick={isRecording ? onStopRecording : onStartRecording}
        onBlur={() => isRecording && onStopRecording()}
      >
        {keys ? <Keycap hotkey={keys} /> : <span className="pl-1.5">{placeholder}</span>}
        <Keyboard className={twMerge('ml-auto size-4 shrink-0', isRecording && 'text-accent-text')} />
      </button>
    </SettingsRow>
  )
}

/** Takes every key of the window while recording. Returns undefined until the first key press. */
function useKeyRecording(props: HotkeyRecorderInputProps): Recording | undefined {
  const { isRecording, onChange, onRefuse, onStopRecording } = props
  const [shown, show] = useState<Recording>()
  // A quick release can arrive before the press has been rendered.
  const recording = useRef<Recording>(undefined)

  const onKey = useEffectEvent((event: KeyboardEvent) => {
    event.preventDefault()
    event.stopImmediatePropagation()
    if (event.type === 'keydown') {
      // The key that activated the field can still be held.
      if (event.repeat) return
      recording.current = pressKey(recording.current, event, isMac)
      show(recording.current)
      return
    }
    // The key that activated the field is released before anything was recorded.
    if (!recording.current) return
    const accelerator = toAccelerator(recording.current)
    const { key, problem = 'unsupported' } = recording.current
    recording.current = undefined
    if (accelerator) onChange(accelerator)
    // Escape alone cancels.
    else if (key !== 'Escape') onRefuse(problem)
    onStopRecording()
  })

  useEffect(() => {
    if (!isRecording) return
    const listening = new AbortController()
    for (const type of ['keydown', 'keyup'] as const) {
      window.addEventListener(type, (event) => onKey(event), { capture: true, signal: listening.signal })
    }
    return () => {
      listening.abort()
      recording.current = undefined
      show(undefined)
    }
  }, [isRecording])
  return shown
}
