/** "en" for "en-US", "EN_gb" and "en". A missing language gives the empty text. */
export function baseLanguage(language: string | null | undefined): string {
  return (language ?? '')
    .trim()
    .toLowerCase()
    .replace(/[-_].*$/s, '')
}
