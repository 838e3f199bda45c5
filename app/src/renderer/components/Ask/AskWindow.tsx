/*
 * Puts the Ask window together: a frame around either the list of recent conversations or the
 * conversation with its composer. Events from the conversation hook arrive in onEvent, which
 * decides whether to close the list, clear the draft, expand the window or move the focus. User
 * actions go out through the desktop API or the hook's own functions. This component itself holds
 * only the draft and the short "context added" flash.
 */
import { useEffect, useMemo, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useBriefly } from '../../hooks/useBriefly'
import { AskComposer, AskMicrophoneButton } from './AskComposer'
import { AskContextChip } from './AskContextChip'
import { AskConversationBody } from './AskConversationBody'
import { AskFrame } from './AskFrame'
import { AskRecentsList } from './AskRecentsList'
import { type ConversationEvent, hasActivity, useAskConversation } from './useAskConversation'
import { useAskRecents } from './useAskRecents'
import { usePaintReport } from './useAskReports'
import { useAskWindowLayout } from './useAskWindowLayout'

const FLASH_MS = 1800

/** The view of Cloud and own-key mode. It shows what it is sent; the main window performs the requests. */
export function AskWindow() {
  const { t } = useTranslation('settings')
  const { askWindow } = window.desktopAPI
  const root = useRef<HTMLElement>(null)
  const field = useRef<HTMLTextAreaElement>(null)
  const [input, setInput] = useState('')
  const [flash, setFlash] = useBriefly(FLASH_MS)
  const layout = useAskWindowLayout()
  const recents = useAskRecents()
  const { conversation, snapshot, insertion, startNew, resume, insertAnswer } = useAskConversation(onEvent)
  const { phase, turns, error, isNew } = conversation

  // The order of the returns matters. Added context and errors leave the recent list open; a
  // question only closes it; a reset also ends the flash and empties the draft. The remaining
  // events go on to expand the window and may move the focus.
  function onEvent(event: ConversationEvent) {
    if (event === 'context-added') return setFlash(true)
    if (event === 'error') return askWindow.setMinimized(false)
    recents.close()
    if (event === 'question') return
    setFlash(false)
    if (event === 'reset') return setInput('')
    askWindow.setMinimized(false)
    // Somebody who is typing the next question keeps the caret.
    if (document.activeElement !== field.current) root.current?.focus({ preventScroll: true })
  }

  const isWorthShowing = !recents.isLoading && (hasActivity(conversation) || Boolean(error) || isNew || recents.isOpen)
  // Undefined holds back the paint report while there is nothing worth showing or the list is
  // loading. Otherwise a new array is made only when the conversation or the pane changes, not on
  // each keystroke in the draft.
  const painted = useMemo(
    () => (isWorthShowing ? [conversation, recents.pane] : undefined),
    [isWorthShowing, conversation, recents.pane],
  )
  usePaintReport(root, painted)

  // Being one boolean, it reruns the effect only when it flips, so the caret is placed on entering
  // the empty conversation and not again on later renders.
  const awaitsQuestion = isNew && !recents.isOpen && !layout.minimized
  useEffect(() => {
    if (awaitsQuestion) field.current?.focus({ preventScroll: true })
  }, [awaitsQuestion])

  function send(question: string) {
    askWindow.submitText(question)
    setInput('')
  }

  return (
    <AskFrame
      ref={root}
      layout={layout}
      recents={recents}
      onLeaveRecents={() => {
        // Leaving the list goes back to the conversation that was open, whereas "New conversation"
        // below closes the list and calls startNew.
        recents.close()
        resume()
      }}
      chips={!recents.pane && <AskContextChip session={snapshot} flash={flash} />}
    >
      {recents.pane ? (
        <AskRecentsList
          {...recents.pane}
          currentSessionId={snapshot?.id}
          onNewConversation={() => {
            recents.close()
            // Ends a flash still running from the previous conversation, which would otherwise
            // show in the new one.
            setFlash(false)
            startNew()
          }}
        />
      ) : (
        <>
          <AskConversationBody conversation={conversation} insertion={insertion} onInsert={insertAnswer} />
          <AskComposer
            ref={field}
            placeholder={t(
              isNew && !turns.length ? 'askWindow.newQuestionPlaceholder' : 'askWindow.followUpPlaceholder',
            )}
            value={input}
            onChange={setInput}
            canSend={phase === 'idle' && !insertion.inserting}
            onSend={send}
          >
            <AskMicrophoneButton
              isListening={phase === 'listening'}
              isBusy={phase === 'working' || phase === 'thinking' || insertion.inserting}
              onClick={() => askWindow.toggleFollowUp()}
            />
          </AskComposer>
        </>
      )}
    </AskFrame>
  )
}
