/*
 * Lets the user practise two voice commands on one text field, under a tab for each. Field events,
 * button clicks and window events all become `AskEvent`s and go through `report`, which asks
 * `reactTo` for the changes, stores them, tracks the action and signals completion. `Guidance`
 * then turns the resulting task, stage and window try into the sentence below the field. The
 * component itself decides no transitions; it only feeds events in and draws the state that comes
 * out.
 */
import { ArrowRight, CircleCheck, TextSelect } from 'lucide-react'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useWindowEvent } from '../../../hooks/useWindowEvent'
import { hotkeyText } from '../../../i18n/hotkeyText'
import { Button } from '../../ui/Button'
import { DictationKey, Keycap } from '../../ui/Keycap'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '../../ui/Tabs'
import { Textarea } from '../../ui/Textarea'
import { StageCard } from '../StepLayout'
import type { Track } from '../useOnboardingAnalytics'
import type { TutorialHotkeys } from '../useTutorialHotkeys'
import { ASK_PRACTICE_START, type AskEvent, type AskPractice, type AskTask, reactTo } from './askPractice'

/** How long a rewrite may take before its answer is assumed to have opened in a window. */
const REPLACEMENT_WAIT_MS = 12_000

interface AskWindowTipPracticeProps {
  /**
   * Either prompt shortcut may be missing, and the guidance adapts its wording to those that are
   * there.
   */
  hotkeys: TutorialHotkeys
  track: Track
  onComplete: () => void
}

/** Rewriting a selection by voice, then asking a question with nothing selected. */
export function AskWindowTipPractice({ hotkeys, track, onComplete }: AskWindowTipPracticeProps) {
  const { t } = useTranslation('onboardingLite', { keyPrefix: 'lite.demos.ask' })
  const { t: learnText } = useTranslation('onboardingLite', { keyPrefix: 'lite.learn' })
  // The textarea is uncontrolled, so its text lives in the DOM and is read through this ref. Both
  // tabs draw the same panel with this one field.
  const field = useRef<HTMLTextAreaElement>(null)
  const { practice, report } = useAskPractice(track, onComplete)
  const { task, stage, windowTry, isDone } = practice

  // The event is reported before the field is selected, so the state already knows about
  // `forWindow` when the selection event from the field arrives. `focus` comes first to let the
  // selection show and the command act on this field.
  function selectText(forWindow: boolean) {
    report({ type: 'select-all', text: field.current?.value ?? '', forWindow })
    field.current?.focus()
    field.current?.select()
  }
  // Leaves nothing selected, because a question is asked without a selection. With 40 characters
  // in the field the range becomes 40 to 40, a bare caret at the end; then the field loses focus
  // and the window's own selection is cleared. `how` records whether a tab, the skip link or the
  // next button led here.
  function switchTo(target: AskTask, how: string) {
    track('ask_task_switched', { to_task: target, how })
    const end = field.current?.value.length ?? 0
    field.current?.setSelectionRange(end, end)
    field.current?.blur()
    window.getSelection()?.removeAllRanges()
    report({ type: 'switch', task: target })
  }

  return (
    // The height is reserved, so that the field stays in place when the guidance below it changes.
    <div className="min-h-104">
      <StageCard className="p-5">
        <Tabs value={task} onValueChange={(target) => switchTo(target as AskTask, 'tab')}>
          <TabsList aria-label={learnText('content.ask.title')}>
            {(['rewrite', 'ask'] as const).map((tab) => (
              <TabsTrigger key={tab} value={tab}>
                {t(`tabs.${tab}`)}
                {isDone[tab] && (
                  <CircleCheck role="img" aria-label={learnText('completed')} className="size-3.5 text-success-text" />
                )}
              </TabsTrigger>
            ))}
          </TabsList>
          <TabsContent value={task} className="mt-4 grid gap-4">
            <Textarea
              ref={field}
              aria-label={t('fieldAria')}
              spellCheck={false}
              defaultValue={t('initialText')}
              className="h-36 px-4 py-3 text-[0.9375rem]/6.5 select-text"
              onChange={({ target }) => report({ type: 'input', text: target.value })}
              onSelect={({ currentTarget: { value, selectionStart, selectionEnd } }) =>
                report({ type: 'selection', text: value, isEmpty: selectionStart === selectionEnd })
              }
            />
            <p
              role="status"
              className="rounded-xl border border-accent/25 bg-accent/6 px-4 py-3 leading-6.5 text-pretty"
            >
              <Guidance practice={practice} hotkeys={hotkeys} />
            </p>
            {task === 'rewrite' && stage === 'done' && windowTry === 'off' && (
              <p className="text-[0.8125rem] text-muted">
                {t('windowTip.inline')}{' '}
                <Button variant="link" size="sm" className="h-auto px-0 underline" onClick={() => selectText(true)}>
                  {t('windowTip.tryButton')}
                </Button>
              </p>
            )}
            {task === 'rewrite' && (stage === 'idle' || stage === 'noReplace') && (
              <div className="flex flex-wrap gap-2">
                <Button variant="outline" onClick={() => selectText(false)}>
                  <TextSelect />
                  {t('rewrite.selectButton')}
                </Button>
                <Button variant="link" onClick={() => switchTo('ask', 'skip')}>
                  {t('rewrite.skip')}
                </Button>
              </div>
            )}
            {task === 'rewrite' && stage === 'done' && (
              <Button variant="outline" className="justify-self-start" onClick={() => switchTo('ask', 'next_button')}>
                {t('question.startButton')}
                <ArrowRight />
              </Button>
            )}
          </TabsContent>
        </Tabs>
      </StageCard>
    </div>
  )
}

