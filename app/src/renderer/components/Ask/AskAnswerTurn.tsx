/*
 * Draws one answered question with its buttons, and exports the question, error and progress
 * pieces that AskConversationBody also uses. The email flag picks the formatter both for the
 * answer on screen and for the copied text, so the two choices must stay in step. Inserting is
 * handed up through onInsert, while copying goes straight to the desktop API.
 */
import { Check, ChevronRight, CircleAlert, Copy, TextCursorInput } from 'lucide-react'
import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import type { AskTurn } from '../../../shared/historyEntry'
import { formatAnswerText, formatEmailText } from '../../../shared/text/answerFormatting'
import { useBriefly } from '../../hooks/useBriefly'
import { Button } from '../ui/Button'
import { Spinner } from '../ui/Spinner'
import { styled } from '../ui/styled'
import { AskAnswerText } from './AskAnswerText'

const COPIED_MS = 1200

interface AskAnswerTurnProps {
  turn: AskTurn
  /** The answer is laid out as an e-mail. */
  email?: boolean
  /** The answer can still be inserted into the window where the question was spoken. */
  hasTarget: boolean
  /**
   * False while the conversation is busy or an insertion is running. Only the insert button waits
   * for it; copying stays possible.
   */
  isIdle: boolean
  onInsert: () => void
  /** Further buttons. */
  children?: ReactNode
}

export function AskAnswerTurn({ turn, email, hasTarget, isIdle, onInsert, children }: AskAnswerTurnProps) {
  const { t } = useTranslation('settings')
  return (
    <article className="flex flex-col gap-1.5">
      {turn.selection && <AskSelection text={turn.selection} />}
      <AskQuestion dir="auto">{turn.question}</AskQuestion>
      <AskAnswerText text={turn.answer} email={email} />
      <div className="-mb-1 -ml-2 flex gap-0.5">
        <AskCopyButton text={(email ? formatEmailText : formatAnswerText)(turn.answer)} />
        {/* A disabled button ignores the pointer, so its wrapper carries the explanation. */}
        <span title={hasTarget ? undefined : t('askWindow.insertUnavailable')} className="flex">
          <AskTurnButton disabled={!hasTarget || !isIdle} onClick={onInsert}>
            <TextCursorInput />
            {t('askWindow.insert')}
          </AskTurnButton>
        </span>
        {children}
      </div>
    </article>
  )
}

export const AskQuestion = styled(
  'p',
  'cursor-text text-[0.8125rem] font-medium wrap-anywhere whitespace-pre-wrap text-muted select-text',
)

/**
 * The props are spread last, so a className passed in would replace the classes set here instead
 * of adding to them.
 */
const AskTurnButton = (props: Parameters<typeof Button>[0]) => (
  <Button
    variant="ghost"
    className="h-7 gap-1.5 rounded-md px-2 text-xs text-muted hover:text-text disabled:opacity-40 [&_svg]:size-3.5"
    {...props}
  />
)

/**
 * Gets the answer formatted but not split into pieces, so code fences that survive the formatting
 * are copied too.
 */
function AskCopyButton({ text }: { text: string }) {
  const { t } = useTranslation('settings')
  const [isCopied, setCopied] = useBriefly(COPIED_MS)
  function copy() {
    window.desktopAPI.askWindow.copy(text)
    // Set at once, without waiting for a result from the copy call.
    setCopied(true)
  }
  return (
    <AskTurnButton onClick={copy}>
      {isCopied ? <Check className="text-success-text" /> : <Copy />}
      {t(isCopied ? 'askWindow.copied' : 'askWindow.copy')}
    </AskTurnButton>
  )
}

/**
 * The browser's details element keeps the open state itself, so the text starts folded and needs
 * no React state.
 */
function AskSelection({ text }: { text: string }) {
  const { t } = useTranslation('settings')
  return (
    <details className="group text-xs text-muted">
      <summary className="-ml-1 flex w-fit items-center gap-0.5 rounded-md py-0.5 pr-1.5 hover:text-text">
        <ChevronRight className="size-3.5 transition-transform group-open:rotate-90" />
        {t('askWindow.selectedText')}
      </summary>
      <blockquote
        dir="auto"
        className="mt-1 cursor-text border-s-2 ps-2.5 wrap-anywhere whitespace-pre-wrap select-text"
      >
        {text}
      </blockquote>
    </details>
  )
}

/**
 * The alert role makes screen readers announce the error when it appears. The children share one
 * grid column, which stacks the text above a button.
 */
export const AskError = ({ children }: { children: ReactNode }) => (
  <div role="alert" className="flex gap-2 rounded-lg bg-danger/10 px-3 py-2 text-[0.8125rem] text-danger-text">
    <CircleAlert className="mt-0.5 size-4 shrink-0" />
    <div className="grid min-w-0 gap-2">{children}</div>
  </div>
)

/** For the buttons in an `AskError`. */
export const errorButtonClasses =
  'h-auto min-h-7 shrink justify-self-start px-2.5 py-1 text-xs whitespace-normal text-text'

/**
 * The status role is announced politely and does not interrupt as an alert does.
 */
export const AskProgress = ({ children }: { children: string }) => (
  <p role="status" className="flex items-center gap-2 text-[0.8125rem] text-muted">
    <Spinner className="size-3.5" />
    {children}
  </p>
)
