import { styled } from '../components/ui/styled'

/** What the floating button is made of: dark pieces that change their size smoothly, seen on any ground. */
export const ButtonPiece = styled(
  'button',
  'flex shrink-0 items-center justify-center overflow-hidden border border-white/14 bg-surface shadow-sm shadow-black/40 transition-[width,height,margin,border-radius,background-color,border-color,color,opacity] duration-200',
)

/** A piece at rest. */
export const dotClasses = 'size-2.5 rounded-[3px] border-white/40'
