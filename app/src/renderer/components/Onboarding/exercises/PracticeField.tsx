/*
 * Provides the text field, focus handling and message composer that the practice chats share.
 * Composer keeps the draft in its own state, reports raw changes through onText and hands over the
 * trimmed message through onSend. Both the Enter key and the button go through the same send
 * function.
 */
import { SendHorizontal } from 'lucide-react'
import { type ComponentProps, type KeyboardEvent, useEffect, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { twMerge } from 'tailwind-merge'
import { useWindowEvent } from '../../../hooks/useWindowEvent'
import { Button } from '../../ui/Button'
import { styled } from '../../ui/styled'

export const PracticeField = styled('textarea', 'block w-full resize-none select-text placeholder:text-muted')

/** Focuses the field once it is writable and whenever a dictation starts, so that the text lands in it. */
export function usePracticeFocus(isWritable = true) {
  const field = useRef<HTMLTextAreaElement>(null)
  // Runs on mount and again when isWritable changes, so a field that starts read-only gets the
  // focus as soon as it is unlocked.
  useEffect(() => {
    if (isWritable) field.current?.focus()
  }, [isWritable])
  useDictationStart(() => field.current?.focus())
  return field
}

/** Ignores a dictation into a dialog that covers the exercise. */
export function useDictationStart(onStart: () => void): void {
  useWindowEvent('vudedir:toggle-recording', ({ isRecording, mode }) => {
    const isInDialog = document.activeElement?.closest('[role=dialog]')
    if (isRecording && mode === 'transcription' && !isInDialog) onStart()
  })
}

interface ComposerProps extends Omit<ComponentProps<'textarea'>, 'value' | 'onChange'> {
  /** Gets the trimmed text, which is never empty. */
  onSend: (text: string) => void
  /**
   * Gets the raw text on each change, so it may be empty or only spaces.
   */
  onText?: (text: string) => void
}

/** A chat's input row. Enter sends, Shift+Enter breaks the line. */
export function Composer({ onSend, onText, onKeyDown, className, ...props }: ComposerProps) {
  const { t } = useTranslation('onboardingLite')
  const [text, setText] = useState('')
  const field = usePracticeFocus(!props.readOnly)
  const message = text.trim()

  function send() {
    // The button is disabled for a blank draft, but Enter also gets here, so the check is needed.
    if (!message) return
    setText('')
    field.current?.focus()
    onSend(message)
  }
  function sendOnEnter(event: KeyboardEvent<HTMLTextAreaElement>) {
    // The caller's handler runs first and sees each key, including the Enter that sends.
    onKeyDown?.(event)
    // While an input method is composing, Enter confirms the composed text and must not send it.
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return
    // Without this, Enter would also put a line break into the field.
    event.preventDefault()
    send()
  }
  return (
    <div className="m-4 mt-0 flex shrink-0 items-end gap-2 rounded-[22px] border p-1.5 pl-4 transition-colors has-[textarea:focus]:border-accent">
      <PracticeField
        ref={field}
        aria-label={props.placeholder}
        rows={1}
        {...props}
        className={twMerge('field-sizing-content max-h-36 min-w-0 py-1.5', className)}
        value={text}
        onChange={({ target }) => {
          setText(target.value)
          onText?.(target.value)
        }}
        onKeyDown={sendOnEnter}
      />
      <Button
        size="icon"
        aria-label={t('lite.demos.founderChat.sendAria')}
        className="size-8 rounded-full"
        disabled={!message}
        onClick={send}
      >
        <SendHorizontal />
      </Button>
    </div>
  )
}
