/*
 * Runs the practice part of the onboarding as a row of tabs with one exercise shown at a time. The
 * caller owns the current exercise and the list of completed ones; this component reports clicks
 * and completions, and moves by calling `goTo`. The stage is keyed by exercise, so switching
 * mounts a fresh one and discards what was typed, while the completed marks survive in the caller.
 * Completing an exercise is not required for moving on.
 */
import { CircleCheck } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useBriefly } from '../../../hooks/useBriefly'
import { ONBOARDING_EXERCISES, type OnboardingExercise, type Place } from '../onboardingViews'
import { Stage, StepLayout } from '../StepLayout'
import type { FirstName } from '../useFirstName'
import type { Track } from '../useOnboardingAnalytics'
import type { TutorialHotkeys } from '../useTutorialHotkeys'
import { AskWindowTipPractice } from './AskWindowTipPractice'
import { EmailDemo } from './EmailDemo'
import { AskPoints, FirstNameEditor, StartStopSteps } from './ExerciseInstructions'
import { FounderChatPractice } from './FounderChatPractice'
import { ListDemo } from './ListDemo'
import { TranslationChatDemo } from './TranslationChatDemo'

interface ExercisesStepProps {
  exercise: OnboardingExercise
  /**
   * Takes just the parts of the place that change, so a tab switch passes the exercise and leaves
   * the step as it is.
   */
  goTo: (changes: Partial<Place>) => void
  track: Track
  hotkeys: TutorialHotkeys
  firstName: FirstName
  completed: OnboardingExercise[]
  complete: (exercise: OnboardingExercise) => void
}

/** How long a click meant for Next may arrive after the exercise has moved on by itself. */
const LATE_CLICK_MS = 3000

/** Five imitated applications. Dictation reaches their fields as it reaches any other program's. */
export function ExercisesStep({ exercise, goTo, track, hotkeys, firstName, completed, complete }: ExercisesStepProps) {
  const { t } = useTranslation('onboardingLite', { keyPrefix: 'lite.learn' })
  // Past the last exercise the index finds nothing, and `undefined` turns the main button into the
  // one that finishes the set-up.
  const following = ONBOARDING_EXERCISES[ONBOARDING_EXERCISES.indexOf(exercise) + 1]
  const onComplete = () => complete(exercise)
  const [hasJustMovedOn, setJustMovedOn] = useBriefly(LATE_CLICK_MS)

  // A click on the current tab is neither tracked nor followed. `how` tells apart a tab click, the
  // next button, the chat button and the automatic move after the translation.
  function changeTo(target: OnboardingExercise, how: string) {
    if (target === exercise) return
    track('tab_changed', { from_tab: exercise, to_tab: target, how })
    goTo({ exercise: target })
  }
  // Going on to another exercise sends two events, `next_clicked` here and `tab_changed` from
  // `changeTo`. The last exercise sends the first alone and goes to the finish step.
  function next() {
    track('next_clicked', { tab: exercise, tab_completed: completed.includes(exercise) })
    if (following) changeTo(following, 'next_button')
    else goTo({ step: 'finish' })
  }
  // Leaves all remaining exercises at once, not just the current one, and records how many were
  // completed by then.
  function skip() {
    track('skip_clicked', { tab: exercise, completed_tabs_count: completed.length })
    goTo({ step: 'finish' })
  }
  // This exercise moves on to `ask` by itself once its message is sent. A user who reaches for
  // Next at that moment, say one second later, would otherwise skip `ask` unseen; the button is
  // disabled for a while so that this late click does nothing. Completion is reported first, while
  // the exercise is still `translate`.
  function completeTranslation() {
    onComplete()
    setJustMovedOn(true)
    changeTo('ask', 'translate_sent')
  }

  return (
    <StepLayout
      title={t(`content.${exercise}.title`)}
      details={
        <>
          {exercise === 'ask' ? (
            <AskPoints hotkeys={hotkeys} />
          ) : (
            <StartStopSteps exercise={exercise} hotkeys={hotkeys} />
          )}
          {exercise === 'email' && <FirstNameEditor firstName={firstName} />}
        </>
      }
      button={{
        label: t(following ? 'buttons.nextExercise' : 'buttons.finishSetup'),
        run: next,
        disabled: hasJustMovedOn,
      }}
      links={[{ label: t('buttons.skip'), run: skip }]}
    >
      <nav aria-label={t('exercises')} className="mx-6 flex shrink-0 flex-wrap justify-center border-b pt-1.5">
        {ONBOARDING_EXERCISES.map((tab) => (
          <button
            key={tab}
            type="button"
            aria-current={tab === exercise ? 'step' : undefined}
            onClick={() => changeTo(tab, 'tab_click')}
            className="-mb-px flex h-10 items-center gap-1 rounded-t-lg border-b-2 border-transparent px-2.5 text-[0.8125rem] font-medium whitespace-nowrap text-muted transition-colors hover:text-text aria-[current]:border-accent aria-[current]:text-accent-text"
          >
            {t(`tabs.${tab}`)}
            {completed.includes(tab) && (
              <CircleCheck role="img" aria-label={t('completed')} className="size-3.5 animate-grow text-success-text" />
            )}
          </button>
        ))}
      </nav>
      <Stage key={exercise} className="py-5">
        {exercise === 'message' && (
          <FounderChatPractice
            {...{ hotkeys, track, onComplete }}
            onContinue={() => changeTo('email', 'chat_button')}
          />
        )}
        {exercise === 'email' && <EmailDemo firstName={firstName.text.trim()} onComplete={onComplete} />}
        {exercise === 'list' && <ListDemo onComplete={onComplete} />}
        {exercise === 'translate' && <TranslationChatDemo onComplete={completeTranslation} />}
        {exercise === 'ask' && <AskWindowTipPractice {...{ hotkeys, track, onComplete }} />}
      </Stage>
    </StepLayout>
  )
}
