import { styled } from '../components/ui/styled'

/** One part of the floating button: a dark shape that resizes smoothly and is visible on any background. */
export const ButtonPiece = styled(
  'button',
  'flex shrink-0 items-center justify-center overflow-hidden border border-white/14 bg-surface shadow-sm shadow-black/40 transition-[width,height,margin,border-radius,background-color,border-color,color,opacity] duration-200',
)

/** The idle look of a part. */
export const dotClasses = 'size-2.5 rounded-[3px] border-white/40'
