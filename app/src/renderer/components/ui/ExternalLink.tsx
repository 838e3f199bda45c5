import type { ComponentProps } from 'react'
import { twMerge } from 'tailwind-merge'

/** Opens in the system browser instead of navigating this window. */
export const ExternalLink = ({ href, className, ...props }: ComponentProps<'a'> & { href: string }) => (
  <a
    {...props}
    href={href}
    className={twMerge('rounded-sm text-accent-text underline-offset-4 hover:underline', className)}
    onClick={(event) => {
      event.preventDefault()
      window.desktopAPI.shell.openExternal(href).catch((error) => console.error('Failed to open link', error))
    }}
  />
)
