/*
 * Shows a setting's name and description with its controls at the end of the row.
 */
import type { ReactNode } from 'react'
import { twMerge } from 'tailwind-merge'

interface SettingsRowProps {
  label: ReactNode
  description?: ReactNode
  /** The id of the control that the label names. */
  htmlFor?: string
  className?: string
  /** The controls. */
  children?: ReactNode
}

export function SettingsRow({ label, description, htmlFor, className, children }: SettingsRowProps) {
  // A `label` without a target would name nothing, so a `div` takes its place. The text asks for
  // 256px, so with the 24px gap, controls 150px wide wrap below it in a 400px row.
  const Name = htmlFor ? 'label' : 'div'
  return (
    <div className={twMerge('flex flex-wrap items-center gap-x-6 gap-y-3', className)}>
      <div className="grid min-w-0 grow basis-64 gap-0.5">
        <Name htmlFor={htmlFor} className="flex w-fit items-center gap-1.5 font-medium">
          {label}
        </Name>
        {description && <div className="text-[0.8125rem] text-muted">{description}</div>}
      </div>
      {children && <div className="flex shrink-0 items-center gap-3">{children}</div>}
    </div>
  )
}