/**
 * Owns the practice state and is the one place that changes it. The callers send events and never
 * set a stage themselves.
 */
function useAskPractice(track: Track, onComplete: () => void) {
  const [practice, setPractice] = useState(ASK_PRACTICE_START)
  // Several events can arrive before the next render, such as an input and the selection change that it causes.
  const latest = useRef(practice)

  // An event that `reactTo` has no answer for yields `undefined`, and `{}` then leaves the
  // contents as they were. An answer such as `{ action, stage: 'done', isDone }` is split: the
  // action goes to tracking, stage and `isDone` are merged into the state. The ref is written
  // before `setPractice`, so a second event in the same tick builds on the first.
  function report(event: AskEvent) {
    const { action, ...changes } = reactTo(event, latest.current) ?? {}
    latest.current = { ...latest.current, ...changes }
    setPractice(latest.current)
    if (action) track(action)
    // Tests that the key is present, not its value. A reaction must therefore include `isDone`
    // only when a task has been completed, or the exercise would be marked as done too early.
    if ('isDone' in changes) onComplete()
  }
  // Recordings in other modes, such as plain dictation, are ignored, so they do not advance this
  // practice.
  useWindowEvent('vudedir:toggle-recording', ({ isRecording, mode }) => {
    if (mode === 'prompt') report({ type: isRecording ? 'recording-started' : 'recording-stopped' })
  })
  useWindowEvent('vudedir:recording-cancelled', () => report({ type: 'cancelled' }))
  useWindowEvent('ask-answer-shown', () => report({ type: 'answer-shown' }))

  // An effect event sees the latest `report` without being a dependency, so rendering again does
  // not restart the timer.
  const giveUp = useEffectEvent(() => report({ type: 'timed-out' }))
  // The timer runs from the moment the stage becomes `processing`. If the stage changes after 5 of
  // the 12 seconds, the cleanup cancels it and no `timed-out` is reported; unmounting does the
  // same.
  useEffect(() => {
    if (practice.stage !== 'processing') return
    const timer = setTimeout(giveUp, REPLACEMENT_WAIT_MS)
    return () => clearTimeout(timer)
  }, [practice.stage])

  return { practice, report }
}

/** What to do next, or what has just happened. */
function Guidance({
  practice: { task, stage, windowTry },
  hotkeys,
}: {
  practice: AskPractice
  hotkeys: TutorialHotkeys
}) {
  const { t } = useTranslation('onboardingLite', { keyPrefix: 'lite.demos.ask' })
  const { t: learnText } = useTranslation('onboardingLite', { keyPrefix: 'lite.learn' })

  // Builds one sentence: how to start, the linking words, then the command to say. The double tap
  // comes first, with the shortcut in brackets if there is one too; with a shortcut alone, that is
  // named instead. With neither, the link and the command are dropped for a note that no shortcut
  // is set.
  function instruction(link: string, command: string) {
    if (!hotkeys.contextDoubleTap && !hotkeys.prompt) return learnText('content.ask.noShortcut')
    return (
      <>
        {hotkeys.contextDoubleTap ? (
          <>
            {t('doubleTapBefore')}
            <Keycap hotkey={hotkeyText('Control')} />
            {hotkeys.prompt && (
              <>
                {' '}
                ({learnText('content.ask.orShortcut')} <Keycap hotkey={hotkeys.prompt} />)
              </>
            )}
          </>
        ) : (
          <>
            {t('pressBefore')}
            <Keycap hotkey={hotkeys.prompt} />
          </>
        )}
        {link}
        <strong className="font-semibold text-accent-text">{command}</strong>
      </>
    )
  }

  // Comes before the task checks, because how to finish a recording is the same for both tasks.
  if (stage === 'recording') {
    return (
      <>
        {t(hotkeys.recordDoubleTap ? 'finishBefore' : 'finishBefore_press')}
        <DictationKey hotkey={hotkeys.record} />
        {t('finishAfter')}
      </>
    )
  }
  if (task === 'ask') {
    if (stage === 'done') return t('question.done')
    return (
      <>
        {t('question.nothingSelected')} {instruction(t('question.askBefore'), t('question.command'))}
      </>
    )
  }
  // The outcome of the window try has to be checked before the stage, or the general text for that
  // stage would hide it.
  if (windowTry === 'done' || windowTry === 'replaced') return t(`windowTip.${windowTry}`)
  if (stage === 'selected') {
    return instruction(t('rewrite.sayBefore'), t(windowTry === 'active' ? 'windowTip.command' : 'rewrite.command'))
  }
  if (stage === 'processing') return t('processing')
  // Uses the stage name as the end of the key, so `noReplace` reads `rewrite.noReplace`. A new
  // stage that gets this far needs a text of that name.
  return t(stage === 'idle' ? 'rewrite.intro' : `rewrite.${stage}`)
}
