/*
 * Provides the controls at the foot of an Ask view. The text belongs to the parent: typing and
 * Escape only report a new value through onChange, and nothing here empties the field after
 * onSend, so that is up to the parent. The microphone button keeps no state either and draws what
 * its flags say.
 */
import { ArrowUp, Mic, Square } from 'lucide-react'
import type { ComponentProps, KeyboardEvent } from 'react'
import { useTranslation } from 'react-i18next'
import { twMerge } from 'tailwind-merge'
import { Spinner } from '../ui/Spinner'
import { Textarea } from '../ui/Textarea'
import { AskIconButton } from './AskTooltip'

/**
 * Other textarea props are passed through. They can replace the default rows, dir and aria-label,
 * but not the classes or the key handler, which are set after them.
 */
interface AskComposerProps extends Omit<ComponentProps<'textarea'>, 'onChange'> {
  value: string
  onChange: (value: string) => void
  canSend: boolean
  onSend: (question: string) => void
}

/** The footer: a field that grows with its text, the send button, and the view's microphone button as its child. */
export function AskComposer({ value, onChange, canSend, onSend, children, ...field }: AskComposerProps) {
  const { t } = useTranslation('settings')
  const question = value.trim()
  // Spaces alone count as empty, and " why? " is sent as "why?". Enter and the send button share
  // this test.
  const isReady = canSend && question !== ''

  function onKeyDown(event: KeyboardEvent) {
    // During composition, Enter and Escape belong to the input method, so they must not send or
    // clear the text.
    if (event.nativeEvent.isComposing) return
    if (event.key === 'Enter' && !event.shiftKey) {
      // Done even when nothing can be sent, so that plain Enter does not add a line break;
      // Shift+Enter still does.
      event.preventDefault()
      if (isReady) onSend(question)
    } else if (event.key === 'Escape' && value) {
      // Only the next Escape closes the window.
      event.stopPropagation()
      onChange('')
    }
  }

  return (
    <footer className="flex shrink-0 items-end gap-1.5 border-t p-2.5 pr-3">
      <Textarea
        rows={1}
        dir="auto"
        aria-label={t('askWindow.followUpAria')}
        {...field}
        aria-keyshortcuts="Enter"
        className="field-sizing-content max-h-[154px] min-h-8 min-w-0 flex-1 py-[5px] placeholder:truncate"
        value={value}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={onKeyDown}
      />
      <AskIconButton
        label={t('askTooltips.sendFollowUp')}
        hint={`${t('askTooltips.send')} · Enter`}
        variant="default"
        className="size-8 rounded-lg disabled:opacity-40"
        disabled={!isReady}
        onClick={() => onSend(question)}
      >
        <ArrowUp />
      </AskIconButton>
      {children}
    </footer>
  )
}

interface AskMicrophoneButtonProps {
  isListening: boolean
  isBusy: boolean
  disabled?: boolean
  onClick: () => void
  /** Handles a click while busy. Without it the button is disabled then. */
  onStop?: () => void
}

export function AskMicrophoneButton({ isListening, isBusy, disabled, onClick, onStop }: AskMicrophoneButtonProps) {
  const { t } = useTranslation('settings')
  // While busy, the button shows a square and calls onStop if there is one; otherwise it shows a
  // spinner and is disabled. When not busy, a click goes to onClick, which both starts and
  // finishes listening.
  const canStop = isBusy && onStop !== undefined
  return (
    <AskIconButton
      label={t(isListening ? 'askTooltips.finishRecording' : canStop ? 'localActions.stop' : 'askTooltips.askByVoice')}
      variant="secondary"
      className={twMerge(
        'size-8 gap-1.5 rounded-lg text-[0.8125rem] disabled:opacity-60',
        (isListening || isBusy) && 'w-auto px-2.5',
        isListening && 'bg-danger/12 text-danger-text hover:bg-danger/20',
      )}
      disabled={disabled || (isBusy && !canStop)}
      onClick={canStop ? onStop : onClick}
    >
      {isListening || canStop ? (
        <Square className="scale-75 fill-current motion-safe:animate-pulse" />
      ) : isBusy ? (
        <Spinner />
      ) : (
        <Mic />
      )}
      {isListening ? t('askWindow.listening') : isBusy && t('askWindow.working')}
    </AskIconButton>
  )
}
