/** Shared styles of text fields and selects. */
export const fieldClasses =
  'w-full rounded-lg border bg-surface px-3 transition-colors placeholder:text-muted/75 hover:border-muted/40 ' +
  'focus:border-accent aria-invalid:border-danger disabled:pointer-events-none disabled:opacity-50'
