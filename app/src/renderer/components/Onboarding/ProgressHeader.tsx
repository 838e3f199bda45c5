/*
 * Shows the position in the onboarding twice within the window's title bar: as a list with the
 * current step highlighted, and as a thin bar along the lower edge. Both follow from the `step`
 * property and the shared list of steps, so a change to that list reaches labels and bar together.
 */
import { ChevronRight } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { Logo } from '../layout/Logo'
import { WindowTitleBar } from '../layout/WindowTitleBar'
import { Progress } from '../ui/Progress'
import { ONBOARDING_PROGRESS_STEPS, type Place } from './onboardingViews'

/** The title bar with the three steps in it. */
export function ProgressHeader({ step }: { step: Place['step'] }) {
  const { t } = useTranslation('onboardingLite', { keyPrefix: 'lite' })
  // Counts the current step as reached: the first of three fills a third of the bar, the last one
  // all of it.
  const reached = ONBOARDING_PROGRESS_STEPS.indexOf(step) + 1
  return (
    <div className="relative shrink-0 pb-0.5">
      <WindowTitleBar>
        <span className="pl-2 max-md:hidden">
          <Logo />
        </span>
        <ol className="flex gap-3 text-[0.6875rem] font-semibold tracking-wider text-muted md:absolute md:left-1/2 md:-translate-x-1/2">
          {ONBOARDING_PROGRESS_STEPS.map((id, index) => (
            <li
              key={id}
              aria-current={id === step ? 'step' : undefined}
              className="flex items-center gap-3 whitespace-nowrap aria-[current]:text-accent-text"
            >
              {index > 0 && <ChevronRight className="size-3.5 text-muted/50" />}
              {t(`topSteps.${id}`)}
            </li>
          ))}
        </ol>
        <Progress
          aria-label={t('navigation.progress')}
          value={(100 * reached) / ONBOARDING_PROGRESS_STEPS.length}
          className="absolute inset-x-0 bottom-0 h-0.5 rounded-none"
          indicatorClassName="duration-500"
        />
      </WindowTitleBar>
    </div>
  )
}
