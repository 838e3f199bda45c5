/** The name that the user is greeted by. It stays on this device and is never sent to the backend. */
import { setting } from '../settings/setting'
import { raise } from '../windowEvents'
import { type DerivedFirstName, deriveFirstName, normalizeFirstName } from './profileName'
import { getSupabaseClient } from './supabaseClient'

const firstName = setting<string | null>({
  key: 'vudedir_first_name',
  scope: 'account',
  stored: 'text',
  fallback: null,
  read: normalizeFirstName,
})
export const getCachedFirstName = firstName.get

/** An empty or invalid value removes the name. */
export function saveFirstName(value?: string | null): string | null {
  const name = firstName.save(value)
  raise('vudedir:first-name-updated', { name })
  return name
}

/** Saves nothing: a derived name is a suggestion until the user keeps it. */
export async function resolveFirstName(profile?: { email?: string | null } | null): Promise<DerivedFirstName | null> {
  const user = await getSessionUser()
  return deriveFirstName({
    savedName: getCachedFirstName(),
    metadata: user?.user_metadata,
    email: profile?.email || user?.email,
  })
}

async function getSessionUser() {
  try {
    return (await getSupabaseClient().auth.getSession()).data.session?.user
  } catch {
    return undefined
  }
}
