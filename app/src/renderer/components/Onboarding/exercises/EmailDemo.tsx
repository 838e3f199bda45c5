/*
 * Imitates an email window in which the user dictates a message. The recipient and subject are
 * fixed translated texts, and the body is the one place to write. Text arriving there, typed or
 * dictated, reports the exercise as complete.
 */
import { Mail } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { StageCard } from '../StepLayout'
import { PracticeField, usePracticeFocus } from './PracticeField'

/**
 * `onComplete` runs on each change that leaves more than white space in the field, so the caller
 * has to accept repeated calls. An empty `firstName` selects the placeholder without a name, which
 * avoids a gap in the greeting.
 */
export function EmailDemo({ firstName, onComplete }: { firstName: string; onComplete: () => void }) {
  const { t } = useTranslation('onboardingLite', { keyPrefix: 'lite.demos.gmail' })
  const field = usePracticeFocus()
  return (
    <StageCard>
      <h2 className="flex items-center gap-2 border-b bg-canvas px-5 py-3 font-semibold">
        <Mail className="size-4 text-accent-text" />
        {t('title')}
      </h2>
      <dl className="mx-5 grid grid-cols-[auto_1fr]">
        {(['recipient', 'subject'] as const).map((row) => (
          <div key={row} className="col-span-2 grid grid-cols-subgrid gap-4 border-b py-3">
            <dt className="text-muted">{t(`${row}Label`)}</dt>
            <dd>{t(`${row}Value`)}</dd>
          </div>
        ))}
      </dl>
      <PracticeField
        ref={field}
        aria-label={t('title')}
        placeholder={firstName ? t('placeholderWithName', { name: firstName }) : t('placeholder')}
        className="h-68 px-5 py-4 text-[0.9375rem]/6.5"
        onChange={({ target }) => target.value.trim() && onComplete()}
      />
    </StageCard>
  )
}
