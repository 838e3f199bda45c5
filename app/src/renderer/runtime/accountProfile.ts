/** Loads and holds the current user's profile, and fills in missing fields after a sign-in. */

import { reportDesktopProviderMode } from '../../services/account/desktopProviderModeReport'
import { readDeviceProfile, saveDeviceProfile } from '../../services/account/deviceProfile'
import { withChosenServiceMode } from '../../services/account/serviceModeInProfile'
import { getProfile, updateProfile } from '../../services/account/supabase'
import { type ProviderMode, reconcileProviderModeWithProfile } from '../../services/providers'
import { setPreferredRegion } from '../../services/settings/cloudSettings'
import { clearLegalAcceptedAt, getLegalAcceptedAt } from '../../services/settings/legalSettings'
import { on } from '../../services/windowEvents'
import type { UserProfile } from '../../shared/userProfile'
import { startAge } from '../../utils/startAge'
import { authStore, during } from './authStore'

const SESSION_RETRIES = 3
const SESSION_RETRY_MS = 1500
const RELOAD_AFTER_MS = 15 * 60_000
const RETRY_AFTER_MS = 15_000

let profileAge = startAge(0)
let retryTimer: ReturnType<typeof setTimeout> | undefined
/** Identifies the latest load. A newer load or an account switch replaces it, so that stale responses are ignored. */
let currentLoad: symbol | undefined

export function keepAccountProfile(): void {
  during('authenticated', () => {
    // Coming from device mode, the cached profile stays in use until the real one has loaded.
    const holdsCopy = authStore.get().profile !== null
    void loadAccountProfile(holdsCopy).then(reportTimeZone)
    window.addEventListener('online', retryFailedLoad)
    window.addEventListener('focus', reloadOldProfile)
    document.addEventListener('visibilitychange', reloadOldProfile)
    return () => {
      clearTimeout(retryTimer)
      window.removeEventListener('online', retryFailedLoad)
      window.removeEventListener('focus', reloadOldProfile)
      document.removeEventListener('visibilitychange', reloadOldProfile)
      currentLoad = undefined
      profileAge = startAge(0)
      authStore.set({ isProfileLoading: false, hasProfileFailed: false })
    }
  })
  on('profile-updated', holdProfile)
  on('provider-mode-changed', (mode) => {
    const { profile, cloudAccount } = authStore.get()
    if (profile && profile.id === cloudAccount) reportMode(profile, mode)
  })
}

function reloadOldProfile(): void {
  if (document.visibilityState !== 'visible' || authStore.get().isProfileLoading) return
  if (profileAge() >= RELOAD_AFTER_MS) void loadAccountProfile(true)
}

/** Retries quietly, so that pages do not flash a loading state every few seconds. */
function retryFailedLoad(): void {
  if (authStore.get().hasProfileFailed && navigator.onLine)
    void loadAccountProfile(true, { isQuiet: true }).then(reportTimeZone)
}

export const handleRetryProfile = () => void loadAccountProfile(true).then(reportTimeZone)

async function loadAccountProfile(force: boolean, { isQuiet = false } = {}): Promise<UserProfile | null> {
  const load = Symbol('load')
  const isCurrent = () => currentLoad === load
  currentLoad = load
  clearTimeout(retryTimer)
  if (!isQuiet) authStore.set({ isProfileLoading: true })
  try {
    const loaded = await readProfile(force, isCurrent)
    if (!isCurrent()) return null
    const profile = await withChosenServiceMode(await syncLegalAcceptance(loaded))
    if (!isCurrent()) return null
    const mode = reconcileProviderModeWithProfile(profile)
    holdProfile(profile)
    authStore.set({ hasProfileFailed: false })
    reportMode(profile, mode)
    return profile
  } catch (error) {
    if (!isCurrent()) return null
    console.error('Failed to load profile', error)
    authStore.set({ hasProfileFailed: true })
    // Without a connection, the next try waits for its return.
    retryTimer = setTimeout(retryFailedLoad, RETRY_AFTER_MS)
    holdDeviceProfile()
    return null
  } finally {
    if (isCurrent()) authStore.set({ isProfileLoading: false })
  }
}

/** Retries, because right after a sign-in the backend client may not have its session yet. */
async function readProfile(force: boolean, isWanted: () => boolean): Promise<UserProfile> {
  let answer = await getProfile(force)
  for (let retry = 0; retry < SESSION_RETRIES; retry++) {
    if (answer.error?.message !== 'Not authenticated' || !isWanted()) break
    await new Promise((resolve) => setTimeout(resolve, SESSION_RETRY_MS))
    answer = await getProfile(true)
  }
  if (!answer.profile) throw answer.error
  return answer.profile
}

function holdProfile(profile: UserProfile): void {
  if (profile.id !== authStore.get().cloudAccount) return
  profileAge = startAge()
  saveDeviceProfile(profile.id, profile)
  // Unlike the device profile, this stays after a sign-out.
  if (profile.region_preference) setPreferredRegion(profile.region_preference)
  authStore.set({ profile })
}

/** Dictation is locked without a profile, so this account's cached profile is used until a load succeeds. */
function holdDeviceProfile(): void {
  const { profile, cloudAccount } = authStore.get()
  const device = readDeviceProfile()
  if (!profile && device?.userId === cloudAccount) authStore.set({ profile: device.profile })
}

const reportMode = (profile: UserProfile, mode: ProviderMode) =>
  void reportDesktopProviderMode(profile, { mode, update: updateProfile })

/** Returns the updated profile, or throws an error whose message can be shown to the user. */
export async function handleProfileUpdate(updates: Partial<UserProfile>): Promise<UserProfile | null> {
  const { profile, error } = await updateProfile(updates)
  if (error) throw new Error(error.message, { cause: error })
  return profile
}

/** Copies the consent given on the sign-in screen into the profile, and sets the profile's first service mode. */
async function syncLegalAcceptance(profile: UserProfile): Promise<UserProfile> {
  const { service_mode, provider_choice, region_preference, tos_accepted_at, privacy_accepted_at } = profile
  const accepted = getLegalAcceptedAt()
  const mode = service_mode || provider_choice
  const hasAccepted = Boolean(tos_accepted_at && privacy_accepted_at)
  if (mode && hasAccepted) {
    clearLegalAcceptedAt()
    return profile
  }
  if (!hasAccepted && !accepted && !profile.onboarding_completed_at) return profile

  const acceptedAt = accepted || profile.onboarding_completed_at || new Date().toISOString()
  const answer = await updateProfile({
    service_mode: service_mode || mode || 'cloud-managed',
    provider_choice: provider_choice || mode || 'cloud-managed',
    region_preference: region_preference || 'eu',
    tos_accepted_at: tos_accepted_at || acceptedAt,
    privacy_accepted_at: privacy_accepted_at || acceptedAt,
  })
  if (!answer.profile) {
    console.warn('Failed to sync legal acceptance after login', answer.error)
    return profile
  }
  clearLegalAcceptedAt()
  return answer.profile
}

async function reportTimeZone(profile: UserProfile | null): Promise<void> {
  const { timeZone } = Intl.DateTimeFormat().resolvedOptions()
  if (!profile || !timeZone || profile.timezone === timeZone) return
  const { error } = await updateProfile({ timezone: timeZone })
  if (error) console.warn('Failed to sync profile timezone', error)
}
