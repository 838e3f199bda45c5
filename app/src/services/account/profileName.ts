/** Guesses the user's first name. When in doubt it returns none, which is better than greeting "Info". */

export interface DerivedFirstName {
  name: string
  /** `profile`: saved on this device. `google`: from the sign-in provider, whichever it is. */
  source: 'profile' | 'google' | 'email'
}

const FIRST_NAME = /^\p{L}[\p{L}'’-]{1,29}$/u
const METADATA_FIELDS = ['given_name', 'first_name', 'full_name', 'name']

const GENERIC_LOCAL_PARTS = new Set(
  `info hello hi hey contact admin administrator support help team office sales billing accounts account mail email me
  noreply no reply hr jobs careers marketing press media dev developer test user service post kontakt bonjour hola`.split(
    /\s+/,
  ),
)

/** The first word, if it can be a name. Mixed case is kept as written, because of names such as "McKenzie". */
export function normalizeFirstName(value: unknown): string | null {
  // Composed first: a separate accent is not a letter, and would rule out "Zoë".
  const [word = ''] = typeof value === 'string' ? value.normalize('NFC').trim().split(/\s+/) : []
  if (!FIRST_NAME.test(word)) return null
  if (word !== word.toLocaleLowerCase() && word !== word.toLocaleUpperCase()) return word
  const [initial = '', ...rest] = word
  return initial.toLocaleUpperCase() + rest.join('').toLocaleLowerCase()
}

export function deriveFirstName({
  savedName,
  metadata,
  email,
}: {
  savedName?: unknown
  metadata?: Record<string, unknown> | null
  email?: string | null
} = {}): DerivedFirstName | null {
  const candidates: [string | null, DerivedFirstName['source']][] = [
    [normalizeFirstName(savedName), 'profile'],
    [METADATA_FIELDS.map((field) => normalizeFirstName(metadata?.[field])).find(Boolean) ?? null, 'google'],
    [nameFromEmail(email ?? ''), 'email'],
  ]
  for (const [name, source] of candidates) if (name) return { name, source }
  return null
}

/** Only from addresses shaped like first.last: a single word could be any login. */
function nameFromEmail(email: string): string | null {
  const [localPart = ''] = email.toLowerCase().split(/[@+]/)
  const [first = '', last] = localPart.split(/[._-]+/).filter(Boolean)
  return last && /^\p{L}+$/u.test(first) && !GENERIC_LOCAL_PARTS.has(first) ? normalizeFirstName(first) : null
}
