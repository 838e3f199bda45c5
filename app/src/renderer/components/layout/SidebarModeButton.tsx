/*
 * Draws the icon button that names the provider mode in its tooltip and accessible label, and
 * opens the providers page on a click. For the cloud mode the label also tells the region. While
 * the sidebar is collapsed on a wide window, the logo takes the place of the mode icon.
 */
import { Cloud, Globe, KeyRound, Laptop } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import mark from '../../../../assets/logo.svg'
import type { ProviderMode } from '../../../services/providers'
import { getKeptRegion } from '../../../services/settings/cloudSettings'
import { useAuthController } from '../../runtime/useAuthController'
import { buttonClasses } from '../ui/Button'
import { useSidebarState } from '../ui/SidebarProvider'
import { Tooltip, TooltipContent, TooltipProvider, TooltipTrigger } from '../ui/Tooltip'
import { isEuRegion } from './region'

/**
 * The `cloud` entry serves the global region; the EU region gets its own icon below.
 */
const icons = { cloud: Globe, local: Laptop, 'bring-your-key': KeyRound }

/** Shows the service mode and links to the page that changes it. */
export function SidebarModeButton({ mode }: { mode: ProviderMode }) {
  const { t } = useTranslation('providers')
  const navigate = useNavigate()
  const { profile } = useAuthController()
  const { state, isMobile } = useSidebarState()

  // `||` also skips an empty preference, so the kept region is used then too. With neither set,
  // the region counts as global.
  const isInEu = isEuRegion(profile?.region_preference || getKeptRegion() || '')
  const region = isInEu ? ' (EU)' : ' (Global)'
  const label = t(`modes.${mode}.title`) + (mode === 'cloud' ? region : '')
  const Icon = mode === 'cloud' && isInEu ? Cloud : icons[mode]
  return (
    <TooltipProvider delayDuration={750} skipDelayDuration={0} disableHoverableContent>
      <Tooltip>
        <TooltipTrigger
          aria-label={t('sidebarMode.change', { mode: label })}
          onClick={() => navigate('/providers')}
          className={buttonClasses({ variant: 'ghost', size: 'icon' })}
        >
          {state === 'collapsed' && !isMobile ? <img src={mark} alt="Vudedir" className="size-6" /> : <Icon />}
        </TooltipTrigger>
        <TooltipContent side="right" sideOffset={8}>
          {label}
        </TooltipContent>
      </Tooltip>
    </TooltipProvider>
  )
}
