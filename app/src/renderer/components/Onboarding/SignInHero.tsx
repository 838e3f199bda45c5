/*
 * Fills the right side of the sign-in screen with a decorative panel. The picture is positioned
 * absolutely to cover the whole panel, and the translated headline and subheadline are drawn over
 * it. The panel is hidden below the `lg` width, so nothing essential belongs here.
 */
import { useTranslation } from 'react-i18next'
import picture from '../../assets/auth-page-hero.svg'

/** What the application does, in two lines and a picture. */
export function SignInHero() {
  const { t } = useTranslation('onboardingLite', { keyPrefix: 'lite.account' })
  return (
    <aside className="relative mr-3 mb-3 hidden flex-1 overflow-hidden rounded-2xl text-white select-none lg:block">
      <img
        src={picture}
        alt={t('heroAlt')}
        draggable={false}
        className="absolute inset-0 size-full object-cover object-bottom"
      />
      <div className="relative grid gap-4 p-12">
        <p className="text-4xl/11 font-semibold tracking-tight">
          <span className="block text-white/65">{t('headlinePrimary')}</span>
          {t('headlineSecondary')}
        </p>
        <p className="text-lg text-white/80">{t('subheadline')}</p>
      </div>
    </aside>
  )
}
