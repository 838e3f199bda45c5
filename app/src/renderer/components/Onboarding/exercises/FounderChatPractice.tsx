/*
 * Runs a practice chat that moves through the stages intro, cancel, recover and done. Sending the
 * first message calls onComplete, a cancelled recording leads to recover, and a regenerate event
 * in recover leads to done. The stage lives in the component, while useConversation holds the
 * message list and adds each founder line after a delay. Founder messages store only a line name,
 * which say turns into text at render time. useTypingHint watches the composer's keys during intro
 * and shows a tip when the user types by hand.
 */
import { ArrowRight } from 'lucide-react'
import { type KeyboardEvent, useEffect, useEffectEvent, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import portrait from '../../../assets/founder.svg'
import { useWindowEvent } from '../../../hooks/useWindowEvent'
import { Button } from '../../ui/Button'
import { DictationKey, Keycap } from '../../ui/Keycap'
import { StageCard } from '../StepLayout'
import type { Track } from '../useOnboardingAnalytics'
import type { TutorialHotkeys } from '../useTutorialHotkeys'
import { ChatHeader, ChatLog, ChatTip, OwnMessage, TheirMessage } from './Chat'
import { Composer } from './PracticeField'

type Stage = 'intro' | 'cancel' | 'recover' | 'done'
/**
 * A founder line is either a stage's opening text or a reminder. Because each Stage is also a
 * Line, advanceTo can pass the new stage straight to reply.
 */
type Line = Stage | 'cancelReminder' | 'doneReminder'
type Message = { from: 'founder'; line: Line } | { from: 'user'; content: string }

interface FounderChatPracticeProps {
  hotkeys: TutorialHotkeys
  track: Track
  onComplete: () => void
  onContinue: () => void
}

/** The first dictation, then how to cancel one and bring it back. */
export function FounderChatPractice({ hotkeys, track, onComplete, onContinue }: FounderChatPracticeProps) {
  const { t } = useTranslation('onboardingLite', { keyPrefix: 'lite.demos.founderChat' })
  const [stage, setStage] = useState<Stage>('intro')
  const { messages, isReplying, add, reply } = useConversation()
  const typing = useTypingHint(() => track('chat_typing_hint_shown'))

  function advanceTo(next: Stage, delayMs?: number) {
    setStage(next)
    reply(next, delayMs)
  }
  // Composer trims the content and never passes an empty one, so splitting on whitespace gives a
  // true word count: "hello there" gives 2. A message sent in recover is added but gets no reply.
  function send(content: string) {
    add({ from: 'user', content })
    track('chat_message_sent', { stage, words: content.split(/\s+/).length })
    if (stage === 'intro') {
      onComplete()
      // The two key exercises need both hotkeys. If either is missing, the chat jumps from intro
      // to done and answers with doneReminder.
      const canPractiseKeys = hotkeys.cancel && hotkeys.regenerate
      setStage(canPractiseKeys ? 'cancel' : 'done')
      reply(canPractiseKeys ? 'cancel' : 'doneReminder')
    } else if (stage !== 'recover') reply(`${stage}Reminder`)
  }
  useWindowEvent('vudedir:recording-cancelled', ({ wasRecording }) => {
    // A cancel counts only if a recording was running and this stage asks for it, so a cancel
    // during intro does not skip ahead.
    if (!wasRecording || stage !== 'cancel') return
    track('chat_cancel_used')
    advanceTo('recover', 600)
  })
  // An effect event reads the current stage, which lets the effect below subscribe once with empty
  // dependencies and still not act on an old stage. Use in other stages is tracked but does not
  // advance the chat.
  const onRegenerate = useEffectEvent(() => {
    track('chat_regenerate_used', { stage })
    if (stage === 'recover') advanceTo('done', 1800)
  })
  // The subscription's return value is handed to React as the effect's cleanup.
  useEffect(() => window.desktopAPI.onRegenerateLatestTranscript(() => onRegenerate()), [])

  // The remaining lines have a keycap in the middle of the sentence, so their text is split over
  // two keys: recover renders recoverBefore, the regenerate key, then recoverAfter.
  function say(line: Line) {
    if (line === 'intro' || line === 'done' || line === 'doneReminder') return t(line)
    return (
      <>
        {t(`${line}Before`)}
        <Keycap hotkey={line === 'recover' ? hotkeys.regenerate : hotkeys.cancel} />
        {t(`${line}After`)}
      </>
    )
  }
  const variant = hotkeys.recordDoubleTap ? '' : '_press'
  return (
    <>
      <StageCard className="flex h-120 flex-col">
        <ChatHeader picture={portrait} title={t('name')} subtitle={t('role')} />
        <ChatLog>
          {messages.map((message) =>
            message.from === 'user' ? (
              <OwnMessage key={message.id}>{message.content}</OwnMessage>
            ) : (
              <TheirMessage key={message.id}>{say(message.line)}</TheirMessage>
            ),
          )}
          {isReplying && <TypingIndicator />}
          {typing.showsHint && stage === 'intro' && (
            <ChatTip title={t('typingHintTitle')}>
              {t(`typingHintBefore${variant}`)}
              <DictationKey hotkey={hotkeys.record} />
              {t(`typingHintAfter${variant}`)}
            </ChatTip>
          )}
          {(stage === 'recover' || stage === 'done') && !isReplying && (
            <Button variant="outline" size="sm" className="animate-fade-in rounded-full" onClick={onContinue}>
              {t(stage === 'done' ? 'continueButton' : 'skipButton')}
              <ArrowRight />
            </Button>
          )}
        </ChatLog>
        <Composer
          placeholder={t('placeholder')}
          onSend={send}
          onKeyDown={stage === 'intro' ? typing.onKeyDown : undefined}
        />
      </StageCard>
      <p className="text-center text-xs text-muted">{t('privacyNote')}</p>
    </>
  )
}

/**
 * The three dots share a one-second pulse and start 200 ms apart, which makes it look like a wave.
 */
const TypingIndicator = () => (
  <TheirMessage aria-hidden className="flex h-10 items-center gap-1">
    {[0, 200, 400].map((delay) => (
      <span
        key={delay}
        className="size-1.5 animate-pulse rounded-full bg-muted"
        style={{ animationDelay: `${delay}ms`, animationDuration: '1s' }}
      />
    ))}
  </TheirMessage>
)

function useConversation() {
  const [messages, setMessages] = useState<(Message & { id: number })[]>([{ id: 0, from: 'founder', line: 'intro' }])
  // This is a count and not a flag because replies can overlap. With two pending, the first to
  // arrive lowers it to 1 and the indicator stays until the second.
  const [pendingReplies, setPendingReplies] = useState(0)
  // The id is the list length at insertion, which stays unique because messages are only appended.
  // The updater form matters for delayed replies, which must extend the list as it is when the
  // timer fires.
  const add = (message: Message) => setMessages((earlier) => [...earlier, { ...message, id: earlier.length }])

  function reply(line: Line, delayMs = 900) {
    setPendingReplies((count) => count + 1)
    setTimeout(() => {
      add({ from: 'founder', line })
      setPendingReplies((count) => count - 1)
    }, delayMs)
  }
  return { messages, isReplying: pendingReplies > 0, add, reply }
}

const KEYS_BEFORE_HINT = 4
/** Keys that follow each other faster come from a program, not from fingers. */
const FASTEST_KEY_MS = 40

/** Notices that the user types the reply by hand. */
function useTypingHint(onShown: () => void) {
  const [count, setCount] = useState(0)
  // Negative infinity makes the first key's gap infinite, so it counts as typed by hand.
  const lastKeyAt = useRef(Number.NEGATIVE_INFINITY)
  const showsHint = count >= KEYS_BEFORE_HINT

  function onKeyDown({ key, metaKey, ctrlKey, altKey }: KeyboardEvent) {
    // Named keys such as Enter or Backspace have a longer key value, so only single characters
    // without these modifiers count.
    if (showsHint || key.length !== 1 || metaKey || ctrlKey || altKey) return
    const isByHand = performance.now() - lastKeyAt.current >= FASTEST_KEY_MS
    // Updated for fast keys too, so each gap is measured from the previous key. Of keys at 0, 10,
    // 20 and 30 ms only the first counts.
    lastKeyAt.current = performance.now()
    if (!isByHand) return
    setCount(count + 1)
    // Fires once, on the fourth counted key, since later keys return early when the hint is shown.
    if (count + 1 === KEYS_BEFORE_HINT) onShown()
  }
  return { showsHint, onKeyDown }
}
