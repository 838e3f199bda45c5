/** The service mode in the account's profile, which the account's other computers follow. */
import type { ProviderMode } from '../../shared/providerMode'
import type { UserProfile } from '../../shared/userProfile'
import { withLimit } from '../../utils/withLimit'
import { getProviderMode } from '../providers'
import { oneOf, setting } from '../settings/setting'
import { getStorageNamespace } from '../settings/storageNamespace'
import { readOwnDeviceProfile } from './deviceProfile'
import { updateProfile } from './supabase'

/** No recording can start while a mode switch waits for the answer. */
const WRITE_LIMIT_MS = 8000

export const SERVICE_MODE_PROFILE_VALUES: Record<ProviderMode, string> = {
  cloud: 'cloud-managed',
  'bring-your-key': 'bring-your-key',
  local: 'local-offline',
}

const profileFields = (mode: ProviderMode) => ({
  service_mode: SERVICE_MODE_PROFILE_VALUES[mode],
  provider_choice: SERVICE_MODE_PROFILE_VALUES[mode],
})

/**
 * The mode in use here while the profile may hold another. It stands until the profile has taken it, or the next profile
 * load would send the user's speech to the service that they have just left. Never Local, which is not in the profile.
 */
const unwritten = setting<ProviderMode | ''>({
  key: 'unwritten_service_mode',
  scope: 'account',
  stored: 'text',
  fallback: '',
  read: oneOf(['cloud', 'bring-your-key']),
})

let isSwitching = false

export async function writeServiceMode(mode: ProviderMode, otherFields?: Partial<UserProfile>): Promise<void> {
  const current = getProviderMode()
  // After a failure too the profile may have been written: only the answer may be missing.
  // But until the profile has been read, the mode in use may still be the last account’s.
  if (current === mode || readOwnDeviceProfile()) unwritten.save(current)
  isSwitching = true
  try {
    await write(mode, otherFields)
  } finally {
    isSwitching = false
  }
}

/** Returns a loaded profile with the mode that this computer has chosen, after trying again to write it. */
export async function withChosenServiceMode(profile: UserProfile): Promise<UserProfile> {
  const mode = unwritten.get()
  if (!mode) return profile
  const chosen = { ...profile, ...profileFields(mode) }
  // Writing the old mode now would undo the switch in progress.
  if (isSwitching) return chosen
  const account = getStorageNamespace()
  const before = getProviderMode()
  const answer = await write(mode).catch((error) => {
    console.warn('The profile still has another service mode than this computer:', error)
    return chosen
  })
  const current = getProviderMode()
  if (current === before || getStorageNamespace() !== account) return answer
  // The user has switched meanwhile, and this write may have arrived after theirs.
  unwritten.save(current)
  return withChosenServiceMode(answer)
}

async function write(mode: ProviderMode, otherFields?: Partial<UserProfile>): Promise<UserProfile> {
  const account = getStorageNamespace()
  const update = updateProfile({ ...profileFields(mode), ...otherFields })
  const { profile, error } = await withLimit('The profile update', WRITE_LIMIT_MS, update).catch((error) => {
    console.warn(error)
    // The page has a message of its own for an error without one.
    return { profile: null, error: new Error() }
  })
  if (!profile) throw error
  if (getStorageNamespace() === account) unwritten.clear()
  return profile
}
