import type { ComponentProps } from 'react'
import { twMerge } from 'tailwind-merge'
import { styled } from './styled'

export const Table = ({ className, ...props }: ComponentProps<'table'>) => (
  <div className="w-full overflow-auto">
    <table {...props} className={twMerge('w-full caption-bottom', className)} />
  </div>
)

export const TableHeader = styled('thead', '[&_tr]:border-b')
export const TableBody = styled('tbody', '[&_tr:last-child]:border-0')
export const TableFooter = styled('tfoot', 'border-t font-medium')
export const TableRow = styled('tr', 'border-b transition-colors hover:bg-marked data-[state=selected]:bg-marked')
export const TableHead = styled('th', 'h-10 px-3 text-left text-[0.8125rem] font-medium text-muted')
export const TableCell = styled('td', 'px-3 py-2.5')
export const TableCaption = styled('caption', 'mt-3 text-muted')
