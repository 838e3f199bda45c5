import type { ComponentProps } from 'react'
import { twMerge } from 'tailwind-merge'

/** Underlined, because colour alone does not set a link apart from the text around it. */
export const linkClasses =
  'rounded-sm text-accent-text underline decoration-current/35 underline-offset-3 hover:decoration-current'

/** Opens in the system browser instead of navigating this window. */
export const ExternalLink = ({ href, className, ...props }: ComponentProps<'a'> & { href: string }) => (
  <a
    {...props}
    href={href}
    className={twMerge(linkClasses, className)}
    onClick={(event) => {
      event.preventDefault()
      window.desktopAPI.shell.openExternal(href).catch((error) => console.error('Failed to open link', error))
    }}
  />
)
