/*
 * Renders the setup steps as a card with the progress at the top and the steps in a collapsible
 * list below. It works out only the count and the percentage; the caller decides which steps exist
 * and which are completed. Each step's button navigates to that step's route, and a tick appears
 * when the caller passes new steps. Whether the list is open is left to Collapsible, which gets no
 * open state from here.
 */
import { Check, ChevronDown, type LucideIcon } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { twMerge } from 'tailwind-merge'
import { Button } from '../../components/ui/Button'
import { Card } from '../../components/ui/Card'
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from '../../components/ui/Collapsible'
import { Progress } from '../../components/ui/Progress'

export interface SetupStep {
  /**
   * Forms the translation keys as well as the React key: 'addApiKey' reads step.addApiKey.title,
   * .description and .actionLabel. A new id needs all three texts and must be unique in the list.
   */
  id: 'addApiKey' | 'dictate'
  /**
   * Shown until the step is completed, when a labelled check mark takes its place.
   */
  icon: LucideIcon
  /**
   * Changes the look only. The button of a completed step still works, so the user can return to
   * its settings.
   */
  completed: boolean
  /** The route where the step is done. */
  action: string
}

interface SetupChecklistProps {
  /**
   * Drawn in the given order. At least one step is required, because the percentage divides by the
   * length.
   */
  steps: SetupStep[]
  /** The double-tap key and the shortcut, as the descriptions name them. */
  keys: { key: string; hotkey: string }
  /**
   * Affects the dictate step alone: when false, its description is the one for pressing the
   * shortcut.
   */
  usesDoubleTap: boolean
}

export function SetupChecklist({ steps, keys, usesDoubleTap }: SetupChecklistProps) {
  const { t } = useTranslation('homeQuickStart')
  const navigate = useNavigate()
  // Feeds both the text and the bar. With one of two steps completed, the text gets 1 and 2, and
  // the bar Math.round(0.5 * 100) = 50.
  const done = steps.filter(({ completed }) => completed).length
  return (
    <Collapsible asChild>
      <Card>
        <div className="grid gap-1.5 px-5 py-4">
          <div className="flex items-center justify-between gap-3">
            <div>
              <p className="text-xs font-medium text-accent-text">{t('quickSetupLabel')}</p>
              <h2 className="text-base font-semibold tracking-tight">{t('kickoffTitle')}</h2>
            </div>
            <CollapsibleTrigger asChild>
              <Button
                variant="ghost"
                size="icon"
                aria-label={t('toggleGuide')}
                className="group -mr-2 size-8 text-muted"
              >
                <ChevronDown className="transition-transform group-data-[state=open]:rotate-180" />
              </Button>
            </CollapsibleTrigger>
          </div>
          <p className="flex justify-between text-xs text-muted">
            <span>{t('progressLabel')}</span>
            <span className="tabular-nums">{t('progressSteps', { completed: done, total: steps.length })}</span>
          </p>
          <Progress aria-label={t('progressLabel')} value={Math.round((done / steps.length) * 100)} />
        </div>
        <CollapsibleContent>
          <ol className="divide-y border-t">
            {steps.map(({ id, icon: Icon, completed, action }) => (
              <li key={id} className="flex items-center gap-3 px-5 py-3">
                <div
                  className={twMerge(
                    'grid size-8 shrink-0 place-content-center rounded-lg [&_svg]:size-4',
                    completed ? 'bg-success-text/12 text-success-text' : 'bg-accent/10 text-accent-text',
                  )}
                >
                  {completed ? <Check role="img" aria-label={t('stepComplete')} /> : <Icon />}
                </div>
                <div className="min-w-0 flex-1">
                  <h3 className="font-medium">{t(`step.${id}.title`)}</h3>
                  <p className="text-[0.8125rem] text-muted">
                    {t(
                      id === 'dictate' && !usesDoubleTap ? 'step.dictate.descriptionPress' : `step.${id}.description`,
                      keys,
                    )}
                  </p>
                </div>
                <Button variant={completed ? 'ghost' : 'outline'} size="sm" onClick={() => navigate(action)}>
                  {t(`step.${id}.actionLabel`)}
                </Button>
              </li>
            ))}
          </ol>
        </CollapsibleContent>
      </Card>
    </Collapsible>
  )
}
