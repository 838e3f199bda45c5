/** Reads the fields of a service's messages, which may be missing or of another type. */
export const textOrNull = (value: unknown) => (typeof value === 'string' ? value : null)

export const numberOrNull = (value: unknown) => (typeof value === 'number' && Number.isFinite(value) ? value : null)

export const trimmedText = (value: unknown) => textOrNull(value)?.trim() ?? ''

export const joinTexts = (texts: Iterable<string>) => [...texts].filter(Boolean).join(' ')
