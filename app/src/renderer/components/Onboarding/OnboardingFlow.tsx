/*
 * Holds the state of the whole onboarding and shows the step that the current place names. The
 * steps change the place through `goTo` and report through `track`; what they share, such as
 * languages, completed exercises and survey answers, lives here, so it survives moving between
 * them. The place on screen is derived from the chosen one and the microphone's status. Leaving
 * the translation exercise and finishing have side effects, which is why they go through functions
 * of this component.
 */
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { isMac } from '../../../shared/operatingSystem'
import type { UserProfile } from '../../../shared/userProfile'
import { ExercisesStep } from './exercises/ExercisesStep'
import { FinishStep } from './finish/FinishStep'
import { finishOnboarding } from './finish/finishOnboarding'
import { NO_ANSWERS } from './finish/OnboardingSurveyForm'
import { FIRST_PLACE, type OnboardingExercise, type Place, previousPlace, viewId } from './onboardingViews'
import { ProgressHeader } from './ProgressHeader'
import { WaysOut } from './StepLayout'
import { SetupStep } from './setup/SetupStep'
import { initialLanguages } from './setup/suggestedLanguages'
import { useAccessibilityPermission } from './setup/useAccessibilityPermission'
import { useMicrophoneCheck } from './setup/useMicrophoneCheck'
import { useDictationLanguageRestore } from './useDictationLanguageRestore'
import { useFirstName } from './useFirstName'
import { useOnboardingAnalytics } from './useOnboardingAnalytics'
import { useTutorialHotkeys } from './useTutorialHotkeys'

/** Set-up, exercises and finish. It holds everything that has to outlast a screen. */
export function OnboardingFlow({ profile }: { profile: UserProfile }) {
  const navigate = useNavigate()
  const microphone = useMicrophoneCheck()
  const [chosenPlace, setPlace] = useState(FIRST_PLACE)
  // Derived on each render and not stored, so a microphone that starts or stops changes the screen
  // without any navigation.
  const place = withMicrophone(chosenPlace, microphone.status === 'granted')
  const { track } = useOnboardingAnalytics(place, microphone.status)

  const [languages, setLanguages] = useState(initialLanguages)
  const [completed, setCompleted] = useState<OnboardingExercise[]>([])
  const [answers, setAnswers] = useState(NO_ANSWERS)
  const accessibility = useAccessibilityPermission()
  // The second argument is true only while the e-mail exercise, the one with the name field, is on
  // screen.
  const firstName = useFirstName(profile.email, viewId(place) === 'learn:email', track)
  const hotkeys = useTutorialHotkeys()
  const restoreDictationLanguage = useDictationLanguageRestore()

  function goTo(changes: Partial<Place>) {
    // `place` is still the view being left here, so Back restores the language just as Next does.
    if (viewId(place) === 'learn:translate') restoreDictationLanguage()
    // Merges into the latest place: a change of the step alone keeps the phase, exercise and stage
    // reached before.
    setPlace((current) => ({ ...current, ...changes }))
  }

  const previous = previousPlace(place, isMac)
  function goBack() {
    track('back_clicked')
    if (viewId(place) === 'setup:accessibility') accessibility.reset()
    goTo({ ...previous })
  }

  function complete(tab: OnboardingExercise) {
    // An exercise can be solved repeatedly, but counts and is tracked once.
    if (completed.includes(tab)) return
    track('exercise_completed', { tab })
    setCompleted([...completed, tab])
  }

  /** For users who opened it again from the settings. */
  const leave = profile.onboarding_completed_at ? () => navigate('/settings', { replace: true }) : undefined

  function finish() {
    // Replaces the history entry, so Back does not lead into the finished flow. The caller gets
    // the result of the saving.
    navigate('/', { replace: true })
    return finishOnboarding({ profile, completed, firstName, track, accessibilityConfirmed: accessibility.isConfirmed })
  }

  return (
    <div
      data-always-light
      className="flex min-h-0 flex-1 animate-fade-in flex-col select-none [animation-duration:500ms]"
    >
      <ProgressHeader step={place.step} />
      <WaysOut value={{ goBack: previous && goBack, leave }}>
        {place.step === 'setup' && (
          <SetupStep phase={place.phase} {...{ goTo, track, microphone, accessibility, languages, setLanguages }} />
        )}
        {place.step === 'howItWorks' && (
          <ExercisesStep exercise={place.exercise} {...{ goTo, track, hotkeys, firstName, completed, complete }} />
        )}
        {place.step === 'finish' && (
          <FinishStep
            stage={place.stage}
            name={firstName.known}
            {...{ goTo, track, hotkeys, answers, setAnswers, finish }}
          />
        )}
      </WaysOut>
    </div>
  )
}

/** Shows the level check while the microphone is live, and the permission screen otherwise. */
function withMicrophone(place: Place, isLive: boolean): Place {
  // Other phases pass unchanged. If the microphone stops during "mic-check", this returns
  // "mic-permission".
  if (place.phase !== 'mic-permission' && place.phase !== 'mic-check') return place
  return { ...place, phase: isLive ? 'mic-check' : 'mic-permission' }
}
