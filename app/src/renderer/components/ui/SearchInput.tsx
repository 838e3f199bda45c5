import { Search } from 'lucide-react'
import type { ComponentProps } from 'react'
import { twMerge } from 'tailwind-merge'
import { Input } from './Input'

/** The placeholder is also its accessible name, unless one is given. `className` sizes the whole field. */
export const SearchInput = ({ className, ...props }: ComponentProps<'input'> & { placeholder: string }) => (
  <div className={twMerge('relative', className)}>
    <Search className="pointer-events-none absolute inset-y-0 left-3 my-auto size-4 text-muted" />
    <Input
      type="search"
      aria-label={props.placeholder}
      {...props}
      className="pl-9 text-ellipsis [&::-webkit-search-cancel-button]:hidden"
    />
  </div>
)
