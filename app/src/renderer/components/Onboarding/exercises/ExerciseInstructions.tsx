/*
 * Supplies the instructions shown beside the exercises. The dictation exercises share two numbered
 * steps for starting and stopping, the ask exercise has its own points, and the email exercise
 * adds a field for the first name. The wording follows the hotkeys that are passed in, so the text
 * names the keys the user actually has.
 */
import { MessageCircleQuestionMark, PencilLine } from 'lucide-react'
import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { hotkeyText } from '../../../i18n/hotkeyText'
import { DictationKey, Keycap } from '../../ui/Keycap'
import { TextField } from '../../ui/TextField'
import type { OnboardingExercise } from '../onboardingViews'
import type { FirstName } from '../useFirstName'
import type { TutorialHotkeys } from '../useTutorialHotkeys'

/**
 * The mark is hidden from screen readers, because the list around it already conveys the number or
 * the bullet.
 */
const Point = ({ mark, children }: { mark: ReactNode; children: ReactNode }) => (
  <li className="flex gap-3 text-[0.9375rem]/6.5 text-muted">
    <span
      aria-hidden
      className="grid size-6.5 shrink-0 place-content-center rounded-full bg-accent/12 text-xs font-semibold text-accent-text [&_svg]:size-3.5"
    >
      {mark}
    </span>
    <span className="text-pretty">{children}</span>
  </li>
)

interface StartStopStepsProps {
  /**
   * `ask` is left out because it is explained by `AskPoints`, and the name of the exercise becomes
   * part of the text keys below.
   */
  exercise: Exclude<OnboardingExercise, 'ask'>
  hotkeys: TutorialHotkeys
}

/**
 * Each step is pieced together around the key. For `email` with a double tap, the first step reads
 * `content.email.startBefore`, the key, then `content.email.startAfter`; without the double tap,
 * the shared `steps.press` replaces the first part. A new exercise therefore needs all four texts.
 */
export function StartStopSteps({ exercise, hotkeys }: StartStopStepsProps) {
  const { t } = useTranslation('onboardingLite', { keyPrefix: 'lite.learn' })
  return (
    <ol className="grid gap-4">
      {(['start', 'stop'] as const).map((step, index) => (
        <Point key={step} mark={index + 1}>
          <strong className="font-semibold text-text">{t(`steps.${step}`)}</strong>{' '}
          {t(hotkeys.recordDoubleTap ? `content.${exercise}.${step}Before` : 'steps.press')}
          <DictationKey hotkey={hotkeys.record} />
          {t(`content.${exercise}.${step}After`)}
        </Point>
      ))}
    </ol>
  )
}

/**
 * Shows the double tap, the shortcut, or both joined by the word for "or". With neither, the
 * paragraph is left out and the two points remain.
 */
export function AskPoints({ hotkeys }: { hotkeys: TutorialHotkeys }) {
  const { t } = useTranslation('onboardingLite', { keyPrefix: 'lite' })
  return (
    <div className="grid gap-5">
      {(hotkeys.contextDoubleTap || hotkeys.prompt) && (
        <p className="text-[0.9375rem]/6.5 text-muted">
          {hotkeys.contextDoubleTap && (
            <>
              {t('finish.cheatsheet.doubleTap')} <Keycap hotkey={hotkeyText('Control')} />
              {hotkeys.prompt && ` ${t('learn.content.ask.orShortcut')} `}
            </>
          )}
          {hotkeys.prompt && <Keycap hotkey={hotkeys.prompt} />}
        </p>
      )}
      <ul className="grid gap-4">
        <Point mark={<PencilLine />}>{t('learn.content.ask.pointRewrite')}</Point>
        <Point mark={<MessageCircleQuestionMark />}>{t('learn.content.ask.pointAsk')}</Point>
      </ul>
    </div>
  )
}

/** The name is saved on Enter and when the field is left. */
export function FirstNameEditor({ firstName }: { firstName: FirstName }) {
  const { t } = useTranslation('onboardingLite', { keyPrefix: 'lite.learn.content.email' })
  // `source` picks the hint: `google` gives `nameHelp_google` and `email` gives `nameHelp_email`,
  // while other values get the plain `nameHelp`.
  const { text, source, type, commit } = firstName
  return (
    <form
      onBlur={commit}
      onSubmit={(event) => {
        // Without this, Enter would submit the form natively and reload the page in the middle of
        // the onboarding.
        event.preventDefault()
        // Leaving the field after Enter calls `commit` a second time for the same text, so it has
        // to bear being repeated.
        commit()
      }}
    >
      <TextField
        label={t('nameLabel')}
        placeholder={t('namePlaceholder')}
        hint={t(source === 'google' || source === 'email' ? `nameHelp_${source}` : 'nameHelp')}
        maxLength={30}
        value={text}
        onChange={type}
      />
    </form>
  )
}
