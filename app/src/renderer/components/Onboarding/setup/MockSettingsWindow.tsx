/*
 * Draws an imitation of the macOS settings window in which a switch keeps turning itself on and
 * off. A timer flips one piece of state, and the switch and the text alternative both follow it.
 * Nothing in it reacts to clicks or reads the real permission.
 */
import {
  Bell,
  Bluetooth,
  ChevronLeft,
  ChevronRight,
  Contrast,
  Globe,
  Hand,
  Hourglass,
  Moon,
  Search,
  Settings,
  Volume2,
  Wifi,
} from 'lucide-react'
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import mark from '../../../../../assets/logo.svg'
import { StageCard } from '../StepLayout'

/**
 * Milliseconds between two flips, so a full round of off and on takes 5.6 seconds.
 */
const FLIP_MS = 2800

/** A picture of another program, hence its own colours and its English words. */
const BLUE = '#0a7aff'
/**
 * The colours also serve as React keys, so they must differ from each other.
 */
const WINDOW_BUTTONS = ['#ff5f57', '#febc2e', '#28c840']
/**
 * The last entry is the one drawn as selected, through the `last:` classes below, so Privacy &
 * Security has to stay at the end. The names serve as React keys and must be unique. `as const`
 * keeps each entry a tuple, so that its icon can be rendered as a component.
 */
const SECTIONS = [
  ['Wi-Fi', Wifi, BLUE],
  ['Bluetooth', Bluetooth, BLUE],
  ['Network', Globe, BLUE],
  ['Notifications', Bell, '#ff453a'],
  ['Sound', Volume2, '#ff375f'],
  ['Focus', Moon, '#5e5ce6'],
  ['Screen Time', Hourglass, '#5e5ce6'],
  ['General', Settings, '#8e8e93'],
  ['Appearance', Contrast, '#1c1c1e'],
  ['Privacy & Security', Hand, '#3d9bff'],
] as const

/** Shows which switch to turn on in the Accessibility settings of macOS. */
export function MockSettingsWindow() {
  // Used only for the text alternative; the words inside the picture stay untranslated.
  const { t } = useTranslation('onboardingLite', { keyPrefix: 'lite.demos.accessibility' })
  const [isOn, setOn] = useState(false)
  useEffect(() => {
    // The flip is computed from the previous value, so the effect needs no dependency on `isOn`
    // and one timer lasts until unmounting.
    const timer = setInterval(() => setOn((wasOn) => !wasOn), FLIP_MS)
    return () => clearInterval(timer)
  }, [])

  // As an `img`, the whole window is announced as one picture with a label for the current frame.
  // The knob's offset follows from the sizes: a track of 26 px less 1 px of padding on both sides
  // leaves 24, and less the knob's 13 that makes 11. Changing one of these sizes means changing
  // the offset too.
  return (
    <StageCard
      role="img"
      aria-label={t(isOn ? 'frame2Alt' : 'frame1Alt')}
      className="flex aspect-640/460 min-h-92 w-full cursor-default rounded-xl text-xs"
    >
      <div className="w-[195px] shrink-0 border-r bg-[#ececee] p-2.5">
        <div className="flex gap-2 p-1.5">
          {WINDOW_BUTTONS.map((background) => (
            <span key={background} className="size-3 rounded-full" style={{ background }} />
          ))}
        </div>
        <div className="my-2.5 flex h-6.5 items-center gap-1.5 rounded-md bg-black/6 px-2 text-muted">
          <Search className="size-3" />
          Search
        </div>
        {SECTIONS.map(([name, Icon, background]) => (
          <div key={name} className="flex h-7 items-center gap-2 rounded-md px-1.5 last:bg-[#0a7aff] last:text-white">
            <span className="grid size-5 place-content-center rounded-[5px] text-white" style={{ background }}>
              <Icon className="size-3" />
            </span>
            {name}
          </div>
        ))}
      </div>
      <div className="min-w-0 flex-1 px-4">
        <div className="flex h-11 items-center gap-2 text-[0.8125rem] font-semibold">
          <ChevronLeft className="-ml-1 size-4 text-muted" />
          <ChevronRight className="size-4 text-muted/40" />
          Accessibility
        </div>
        <div className="divide-y rounded-lg border bg-black/2">
          <p className="p-3 text-muted">Allow the applications below to control your computer.</p>
          <div className="flex items-center gap-2.5 px-3 py-2.5 font-medium">
            <img src={mark} alt="" className="size-6" draggable={false} />
            Vudedir
            <span
              className="ml-auto h-[15px] w-[26px] rounded-full p-px transition-colors duration-200"
              style={{ background: isOn ? BLUE : '#d6d6d9' }}
            >
              <span
                className="block size-[13px] rounded-full bg-white shadow-sm transition-[translate] duration-200"
                style={{ translate: isOn ? 11 : 0 }}
              />
            </span>
          </div>
          <div className="flex gap-4 px-3 py-1 text-muted">
            <span>+</span>
            <span>—</span>
          </div>
        </div>
      </div>
    </StageCard>
  )
}
