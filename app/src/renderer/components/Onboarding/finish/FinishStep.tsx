/*
 * Renders the closing screens of the onboarding, one per stage: the survey, the notification
 * question and the shortcut overview. The stage belongs to the parent, and each screen moves on by
 * calling goTo with the next one. Survey answers also live in the parent, so they outlast a change
 * of screen. The last screen calls finish and stays usable if that fails.
 */
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { saveOnboardingSurveyAnswer } from '../../../../services/account/onboardingSurvey'
import { saveUpdateNotificationsEnabled } from '../../../../services/settings/notificationSettings'
import { isMac } from '../../../../shared/operatingSystem'
import type { OnboardingFinishStage, Place } from '../onboardingViews'
import { Stage, StepLayout } from '../StepLayout'
import type { Track } from '../useOnboardingAnalytics'
import type { TutorialHotkeys } from '../useTutorialHotkeys'
import { NotificationMockup } from './NotificationMockup'
import { type OnboardingSurveyAnswers, OnboardingSurveyForm, QUESTIONS } from './OnboardingSurveyForm'
import { ShortcutCheatSheet } from './ShortcutCheatSheet'

interface FinishStepProps {
  stage: OnboardingFinishStage
  goTo: (changes: Partial<Place>) => void
  track: Track
  answers: OnboardingSurveyAnswers
  setAnswers: (answers: OnboardingSurveyAnswers) => void
  hotkeys: TutorialHotkeys
  name: string
  finish: () => Promise<void>
}

export function FinishStep(props: FinishStepProps) {
  // The table holds components defined at module level, so a re-render within the same stage keeps
  // the screen's state.
  const Screen = { survey: Survey, notifications: Notifications, shortcuts: Shortcuts }[props.stage]
  return <Screen {...props} />
}

function Survey({ goTo, track, answers, setAnswers }: FinishStepProps) {
  const { t } = useTranslation('onboardingLite', { keyPrefix: 'lite.survey' })
  // Only macOS goes by way of the notifications screen; other systems go straight to the
  // shortcuts.
  const goOn = () => goTo({ stage: isMac ? 'notifications' : 'shortcuts' })

  function save() {
    const answered = QUESTIONS.filter((question) => answers[question].length)
    // Continuing without any answer is tracked as a skip, with a how value that tells it apart
    // from the link.
    if (!answered.length) track('survey_skipped', { how: 'continue_empty' })
    for (const question of answered) {
      track('survey_answered', { question, answers: answers[question] })
      // Saving is not awaited, so a slow request does not hold up the next screen. Each answered
      // question is saved by its own call.
      void saveOnboardingSurveyAnswer(question, answers[question])
    }
    goOn()
  }
  // Leaves without saving, even if some options were already chosen.
  function skip() {
    track('survey_skipped', { how: 'skip_link' })
    goOn()
  }
  return (
    <StepLayout
      title={t('title')}
      description={t('description')}
      button={{ label: t('continue'), run: save }}
      links={[{ label: t('skip'), run: skip }]}
    >
      <Stage>
        <OnboardingSurveyForm answers={answers} onChange={setAnswers} />
      </Stage>
    </StepLayout>
  )
}

function Notifications({ goTo, track }: FinishStepProps) {
  const { t } = useTranslation('onboardingLite', { keyPrefix: 'lite.notifications' })

  /** The first notification is what makes macOS ask for the permission. */
  async function showSampleNotification() {
    // The setting is stored before the notification is attempted, so it stays on even when showing
    // the sample fails.
    saveUpdateNotificationsEnabled(true)
    // On failure the catch logs a warning and yields undefined, so notification_shown becomes
    // false and the user still moves on to the shortcuts.
    const answer = await window.desktopAPI.systemNotifications
      .show({ id: 'onboarding-sample', title: t('sampleTitle'), body: t('sampleBody') })
      .catch((error) => console.warn('Failed to show sample notification', error))
    track('notifications_allowed', { notification_shown: answer?.shown ?? false })
    goTo({ stage: 'shortcuts' })
  }
  function decline() {
    // Declining stores an explicit false and shows no notification, so this path does not trigger
    // the system's permission prompt.
    saveUpdateNotificationsEnabled(false)
    track('notifications_skipped')
    goTo({ stage: 'shortcuts' })
  }
  return (
    <StepLayout
      title={t('title')}
      description={t('description')}
      button={{ label: t('allow'), run: showSampleNotification }}
      links={[{ label: t('skip'), run: decline }]}
    >
      <Stage>
        <NotificationMockup />
      </Stage>
    </StepLayout>
  )
}

function Shortcuts({ hotkeys, name, finish }: FinishStepProps) {
  const { t } = useTranslation('onboardingLite', { keyPrefix: 'lite.finish' })
  // The button is disabled only while saving, which blocks a second click. After a failure it
  // works again next to the error message, so the user can retry.
  const [status, setStatus] = useState<'ready' | 'saving' | 'failed'>('ready')

  async function run() {
    setStatus('saving')
    try {
      // Success sets no status, so the button stays disabled after finish resolves.
      await finish()
    } catch (error) {
      console.error('Failed to finish the onboarding', error)
      setStatus('failed')
    }
  }
  return (
    <StepLayout
      title={name ? t('titleWithName', { name }) : t('title')}
      description={t('description')}
      button={{ label: t('button'), run, disabled: status === 'saving' }}
      error={status === 'failed' && t('failed')}
    >
      <Stage>
        <ShortcutCheatSheet hotkeys={hotkeys} />
      </Stage>
    </StepLayout>
  )
}
