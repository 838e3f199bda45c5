/*
 * Draws a still picture of a notification with the app's logo, a title, a time and a body, and
 * puts a hint below it.
 */
import { useTranslation } from 'react-i18next'
import mark from '../../../../../assets/logo.svg'
import { StageCard } from '../StepLayout'

export function NotificationMockup() {
  // The title and body use the same keys as the sample that the Notifications screen sends, so
  // picture and notification match.
  const { t } = useTranslation('onboardingLite', { keyPrefix: 'lite.notifications' })
  return (
    <div className="mx-auto grid max-w-sm gap-5">
      <StageCard className="flex items-center gap-3 p-4">
        <img src={mark} alt="" className="size-10" draggable={false} />
        <div className="grid flex-1 grid-cols-[1fr_auto] items-baseline gap-x-3 text-[0.8125rem]">
          <p className="font-semibold">{t('sampleTitle')}</p>
          <p className="text-xs text-muted">{t('mockupTime')}</p>
          <p className="col-span-2">{t('sampleBody')}</p>
        </div>
      </StageCard>
      <p className="text-center text-[0.8125rem] text-balance text-muted">{t('mockupHint')}</p>
    </div>
  )
}
