import { MousePointer2 } from 'lucide-react'
import type { ReactNode } from 'react'
import { styled } from '../ui/styled'

interface TutorialStepProps {
  number: number
  text: ReactNode
  stageHeight: number
  /** The picture. */
  children: ReactNode
}

/** An item of a numbered list: what to do, beside a picture of it. */
export const TutorialStep = ({ number, text, stageHeight, children }: TutorialStepProps) => (
  <li className="flex flex-col gap-x-4 gap-y-2 sm:flex-row sm:items-center">
    <p className="flex flex-1 gap-2 font-medium">
      <span className="text-accent-text tabular-nums">{number}.</span>
      <span>{text}</span>
    </p>
    <div
      style={{ height: stageHeight }}
      className="grid shrink-0 place-content-center overflow-hidden rounded-xl bg-linear-to-br from-accent/10 to-accent/25 sm:w-70"
    >
      {children}
    </div>
  </li>
)

/** Turns live controls of the floating windows into a picture. Those windows are always dark. */
export const InertPreview = ({ children }: { children: ReactNode }) => (
  <div inert aria-hidden data-theme="dark" className="pointer-events-none relative text-text select-none">
    {children}
  </div>
)

/** Stands for a prompt window around a previewed menu. */
export const PreviewFrame = styled('div', 'w-64 rounded-[14px] border bg-surface px-2 py-1')

/** A mouse pointer, placed over a preview by its classes. */
export const Pointer = ({ className }: { className: string }) => (
  <MousePointer2 strokeWidth={1.5} className={`absolute size-5 fill-white text-black ${className}`} />
)
