/*
 * Explains in three illustrated steps how to choose a language on the floating button, then hands
 * over to the exercise through onStart. The pictures are the real components, rendered inside
 * previews with fixed props and callbacks that do nothing, so they follow changes to those
 * components. Spanish is the selected entry in step two and the language on the button in step
 * three, which makes the steps read as one sequence. The only state is whether the user has
 * noticed the start button.
 */
import { ArrowRight, Move } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { isMac } from '../../../../shared/operatingSystem'
import { useProviderMode } from '../../../hooks/useProviderMode'
import { MicrophoneFloatingButton } from '../../../microphone/MicrophoneFloatingButton'
import { PromptLanguageList } from '../../../promptDropdown/PromptLanguageList'
import { Button } from '../../ui/Button'
import { HelpPopover } from '../../ui/HelpPopover'
import { StageCard } from '../StepLayout'
import { InertPreview, Pointer, PreviewFrame, TutorialStep } from '../TutorialStep'

/**
 * Step two preselects "es", so that code has to stay in this list for the selection to be visible
 * among the recent languages.
 */
const DEMO_LANGUAGES = ['es', 'en', 'fr']
/**
 * Fills the callbacks that the pictured components take, so that a preview changes no setting.
 */
const nothing = () => {}

/** How to pick a language on the floating button, pictured with that button's own components. */
export function TranslationTutorial({ onStart }: { onStart: () => void }) {
  const { t } = useTranslation('onboardingLite', { keyPrefix: 'lite.demos.translation' })
  // The menu's own translations are used so that the help text in step three names the entry with
  // the same words as the real menu.
  const { t: menuText } = useTranslation('promptDropdown', { keyPrefix: 'languageSelection' })
  // The entry's name depends on the provider mode: cloud gives the noTranslation label, any other
  // mode the detect label. The result is inserted into step3Help as entry.
  const offEntry = menuText(useProviderMode() === 'cloud' ? 'noTranslation' : 'detect')
  // The start button hops after 1.5 seconds to draw attention, unless the user prefers reduced
  // motion. The first hover or keyboard focus sets this to true, and nothing sets it back, so the
  // hopping ends for as long as the tutorial is mounted.
  const [isNoticed, setNoticed] = useState(false)
  return (
    <StageCard className="relative flex min-h-130 flex-col">
      <div className="flex items-center justify-between gap-4 px-5 py-4">
        <h2 className="text-base font-semibold tracking-tight text-balance">{t('tutorial.title')}</h2>
        <Button
          className={isNoticed ? undefined : '[animation-delay:1500ms] motion-safe:animate-hop'}
          onPointerEnter={() => setNoticed(true)}
          onFocus={() => setNoticed(true)}
          onClick={onStart}
        >
          {t('startButton')}
          <ArrowRight />
        </Button>
      </div>
      <ol className="my-auto grid gap-3 px-5">
        <TutorialStep number={1} text={t('tutorial.step1')} stageHeight={64}>
          <InertPreview>
            <MicrophoneFloatingButton isHovered onAskChipClick={nothing} />
            <Pointer className="top-5.5 left-4.5" />
          </InertPreview>
        </TutorialStep>
        <TutorialStep number={2} text={t('tutorial.step2')} stageHeight={144}>
          <InertPreview>
            <PreviewFrame className="py-2">
              <PromptLanguageList
                selectedLanguage="es"
                recentLanguageCodes={DEMO_LANGUAGES}
                handleLanguageSelect={nothing}
                maxHeight={72}
              />
            </PreviewFrame>
          </InertPreview>
        </TutorialStep>
        <TutorialStep
          number={3}
          stageHeight={64}
          text={
            <>
              {t('tutorial.step3')}{' '}
              <HelpPopover
                label={t('tutorial.step3HelpLabel')}
                side="top"
                docs="core/floating-mic-button#choose-a-language"
                triggerClassName="-my-1 align-middle"
                contentClassName="max-w-xs"
              >
                {t('tutorial.step3Help', { entry: offEntry })}
              </HelpPopover>
            </>
          }
        >
          <InertPreview>
            <MicrophoneFloatingButton language="es" />
          </InertPreview>
        </TutorialStep>
      </ol>
      <p className="px-5 py-3 text-xs text-muted">
        {t(isMac ? 'tutorial.previewNoteMac' : 'tutorial.previewNoteWindows')}
      </p>
      <p className="flex gap-2.5 border-t bg-canvas px-5 py-3 text-[0.8125rem] text-muted">
        <Move className="mt-0.5 size-4 shrink-0 text-accent-text" />
        <span>
          <strong className="font-semibold text-text">{t('moveTip.title')}</strong> {t('moveTip.body')}
        </span>
      </p>
    </StageCard>
  )
}
