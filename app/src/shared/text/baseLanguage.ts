/** Returns "en" for "en-US", "EN_gb" and "en", and an empty string for a missing language. */
export function baseLanguage(language: string | null | undefined): string {
  return (language ?? '')
    .trim()
    .toLowerCase()
    .replace(/[-_].*$/s, '')
}
