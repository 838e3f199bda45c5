/*
 * Draws one local conversation inside the shared Ask frame, or the recent list in its place. The
 * state comes from the parent and is only read here; requests, the draft and failures that the
 * state does not know of come from the request hook. What the user does goes out through that hook
 * or the desktop API, and the result returns as a new state. A ref owned by the parent carries the
 * wish for the caret from one chat to the next.
 */
import { type RefObject, useEffect, useId, useMemo, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import type { AskWindowLayout } from '../../../../shared/ask'
import { isBusyPhase, isModelError, type LocalActionsState } from '../../../../shared/localActions'
import { MAX_COMMAND_CHARS } from '../../../../shared/localTextActions'
import { Badge } from '../../ui/Badge'
import { Switch } from '../../ui/Switch'
import { AskComposer, AskMicrophoneButton } from '../AskComposer'
import { AskFrame } from '../AskFrame'
import { AskRecentsList } from '../AskRecentsList'
import { AskTooltip } from '../AskTooltip'
import type { AskRecents } from '../useAskRecents'
import { usePaintReport } from '../useAskReports'
import { LocalMessages } from './LocalMessages'
import { useLocalRequests } from './useLocalRequests'

interface LocalChatProps {
  state: LocalActionsState
  layout: AskWindowLayout
  recents: AskRecents
  /** Set by "New conversation" for the chat that takes this one's place. */
  wantsCaret: RefObject<boolean>
}

export function LocalChat({ state, layout, recents, wantsCaret }: LocalChatProps) {
  const { t } = useTranslation('settings')
  const { askWindow, localActions } = window.desktopAPI
  const root = useRef<HTMLElement>(null)
  const field = useRef<HTMLTextAreaElement>(null)
  const errorId = useId()
  const requests = useLocalRequests(state)
  const { phase, turns } = state
  // An error in the state wins. The general one appears only when a request failed and the state
  // names no reason, such as after a rejected call.
  const error = state.error ?? (requests.hasFailed ? 'generic' : null)
  const isBusy = isBusyPhase(phase)
  const isListening = phase === 'listening'
  const hasModel = !isModelError(error)
  const showsChat = !layout.minimized && !recents.pane

  // Undefined holds back the paint report while the recent list is loading. Typing alone makes no
  // new array, as the draft is not among the dependencies.
  const painted = useMemo(
    () => (recents.isLoading ? undefined : [state, showsChat]),
    [recents.isLoading, state, showsChat],
  )
  usePaintReport(root, painted)

  useEffect(() => {
    // While the window is minimised or the list is open the wish is kept, and it is met once the
    // chat shows.
    if (!showsChat || !wantsCaret.current) return
    // Cleared at once so that it places the caret a single time; otherwise each later return from
    // the list would take the focus again.
    wantsCaret.current = false
    field.current?.focus({ preventScroll: true })
  }, [showsChat, wantsCaret])

  // Stops a running recording before the instruction goes into the field, then moves the caret
  // there. An existing draft is replaced.
  function edit(instruction: string) {
    if (isListening) localActions.cancel()
    requests.setInput(instruction)
    field.current?.focus()
  }

  return (
    <AskFrame
      ref={root}
      label={t('localActions.title')}
      layout={layout}
      recents={recents}
      onLeaveRecents={recents.close}
      onEscape={requests.input ? () => requests.setInput('') : undefined}
      chips={
        <>
          <Badge variant="success">{t('localActions.localMode')}</Badge>
          {showsChat && <ContextSwitch {...state} />}
        </>
      }
    >
      {recents.pane ? (
        <AskRecentsList
          {...recents.pane}
          currentSessionId={turns.at(-1)?.id}
          onNewConversation={() => {
            // Set before the request so that it is in place when the next chat appears. Writing to
            // a ref causes no render, and this chat's effect cannot use it up while the list is
            // open.
            wantsCaret.current = true
            askWindow.newConversation()
          }}
        />
      ) : (
        <>
          <LocalMessages state={state} error={error} errorId={errorId} onRepeat={requests.repeat} onEdit={edit} />
          <AskComposer
            ref={field}
            maxLength={MAX_COMMAND_CHARS}
            placeholder={t(turns.length ? 'askWindow.followUpPlaceholder' : 'askWindow.newQuestionPlaceholder')}
            aria-label={t(turns.length ? 'askWindow.followUpAria' : 'askWindow.newQuestionPlaceholder')}
            aria-describedby={error ? errorId : undefined}
            value={requests.input}
            onChange={requests.setInput}
            canSend={hasModel && !isBusy && !isListening}
            onSend={requests.send}
          >
            <AskMicrophoneButton
              isListening={isListening}
              isBusy={isBusy}
              disabled={!hasModel || phase === 'inserting'}
              onClick={() => localActions.toggleVoice()}
              onStop={requests.stop}
            />
          </AskComposer>
        </>
      )}
    </AskFrame>
  )
}

/**
 * Takes the state's fields as props. The switch has no value of its own: a click only sends the
 * session id and the wanted setting, and the knob follows when a state with the new contextEnabled
 * arrives.
 */
function ContextSwitch({ id: sessionId, contextEnabled }: LocalActionsState) {
  const { t } = useTranslation('settings', { keyPrefix: 'localActions' })
  // Links the label to the switch; the session's id is renamed above to keep the two apart.
  const id = useId()
  return (
    <AskTooltip label={t('contextHint')} side="bottom">
      <label htmlFor={id} className="ml-auto flex items-center p-1 text-xs text-muted [-webkit-app-region:no-drag]">
        <span className="max-[359px]:hidden">{t('contextLabel')}</span>
        <Switch
          id={id}
          aria-label={t('contextToggle')}
          aria-description={t('contextHint')}
          className="scale-75"
          checked={contextEnabled}
          onCheckedChange={(isOn) => window.desktopAPI.localActions.setContext(sessionId, isOn)}
        />
      </label>
    </AskTooltip>
  )
}
