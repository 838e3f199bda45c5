/** The look of everything that takes a text or a choice. */
export const fieldClasses =
  'w-full rounded-lg border bg-surface bg-none px-3 transition-colors placeholder:text-muted/75 hover:border-muted/40 ' +
  'focus:border-accent aria-invalid:border-danger disabled:pointer-events-none disabled:opacity-50'
