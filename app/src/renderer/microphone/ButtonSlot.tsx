/*
 * Draws one small button beside the pill by looking up its classes and optional icon in a single
 * table. A look with an icon is a working control; one without is disabled and hidden from
 * assistive technology. The caller's classes are merged with those of the look, and the look wins
 * a conflict.
 */
import { Check, Globe, type LucideIcon, PencilLine, X } from 'lucide-react'
import { twMerge } from 'tailwind-merge'
import { ButtonPiece, dotClasses } from './ButtonPiece'
import type { ButtonLook } from './buttonLook'

type SlotLook = ButtonLook['left'] | ButtonLook['right']

const chipClasses = 'h-7 w-8 rounded-lg hover:border-accent-text'
const actionClasses =
  'size-7 rounded-lg hover:size-9 hover:rounded-[10px] hover:border-(--tint) hover:bg-[color-mix(in_oklab,var(--tint)_25%,var(--color-surface))] hover:text-(--tint)'

/**
 * Leaving out `Icon` is what makes a slot inert. The `mx-0` in `none` replaces a margin from the
 * caller such as `mr-2`, because `twMerge` lets the later class win, so an empty slot takes no
 * room.
 */
const looks: Record<SlotLook, { classes: string; Icon?: LucideIcon }> = {
  none: { classes: 'mx-0 size-0 border-0 opacity-0' },
  dot: { classes: dotClasses },
  language: { classes: chipClasses, Icon: Globe },
  ask: { classes: chipClasses, Icon: PencilLine },
  cancel: { classes: `${actionClasses} [--tint:var(--color-danger-text)]`, Icon: X },
  confirm: { classes: `${actionClasses} [--tint:var(--color-success-text)]`, Icon: Check },
}

interface ButtonSlotProps {
  look: SlotLook
  name?: string
  /** Shown instead of the icon. */
  text?: string
  onClick?: () => void
  className: string
}

/** The slot beside the pill: a control, a dot or nothing. */
export function ButtonSlot({ look, name, text, onClick, className }: ButtonSlotProps) {
  // Without an icon `text` is not drawn either, even if it was passed. The span below is keyed by
  // the look, so a change from `language` to `cancel` mounts a new one and replays the fade-in.
  const { classes, Icon } = looks[look]
  return (
    <ButtonPiece
      type="button"
      disabled={!Icon}
      aria-label={name}
      aria-hidden={!Icon}
      onClick={onClick}
      className={twMerge(className, classes)}
    >
      {Icon && (
        <span key={look} className="animate-fade-in text-[11px] font-semibold">
          {text ?? <Icon className="size-3.5" />}
        </span>
      )}
    </ButtonPiece>
  )
}
