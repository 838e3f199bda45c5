/*
 * Supplies the scrolling list, the rows and the heading that the submenu's lists are built from.
 * `ChoiceList` finds the chosen row through the `aria-selected` attribute that `ChoiceRow` sets,
 * so the two depend on each other without sharing props or state.
 */
import { Check } from 'lucide-react'
import { type ComponentProps, type ReactNode, useLayoutEffect, useRef } from 'react'
import { twMerge } from 'tailwind-merge'
import './ChoiceList.css'

/** A single-choice list in the submenu. The chosen row is scrolled into view when the list appears. */
export function ChoiceList({ className, ...props }: ComponentProps<'div'>) {
  const list = useRef<HTMLDivElement>(null)
  // A layout effect runs before the browser paints, so the list never shows at the top first and
  // then jumps. It runs once, so later choices or filtering don't move the list.
  useLayoutEffect(() => {
    const chosen = list.current?.querySelector<HTMLElement>('[aria-selected="true"]')
    if (!list.current || !chosen) return
    const { clientHeight } = list.current
    // `offsetTop` is measured from the list itself only because the list has the class `relative`.
    const { offsetTop, offsetHeight } = chosen
    // A row that already fits in the first screenful leaves the list at the top; any other is
    // centred. With a list 186 high and a row 28 high at 400, `scrollTop` becomes 400 - 79 = 321.
    if (offsetTop + offsetHeight > clientHeight) list.current.scrollTop = offsetTop - (clientHeight - offsetHeight) / 2
  }, [])
  return (
    <div
      ref={list}
      role="listbox"
      {...props}
      className={twMerge('choice-list custom-scrollbar relative flex flex-col gap-1 overflow-y-auto', className)}
    />
  )
}

/**
 * Defined outside the component so that the ref stays the same function between renders. React
 * then calls it when a row becomes marked, not on each render, and `nearest` leaves a row that is
 * already in view where it is.
 */
const showRow = (row: HTMLElement | null) => row?.scrollIntoView({ block: 'nearest' })

interface ChoiceRowProps {
  id?: string
  isChosen: boolean
  /** Highlighted with the arrow keys while the search field keeps the focus. */
  isMarked?: boolean
  onChoose: () => void
  description?: string
  children: ReactNode
}

/**
 * `data-marked` has to be absent, not false, on other rows: React would write out
 * `data-marked="false"`, and the `data-marked:` styles match on the attribute's presence.
 */
export const ChoiceRow = ({ id, isChosen, isMarked, onChoose, description, children }: ChoiceRowProps) => (
  <button
    ref={isMarked ? showRow : undefined}
    type="button"
    role="option"
    id={id}
    aria-selected={isChosen}
    data-marked={isMarked || undefined}
    onClick={onChoose}
    className="flex min-h-7 shrink-0 items-center gap-2 rounded-lg px-2 py-1 text-left text-[0.8125rem] select-none hover:bg-marked data-marked:bg-marked data-marked:ring-1 data-marked:ring-accent data-marked:ring-inset focus-visible:bg-marked focus-visible:ring-1 focus-visible:ring-accent focus-visible:ring-inset aria-selected:bg-marked aria-selected:font-medium"
  >
    <span className="min-w-0 flex-1">
      <span className="block truncate leading-4">{children}</span>
      {description && <span className="block text-xs leading-4 font-normal text-muted">{description}</span>}
    </span>
    {isChosen && <Check className="size-4 shrink-0 text-accent-text" />}
  </button>
)

export const ChoiceHeading = (props: ComponentProps<'h2'>) => (
  <h2 {...props} className="flex h-[34px] shrink-0 items-center px-2 text-xs font-medium text-muted" />
)
