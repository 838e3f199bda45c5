/*
 * Lists the answered turns, then the question in progress, then any error, and keeps the end of
 * the list in view. Everything shown is derived from the conversation and insertion props; the
 * only action passed up from a turn is its id for insertion.
 */
import { useLayoutEffect, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import type { InsertionState } from '../../../shared/ask'
import { canRetryLater, isFailureKind } from '../../../shared/failures'
import { RemedyButton } from '../RemedyButton'
import { AskAnswerTurn, AskError, AskProgress, AskQuestion, errorButtonClasses } from './AskAnswerTurn'
import { type Conversation, type ConversationErrorCode, hasActivity } from './useAskConversation'

interface AskConversationBodyProps {
  conversation: Conversation
  /**
   * A turn can be inserted only if its own target id equals the current one. A null targetId rules
   * out all turns, even one whose own target is null.
   */
  insertion: InsertionState
  onInsert: (answerId: string) => void
}

export function AskConversationBody({ conversation, insertion, onInsert }: AskConversationBodyProps) {
  const { t } = useTranslation('settings')
  const { turns, pendingQuestion, phase, error } = conversation
  // Work without a pending question means that speech is still being turned into text. Once the
  // question is known, the thinking line replaces this one.
  const isTranscribing = !pendingQuestion && phase === 'working'
  const body = useRef<HTMLDivElement>(null)
  // A layout effect scrolls before the browser paints, so new content does not appear first at the
  // old position. Changes to the insertion state do not scroll.
  useLayoutEffect(() => {
    body.current?.scrollTo({ top: body.current.scrollHeight })
  }, [turns, pendingQuestion, error, isTranscribing])

  return (
    <div ref={body} className="flex min-h-0 flex-1 animate-fade-in flex-col gap-4 overflow-y-auto px-4 py-3">
      {!hasActivity(conversation) && !error && (
        <p className="text-[0.8125rem] text-muted">{t('askWindow.newConversationHint')}</p>
      )}
      {turns.map((turn) => (
        <AskAnswerTurn
          key={turn.id}
          turn={turn}
          hasTarget={insertion.targetId !== null && turn.insertionTargetId === insertion.targetId}
          isIdle={phase === 'idle' && !insertion.inserting}
          onInsert={() => onInsert(turn.id)}
        />
      ))}
      {pendingQuestion && (
        <div className="flex flex-col gap-1.5">
          <AskQuestion dir="auto">{pendingQuestion}</AskQuestion>
          <AskProgress>{t('askWindow.thinking')}</AskProgress>
        </div>
      )}
      {isTranscribing && <AskProgress>{t('askWindow.transcribing')}</AskProgress>}
      {error && <ConversationError code={error} />}
    </div>
  )
}

function ConversationError({ code }: { code: ConversationErrorCode }) {
  const { t } = useTranslation(['settings', 'failures'])
  // Whole tables are fetched so that an unknown code gives undefined and falls through: first the
  // Ask window's own text, then the general reason, then the text for other errors.
  const ownTexts: Record<string, string> = t('settings:askWindow.errors', { returnObjects: true })
  const reasons: Record<string, string> = t('failures:reasons', { returnObjects: true })
  return (
    <AskError>
      <p>
        {ownTexts[code] ?? reasons[code] ?? ownTexts.other}
        {isFailureKind(code) && canRetryLater(code) && ` ${t('failures:questionKept')}`}
      </p>
      {isFailureKind(code) && <RemedyButton kind={code} className={errorButtonClasses} />}
    </AskError>
  )
}
