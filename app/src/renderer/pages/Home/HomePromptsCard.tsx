/*
 * Renders the Home card for prompts from two settings read through useSetting: whether prompts are
 * on, and the list of them. While they are off, only the header and the switch are drawn; the
 * button to the prompts page and the chips mount once they are on. Clicks write through
 * switchPrompts and setActivePrompt, and no component here keeps a copy in local state, so the
 * settings decide what is shown.
 */
import { WandSparkles } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { getEnableGpt, getPrompts, setActivePrompt } from '../../../services/settings/gptSettings'
import { switchPrompts } from '../../../services/settings/promptSelection'
import { Button } from '../../components/ui/Button'
import { Card } from '../../components/ui/Card'
import { HelpPopover } from '../../components/ui/HelpPopover'
import { Label } from '../../components/ui/Label'
import { Switch } from '../../components/ui/Switch'
import { useSetting } from '../../hooks/useSetting'

/** Switches prompts on or off, and chooses the active one. */
export function HomePromptsCard() {
  const { t } = useTranslation('homePrompts', { keyPrefix: 'promptToggle' })
  const navigate = useNavigate()
  // Drives the label, the switch and both conditional parts, so these cannot disagree within a
  // render.
  const isOn = useSetting(getEnableGpt)
  return (
    <Card className="grid gap-3 px-5 py-4">
      <div className="flex flex-wrap items-center gap-3">
        <PromptsCardHeader />
        {isOn && (
          <Button variant="outline" size="sm" onClick={() => navigate('/prompts')}>
            {t('managePrompts')}
          </Button>
        )}
        <div className="flex items-center gap-2">
          <Label htmlFor="gpt-toggle">{t(isOn ? 'enabled' : 'disabled')}</Label>
          <Switch
            id="gpt-toggle"
            aria-describedby="prompts-card-label"
            checked={isOn}
            onCheckedChange={switchPrompts}
          />
        </div>
      </div>
      {isOn && <PromptChips />}
    </Card>
  )
}

/**
 * The id on its label paragraph is the one the switch in HomePromptsCard names in
 * aria-describedby. Change both together, or the switch loses its description.
 */
function PromptsCardHeader() {
  const { t } = useTranslation('homePrompts', { keyPrefix: 'workspace' })
  return (
    <div className="flex min-w-64 flex-1 items-center gap-3">
      <div className="grid size-10 shrink-0 place-content-center rounded-xl bg-accent/10 text-accent-text">
        <WandSparkles className="size-5" />
      </div>
      <div>
        <div className="flex items-center gap-0.5">
          <p id="prompts-card-label" className="text-xs font-medium text-accent-text">
            {t('label')}
          </p>
          <HelpPopover
            label={t('tooltipTitle')}
            docs="core/prompts"
            align="start"
            triggerClassName="-my-1"
            iconClassName="size-3.5"
          >
            <p className="font-medium">{t('tooltipTitle')}</p>
            <p>{t('tooltipDescription')}</p>
            <ul>
              <li>{t('examples.workEmail')}</li>
              <li>{t('examples.professionalWriter')}</li>
              <li>{t('examples.customPrompts')}</li>
            </ul>
          </HelpPopover>
        </div>
        <h2 className="text-base font-semibold tracking-tight">{t('header')}</h2>
      </div>
    </div>
  )
}

/**
 * Puts a default chip with the id null before the prompts. A click hands the chip's id to
 * setActivePrompt, so the default chip passes null, meaning no prompt of the list.
 */
function PromptChips() {
  const { t } = useTranslation('homePrompts')
  // Only an explicit false hides a prompt; one whose isVisible is undefined still gets a chip.
  const prompts = useSetting(getPrompts).filter(({ isVisible }) => isVisible !== false)
  // Searches the visible prompts only. If the active prompt is hidden, the result is null and the
  // default chip appears pressed. If several are active, the first one counts.
  const activeId = prompts.find(({ isActive }) => isActive)?.id ?? null
  return (
    <div className="flex flex-wrap gap-1.5">
      {[{ id: null, name: t('promptSelector.defaultLabel') }, ...prompts].map(({ id, name }) => (
        <Button
          key={id}
          variant={id === activeId ? 'default' : 'outline'}
          size="sm"
          aria-pressed={id === activeId}
          className="h-7 max-w-56 rounded-full border aria-pressed:border-transparent"
          onClick={() => setActivePrompt(id)}
        >
          <span className="truncate">{name}</span>
        </Button>
      ))}
    </div>
  )
}
