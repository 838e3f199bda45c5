/**
 * A copy of the last signed-in account's profile, stored outside the account namespaces. It lets the main window open
 * that account's data and start Local mode without a network or a session.
 */
import { isJsonObject } from '../../shared/appData'
import type { UserProfile } from '../../shared/userProfile'
import { setDurableItems } from '../settings/durableValues'
import { getStorageNamespace, namespaceOf } from '../settings/storageNamespace'

export interface DeviceProfile {
  userId: string
  savedAt: number
  profile: UserProfile
}

export const DEVICE_PROFILE_KEY = 'vudedir-device-profile'
const FIELDS = [
  'email',
  'service_mode',
  'provider_choice',
  'region_preference',
  'tos_accepted_at',
  'privacy_accepted_at',
  'onboarding_completed_at',
] as const

export function saveDeviceProfile(userId: string, profile: UserProfile): void {
  if (!userId || !isJsonObject(profile)) return
  const kept = Object.fromEntries(FIELDS.filter((field) => field in profile).map((field) => [field, profile[field]]))
  try {
    const record: DeviceProfile = { userId, savedAt: Date.now(), profile: { ...kept, id: userId } }
    setDurableItems({ [DEVICE_PROFILE_KEY]: JSON.stringify(record) })
  } catch (error) {
    console.warn('[DeviceProfile] Failed to save', error)
  }
}

export function readDeviceProfile(): DeviceProfile | null {
  try {
    const stored: unknown = JSON.parse(window.localStorage.getItem(DEVICE_PROFILE_KEY) ?? 'null')
    if (!isJsonObject(stored) || !isJsonObject(stored.profile)) return null
    const { userId, savedAt, profile } = stored
    if (typeof userId !== 'string' || !userId) return null
    return { userId, savedAt: Number(savedAt) || 0, profile: { ...profile, id: userId } }
  } catch {
    return null
  }
}

/** The cached profile of the account whose data is in use. None until that profile has been read on this computer. */
export function readOwnDeviceProfile(): UserProfile | undefined {
  const device = readDeviceProfile()
  return device && getStorageNamespace() === namespaceOf(device.userId) ? device.profile : undefined
}

/** Call only on an explicit sign-out or account deletion: an expired session must not disable Local mode. */
export function clearDeviceProfile(): void {
  try {
    setDurableItems({ [DEVICE_PROFILE_KEY]: null })
  } catch {
    // Without a working storage there is nothing to remove.
  }
}
