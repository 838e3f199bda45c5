/**
 * Names the screens of the onboarding and the way back between them. A `Place` holds a position
 * for every step at once, and `step` tells which of them counts, so moving means changing only
 * some of its fields.
 */
export const ONBOARDING_EXERCISES = ['message', 'email', 'list', 'translate', 'ask'] as const
export const ONBOARDING_PROGRESS_STEPS = ['setup', 'howItWorks', 'finish'] as const

export type OnboardingSetupPhase = 'mic-permission' | 'mic-check' | 'mic-troubleshoot' | 'languages' | 'accessibility'
export type OnboardingExercise = (typeof ONBOARDING_EXERCISES)[number]
export type OnboardingFinishStage = 'survey' | 'notifications' | 'shortcuts'

/** Where the user is. Each step keeps its own place, to which Back returns. */
export interface Place {
  step: (typeof ONBOARDING_PROGRESS_STEPS)[number]
  phase: OnboardingSetupPhase
  exercise: OnboardingExercise
  stage: OnboardingFinishStage
}

export const FIRST_PLACE: Place = { step: 'setup', phase: 'mic-permission', exercise: 'message', stage: 'survey' }

/** A screen's name in the analytics. */
export function viewId({ step, phase, exercise, stage }: Place) {
  // The `as const` keeps the exact strings, so that `OnboardingViewId` becomes a union of names
  // such as `setup:mic-check` and `learn:email`. The last stage is reported as `finish`, the two
  // before it under their own names.
  if (step === 'setup') return `setup:${phase}` as const
  if (step === 'howItWorks') return `learn:${exercise}` as const
  return stage === 'shortcuts' ? 'finish' : stage
}

export type OnboardingViewId = ReturnType<typeof viewId>

/** Where Back leads. Nothing comes before the microphone. */
export function previousPlace({ step, phase, stage }: Place, isMac: boolean): Partial<Place> | undefined {
  // Only the step changes here, so the user returns to the setup phase that was left.
  if (step === 'howItWorks') return { step: 'setup' }
  if (step === 'finish') {
    if (stage === 'survey') return { step: 'howItWorks' }
    // The notifications stage exists only on a Mac: there Back leads from the shortcuts to it,
    // elsewhere straight to the survey.
    return { stage: stage === 'shortcuts' && isMac ? 'notifications' : 'survey' }
  }
  if (phase === 'accessibility') return { phase: 'languages' }
  // The remaining phases, `mic-permission` and `mic-check`, fall through and yield undefined,
  // which means that there is no way back.
  if (phase === 'languages' || phase === 'mic-troubleshoot') return { phase: 'mic-check' }
}
