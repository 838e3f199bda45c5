/** The most terms that the on-device recogniser is given. */
const MAX_LOCAL_GLOSSARY_TERMS = 512
const MAX_ENTRIES = 4096
const MAX_ENTRY_LENGTH = 1024
const MAX_TERM_LENGTH = 80

/**
 * Normalises the user's terms for the on-device recogniser. It reloads whenever the list changes, so the result does not
 * depend on their order. Terms that it would parse as instructions are left out.
 */
export function normalizeLocalGlossary(entries: unknown): string[] {
  if (!Array.isArray(entries)) return []
  const terms = new Set<string>()
  for (const entry of entries.slice(0, MAX_ENTRIES)) {
    if (typeof entry !== 'string' || entry.length > MAX_ENTRY_LENGTH) continue
    const term = entry.normalize('NFC').replace(/\s+/g, ' ').trim()
    if (term && term.length <= MAX_TERM_LENGTH && !isInstruction(term) && !hasBrokenCharacter(term)) terms.add(term)
    if (terms.size === MAX_LOCAL_GLOSSARY_TERMS) break
  }
  return [...terms].sort()
}

/** ":2.5" after a space sets a term's weight, and "<...>" is a token of the model. */
const isInstruction = (term: string) => /(^| ):|<.*>/.test(term)

// biome-ignore lint/suspicious/noControlCharactersInRegex: these are what it looks for.
const hasBrokenCharacter = (term: string) => /[\u0000-\u001f\u007f]|\p{Surrogate}/u.test(term)
