import {
  type ComponentProps,
  createContext,
  type SetStateAction,
  useContext,
  useEffect,
  useEffectEvent,
  useState,
  useSyncExternalStore,
} from 'react'
import { twMerge } from 'tailwind-merge'
import { getSidebarOpen, saveSidebarOpen } from '../../../services/settings/appearanceSettings'
import { TooltipProvider } from './Tooltip'

interface SidebarState {
  state: 'expanded' | 'collapsed'
  open: boolean
  setOpen: (open: SetStateAction<boolean>) => void
  /** On a narrow window the sidebar is an overlay that opens on demand. */
  isMobile: boolean
  openMobile: boolean
  setOpenMobile: (open: SetStateAction<boolean>) => void
  toggleSidebar: () => void
}

const SidebarContext = createContext<SidebarState | null>(null)

export function useSidebarState(): SidebarState {
  const state = useContext(SidebarContext)
  if (!state) throw new Error('useSidebarState must be used inside a SidebarProvider.')
  return state
}

export function SidebarProvider({ style, className, children, ...props }: ComponentProps<'div'>) {
  const [open, keepOpen] = useState(getSidebarOpen)
  const [openMobile, setOpenMobile] = useState(false)
  const isMobile = useSyncExternalStore(followWidth, isNarrow)

  function setOpen(change: SetStateAction<boolean>) {
    const next = typeof change === 'function' ? change(open) : change
    keepOpen(next)
    try {
      saveSidebarOpen(next)
    } catch {
      // Harmless: the state is just not remembered at the next start.
    }
  }
  const toggleSidebar = () => (isMobile ? setOpenMobile : setOpen)((isOpen) => !isOpen)

  const onKey = useEffectEvent((event: KeyboardEvent) => {
    if (event.key !== 'b' || !(event.ctrlKey || event.metaKey)) return
    event.preventDefault()
    toggleSidebar()
  })
  useEffect(() => {
    const listener = (event: KeyboardEvent) => onKey(event)
    window.addEventListener('keydown', listener)
    return () => window.removeEventListener('keydown', listener)
  }, [])

  const state = open ? 'expanded' : 'collapsed'
  return (
    <SidebarContext value={{ state, open, setOpen, isMobile, openMobile, setOpenMobile, toggleSidebar }}>
      <TooltipProvider delayDuration={0}>
        <div
          {...props}
          className={twMerge('flex h-full', className)}
          style={
            { '--sidebar-width': '16rem', '--sidebar-width-icon': '3rem', ...style } as ComponentProps<'div'>['style']
          }
        >
          {children}
        </div>
      </TooltipProvider>
    </SidebarContext>
  )
}

const narrowWindow = () => window.matchMedia('(width < 48rem)')
const isNarrow = () => narrowWindow().matches

function followWidth(onChange: () => void) {
  const query = narrowWindow()
  query.addEventListener('change', onChange)
  return () => query.removeEventListener('change', onChange)
}
