/*
 * Renders the setup step of the onboarding: the microphone, the languages and, on a Mac, the
 * accessibility permission. For the current `phase`, `SetupStep` picks the picture while
 * `useSetupContent` supplies the texts, buttons and links beside it. The microphone, the
 * permission and the chosen languages belong to the parent, and buttons move on by handing `goTo`
 * the fields of the place that change.
 */
import { ArrowUpRight, LifeBuoy } from 'lucide-react'
import { type ReactNode, useContext } from 'react'
import { useTranslation } from 'react-i18next'
import { FEEDBACK_WEBHOOK_URL } from '../../../../services/config'
import { saveLanguageHints } from '../../../../services/settings/languageSettings'
import { sendSettingsUpdate } from '../../../../services/settings/setting'
import { isMac } from '../../../../shared/operatingSystem'
import { FeedbackDialogContext } from '../../FeedbackDialogContext'
import { Button } from '../../ui/Button'
import type { OnboardingSetupPhase, Place } from '../onboardingViews'
import { Stage, type StepContent, StepLayout } from '../StepLayout'
import type { Track } from '../useOnboardingAnalytics'
import { LanguageSuggestionCard } from './LanguageSuggestionCard'
import { LevelCard } from './LevelCard'
import { MockSettingsWindow } from './MockSettingsWindow'
import { type AccessibilityPermission, useAccessibilityContent } from './useAccessibilityPermission'
import type { MicrophoneCheck } from './useMicrophoneCheck'
import { useSettingsOpener } from './useSettingsOpener'

interface SetupStepProps {
  phase: OnboardingSetupPhase
  goTo: (changes: Partial<Place>) => void
  track: Track
  microphone: MicrophoneCheck
  accessibility: AccessibilityPermission
  languages: string[]
  setLanguages: (codes: string[]) => void
}

export function SetupStep(props: SetupStepProps) {
  const { phase, microphone, languages, setLanguages } = props
  // The default covers the three microphone phases. The connected badge belongs to `mic-check`
  // alone.
  let picture: ReactNode = <LevelCard microphone={microphone} showsConnected={phase === 'mic-check'} />
  if (phase === 'languages') picture = <LanguageSuggestionCard value={languages} onChange={setLanguages} />
  if (phase === 'accessibility') picture = <MockSettingsWindow />
  return (
    <StepLayout {...useSetupContent(props)}>
      <Stage className={phase === 'accessibility' ? 'max-w-172 pt-16' : 'pt-16'}>{picture}</Stage>
      <ContactSupport />
    </StepLayout>
  )
}

/**
 * Builds the texts and actions for the current phase. The hooks run ahead of the switch, whatever
 * the phase, because React needs them in the same order on each render.
 */
