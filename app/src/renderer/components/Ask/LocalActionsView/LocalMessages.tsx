/*
 * Draws one local conversation as a scrolling column: finished turns first, then the selected
 * text, the request still pending with its draft, and last an error with its ways out. Everything
 * shown comes from the `state` and `error` props; no copy of the conversation is kept here, and
 * the buttons only call `onRepeat`, `onEdit` or the desktop API. Comparing `selectionVersion` ties
 * a turn to the current selection and so decides what may be repeated or inserted. A scroll hook
 * fed with the pending request's id supplies the ref and the scroll handler of the section.
 */
import { Pencil, RotateCw } from 'lucide-react'
import { type UIEvent, useLayoutEffect, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { isBusyPhase, isModelError, type LocalActionsState } from '../../../../shared/localActions'
import { MODELS_TAB } from '../../LocalModels/modelsTab'
import { Button } from '../../ui/Button'
import { AskAnswerText } from '../AskAnswerText'
import { AskAnswerTurn, AskError, AskProgress, AskQuestion, errorButtonClasses } from '../AskAnswerTurn'
import { AskIconButton } from '../AskTooltip'
import { getLocalTurnTitle } from './localTurnTitle'

/**
 * How far from the bottom the user may be and still count as reading the end. With a scrollHeight
 * of 1000 and a clientHeight of 400, a scrollTop of 580 leaves 20 and keeps following, while 560
 * leaves 40 and stops it.
 */
const NEAR_END_PX = 32
const turnButton = 'disabled:opacity-40 [&_svg]:size-3.5'

interface LocalMessagesProps {
  state: LocalActionsState
  error: string | null
  /**
   * Goes on the paragraph of the error, so that another element can refer to it.
   */
  errorId: string
  /**
   * Gets the id of a finished turn from that turn's repeat button, and nothing from the retry
   * button of a failed request.
   */
  onRepeat: (turnId?: string) => void
  /**
   * Gets the title as displayed, so a preset without a command of its own is handed over by its
   * translated name.
   */
  onEdit: (instruction: string) => void
}

export function LocalMessages({ state, error, errorId, onRepeat, onEdit }: LocalMessagesProps) {
  const { t } = useTranslation('settings')
  const { id: sessionId, phase, turns, selection, selectionVersion, pendingRequest, draftResult } = state
  const isBusy = isBusyPhase(phase)
  // A new id makes the list follow its end again, even if the user had scrolled up.
  const list = useFollowEnd(pendingRequest?.id)
  // `returnObjects` yields the whole group of messages, so that a code without a text of its own
  // can fall back to `generic` below.
  const errorTexts: Record<string, string> = t('localActions.errors', { returnObjects: true })

  return (
    <section
      {...list}
      aria-label={t('localActions.conversation')}
      className="flex min-h-0 flex-1 animate-fade-in flex-col gap-4 overflow-y-auto px-4 py-3"
    >
      {turns.map((turn) => {
        // Once the selection has moved on, a turn is no longer idle for insertion, and it keeps
        // its repeat button only if it was a chat turn.
        const isOnSelection = turn.selectionVersion === selectionVersion
        const title = getLocalTurnTitle(turn)
        return (
          <AskAnswerTurn
            key={turn.id}
            turn={{ ...turn, question: title }}
            email={turn.route?.action === 'email'}
            hasTarget={state.canInsert}
            isIdle={isOnSelection && phase === 'result'}
            onInsert={() => void window.desktopAPI.localActions.insert(sessionId, turn.id)}
          >
            {(turn.route?.action === 'chat' || isOnSelection) && (
              <AskIconButton
                label={t('localActions.repeat')}
                className={turnButton}
                disabled={isBusy}
                onClick={() => onRepeat(turn.id)}
              >
                <RotateCw />
              </AskIconButton>
            )}
            <AskIconButton
              label={t('localActions.editCommand')}
              className={turnButton}
              disabled={isBusy}
              onClick={() => onEdit(title)}
            >
              <Pencil />
            </AskIconButton>
          </AskAnswerTurn>
        )
      })}
      {selection && turns.at(-1)?.selectionVersion !== selectionVersion && (
        <div className="border-s-2 border-accent/60 ps-2.5 text-xs">
          <h2 className="font-medium text-muted">{t('localActions.selectedText')}</h2>
          <p dir="auto" className="mt-0.5 line-clamp-2 wrap-anywhere">
            {selection}
          </p>
        </div>
      )}
      {!turns.length && !selection && !pendingRequest && !error && (
        <p className="text-[0.8125rem] text-muted">{t('askWindow.newConversationHint')}</p>
      )}
      {state.selectionTooLong && (
        <p role="status" className="text-[0.8125rem] text-warning-text">
          {t('localActions.selectionSkipped')}
        </p>
      )}
      {pendingRequest && (
        <div aria-busy={phase === 'thinking'} className="flex flex-col gap-1.5">
          <AskQuestion dir="auto">{getLocalTurnTitle(pendingRequest)}</AskQuestion>
          {draftResult ? (
            <AskAnswerText text={draftResult} email={pendingRequest.route.action === 'email'} />
          ) : (
            phase === 'thinking' && <AskProgress>{t('askWindow.thinking')}</AskProgress>
          )}
        </div>
      )}
      {phase === 'transcribing' && <AskProgress>{t('askWindow.transcribing')}</AskProgress>}
      {error && (
        <AskError>
          <p id={errorId}>{errorTexts[error] ?? errorTexts.generic}</p>
          <div className="flex flex-wrap gap-1.5 empty:hidden">
            {isModelError(error) ? (
              <Button
                variant="outline"
                className={errorButtonClasses}
                onClick={() => window.desktopAPI.openSettingsPanel(MODELS_TAB)}
              >
                {t('localActions.downloadModel')}
              </Button>
            ) : (
              pendingRequest && (
                <>
                  <Button variant="outline" className={errorButtonClasses} disabled={isBusy} onClick={() => onRepeat()}>
                    {t('localActions.retry')}
                  </Button>
                  <Button
                    variant="outline"
                    className={errorButtonClasses}
                    disabled={isBusy}
                    onClick={() => onEdit(getLocalTurnTitle(pendingRequest))}
                  >
                    {t('localActions.editCommand')}
                  </Button>
                </>
              )
            )}
          </div>
        </AskError>
      )}
    </section>
  )
}

/** Keeps the list at its end while an answer grows, unless the user has scrolled away since the last request. */
function useFollowEnd(requestId: string | undefined) {
  const ref = useRef<HTMLElement>(null)
  // A ref and not state, because scrolling must not cause renders. It starts as true, so the first
  // render lands at the end.
  const isFollowing = useRef(true)
  useLayoutEffect(() => {
    // Effects run in the order they are declared, so this must stay above the scrolling effect: a
    // new request then scrolls in the same commit. When the request ends the id is undefined and
    // the flag is left alone, which spares a user who scrolled up.
    if (requestId) isFollowing.current = true
  }, [requestId])
  // Has no dependency list on purpose, since a draft grows while the request id stays the same. As
  // a layout effect it scrolls before the browser paints.
  useLayoutEffect(() => {
    if (isFollowing.current) ref.current?.scrollTo({ top: ref.current.scrollHeight })
  })
  function onScroll({ currentTarget: { scrollHeight, scrollTop, clientHeight } }: UIEvent<HTMLElement>) {
    isFollowing.current = scrollHeight - scrollTop - clientHeight < NEAR_END_PX
  }
  return { ref, onScroll }
}
