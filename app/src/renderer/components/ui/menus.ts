/** Shared styles of drop-down lists and their rows. */
export const menuClasses =
  'min-w-32 overflow-hidden rounded-xl border bg-surface p-1 shadow-lg shadow-black/10 data-[state=closed]:animate-fade-out data-[state=open]:animate-fade-in'

export const menuItemClasses =
  'relative flex h-8 cursor-default items-center gap-2 rounded-lg px-2 select-none data-disabled:pointer-events-none data-disabled:opacity-50 data-highlighted:bg-marked [&_svg]:size-4 [&_svg]:shrink-0'

export const menuLabelClasses = 'px-2 py-1.5 text-xs font-medium text-muted'
export const menuSeparatorClasses = '-mx-1 my-1 h-px bg-line'