function useSetupContent({ phase, goTo, track, microphone, accessibility, languages }: SetupStepProps): StepContent {
  const { t } = useTranslation('onboardingLite', { keyPrefix: 'lite.setup' })
  const { status, requestAccess } = microphone
  const { openSystemMicrophoneSettings, openSystemAudioSettings } = window.desktopAPI

  const opens = useSettingsOpener()
  // Confirming the permission is the end of the setup, so it leads on to the exercises.
  const accessibilityContent = useAccessibilityContent(accessibility, () => goTo({ step: 'howItWorks' }))
  // Both exits report what the microphone has heard. There is no summary if it has never been
  // opened successfully; then nothing is tracked, but the user still moves on.
  function leaveCheck(exited_via: 'continue' | 'troubleshoot') {
    const summary = microphone.getCheckSummary()
    if (summary) {
      const { detected, peakLevel, durationMs } = summary
      track('mic_check_result', {
        mic_level_detected: detected,
        mic_peak_level: peakLevel,
        mic_check_ms: durationMs,
        exited_via,
      })
    }
    goTo({ phase: exited_via === 'continue' ? 'languages' : 'mic-troubleshoot' })
  }
  async function checkAgain() {
    // `requestAccess` reports a failure by resolving to false and not by throwing, so the next
    // line runs in either case. A successful retry starts new statistics, so the later summary
    // covers only that attempt.
    await requestAccess()
    // After a failure this shows the permission screen, which says what is wrong and can be skipped.
    goTo({ phase: 'mic-check' })
  }
  // Shared by saving and skipping. Outside macOS there is no accessibility phase, so the setup
  // ends here.
  function leaveLanguages(action: string, fields?: Record<string, unknown>) {
    track(action, fields)
    goTo(isMac ? { phase: 'accessibility' } : { step: 'howItWorks' })
  }
  function saveLanguages() {
    // The value sent on is what `saveLanguageHints` returns, not the list from the props, so that
    // the receiver gets the result of the saving.
    sendSettingsUpdate('languageHints', saveLanguageHints(languages))
    leaveLanguages('languages_saved', { language_count: languages.length, languages })
  }

  const title = t('title')
  const isLoading = status === 'loading'
  // Goes past the microphone check without `leaveCheck`, so no check result is tracked.
  const skipMicrophone = { label: t('language.skip'), run: () => goTo({ phase: 'languages' }) }
  switch (phase) {
    case 'mic-permission':
      // After a refusal the main button opens the system settings, and asking again becomes a link
      // beside the one for skipping.
      if (status === 'denied') {
        return {
          title,
          description: t('micPermission.deniedDescription'),
          button: { label: t('micPermission.openSettingsButton'), run: opens(openSystemMicrophoneSettings) },
          links: [{ label: t('troubleshoot.checkAgainButton'), run: requestAccess }, skipMicrophone],
        }
      }
      // The button is disabled while a request runs, since a further call would abort that request
      // and start over. The link for skipping appears only after an error; in other cases the
      // spread of false adds nothing.
      return {
        title,
        description: t('micPermission.description'),
        button: {
          label: t(isLoading ? 'micPermission.requesting' : 'micPermission.button'),
          run: requestAccess,
          disabled: isLoading,
        },
        ...(status === 'error' && { error: t('micPermission.failed'), links: [skipMicrophone] }),
      }
    case 'mic-check':
      return {
        title,
        description: t('micCheck.description'),
        button: { label: t('micCheck.button'), run: () => leaveCheck('continue') },
        links: [{ label: t('micCheck.secondaryLink'), run: () => leaveCheck('troubleshoot') }],
      }
    // The two cards open system settings and leave the phase unchanged; only the main button leads
    // out of it, after a new request.
    case 'mic-troubleshoot':
      return {
        title: t('troubleshoot.title'),
        description: t('troubleshoot.description'),
        details: (
          <div className="grid gap-2">
            <HelpCard label={t('troubleshoot.permissionsButton')} onClick={opens(openSystemMicrophoneSettings)}>
              {t('troubleshoot.permissionsHelp')}
            </HelpCard>
            <HelpCard label={t('troubleshoot.audioButton')} onClick={opens(openSystemAudioSettings)}>
              {t('troubleshoot.audioHelp')}
            </HelpCard>
          </div>
        ),
        button: { label: t('troubleshoot.checkAgainButton'), run: checkAgain, disabled: isLoading },
      }
    case 'languages':
      // Skipping saves nothing, even if chips were chosen, and is tracked under a name of its own.
      return {
        title: t('language.title'),
        description: t('language.description'),
        button: { label: t('language.button'), run: saveLanguages },
        links: [{ label: t('language.skip'), run: () => leaveLanguages('languages_skipped') }],
      }
    case 'accessibility':
      return accessibilityContent
  }
}

/**
 * A button that is a whole card, with the help text as its child. The arrow marks that it leads
 * out of the application.
 */
const HelpCard = ({ label, onClick, children }: { label: string; onClick: () => void; children: string }) => (
  <button
    type="button"
    onClick={onClick}
    className="flex gap-3 rounded-xl border bg-surface p-4 text-left transition-colors hover:border-accent/50"
  >
    <span className="grid flex-1 gap-0.5">
      <span className="font-medium">{label}</span>
      <span className="text-[0.8125rem] text-muted">{children}</span>
    </span>
    <ArrowUpRight className="mt-0.5 size-4 shrink-0 text-muted" />
  </button>
)

function ContactSupport() {
  const { t } = useTranslation('onboardingLite')
  const { openFeedbackDialog } = useContext(FeedbackDialogContext)
  // The row is rendered even without a webhook URL, so the layout keeps its height when the button
  // is left out.
  return (
    <div className="flex h-14 shrink-0 justify-end p-3">
      {FEEDBACK_WEBHOOK_URL && (
        <Button
          variant="ghost"
          size="sm"
          className="text-muted hover:text-text"
          onClick={() => openFeedbackDialog({ category: 'support' })}
        >
          <LifeBuoy />
          {t('lite.navigation.contactSupport')}
        </Button>
      )}
    </div>
  )
}
