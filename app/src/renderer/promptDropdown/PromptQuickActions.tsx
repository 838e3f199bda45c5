/*
 * Shows three toggle buttons in the prompt menu: formal style, casual style and agent mode. Their
 * state comes from the choices passed in, and a click calls `chooseStyle` or `switchAgentMode`
 * without changing anything here. When `canChooseStyle` refuses the current choices, all three are
 * dimmed and their tooltips give the reason instead of the usual hint.
 */
import { Bot, BriefcaseBusiness, Coffee } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { Tooltip, TooltipContent, TooltipProvider, TooltipTrigger } from '../components/ui/Tooltip'
import { canChooseStyle, chooseStyle, type PromptChoices, switchAgentMode } from './promptChoices'

/** Toggles for the styles and agent mode. A second click turns one off. */
export function PromptQuickActions(choices: PromptChoices) {
  const { t } = useTranslation('promptDropdown', { keyPrefix: 'quickActions' })
  const { styleMode, agentMode } = choices
  const disabled = !canChooseStyle(choices)
  const actions = [
    {
      icon: BriefcaseBusiness,
      label: t('formalLabel'),
      hint: t('formalMode'),
      isOn: styleMode === 'formal',
      // Both styles share the single value `styleMode`, so at most one of their buttons is on. A
      // click on formal while casual is on switches straight to formal, and a click while formal
      // is on passes undefined to clear it.
      toggle: () => chooseStyle(styleMode === 'formal' ? undefined : 'formal'),
    },
    {
      icon: Coffee,
      label: t('casualLabel'),
      hint: t('casualMode'),
      isOn: styleMode === 'casual',
      toggle: () => chooseStyle(styleMode === 'casual' ? undefined : 'casual'),
    },
    {
      icon: Bot,
      label: t('agentLabel'),
      hint: t('agentMode'),
      isOn: agentMode,
      toggle: () => switchAgentMode(!agentMode),
    },
  ]
  // The buttons use `aria-disabled` because a truly disabled button gets no focus and may get no
  // pointer events, so its tooltip could not explain why it is off. That attribute doesn't block
  // clicks, which is why the handler is left out as well.
  return (
    <TooltipProvider delayDuration={500} disableHoverableContent>
      <div className="grid h-11 grid-cols-3 gap-1 border-b pb-1.75">
        {actions.map(({ icon: Icon, label, hint, isOn, toggle }) => (
          <Tooltip key={label}>
            <TooltipTrigger
              aria-pressed={isOn}
              aria-disabled={disabled}
              onClick={disabled ? undefined : toggle}
              className="flex h-9 flex-col items-center justify-center gap-0.5 rounded-lg text-[0.6875rem] leading-3.5 text-muted select-none hover:bg-marked aria-disabled:cursor-not-allowed aria-disabled:opacity-50 aria-disabled:hover:bg-transparent aria-pressed:bg-marked aria-pressed:font-semibold aria-pressed:text-accent-text"
            >
              <Icon className="size-3.5" />
              {label}
            </TooltipTrigger>
            <TooltipContent side="bottom" sideOffset={8}>
              {disabled ? t('geminiOnlySuffix', { label }) : hint}
            </TooltipContent>
          </Tooltip>
        ))}
      </div>
    </TooltipProvider>
  )
}
