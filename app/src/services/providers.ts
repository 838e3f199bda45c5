/**
 * The service mode: whether speech and text are processed in the managed cloud, with the user's own key, or on this
 * computer. It is stored per device rather than per account, because Local mode's models are installed on the device.
 */

import { createError } from '../shared/errors'
import { PROVIDER_MODES, type ProviderMode } from '../shared/providerMode'
import { setDurableItems } from './settings/durableValues'
import { storageGetItem, storageSetItem } from './settings/storageNamespace'
import { raise } from './windowEvents'

export { PROVIDER_MODES, type ProviderMode }

export const PROVIDER_LABELS: Record<ProviderMode, string> = {
  'bring-your-key': 'Bring Your Key',
  cloud: 'Vudedir Cloud',
  local: 'Vudedir Local',
}

export const PROVIDER_MODE_KEY = 'vudedir-device-provider-mode'
/** The per-account key used by earlier versions. */
const ACCOUNT_KEY = 'divediruz_provider_mode'

const hasStorage = () => typeof window !== 'undefined' && Boolean(window.localStorage)
const isProviderMode = (value: unknown): value is ProviderMode =>
  Object.values(PROVIDER_MODES).some((mode) => mode === value)

/** Normalises a stored value, including the spellings of earlier versions. */
function normalizeProviderMode(value: unknown): ProviderMode {
  if (value === 'local-offline') return 'local'
  return isProviderMode(value) ? value : 'cloud'
}

export function getProviderMode(): ProviderMode {
  if (!hasStorage()) return 'cloud'
  const chosen = window.localStorage.getItem(PROVIDER_MODE_KEY)
  if (isProviderMode(chosen)) return chosen

  const earlier = storageGetItem(ACCOUNT_KEY)
  // The main process remembers Local mode even if the window storage was lost.
  const mode = window.desktopAPI?.localMode?.startupActive === true ? 'local' : normalizeProviderMode(earlier)
  // Store nothing on a new installation, so that the account's profile can still set the mode.
  if (earlier !== null || mode === 'local') window.localStorage.setItem(PROVIDER_MODE_KEY, mode)
  return mode
}

export const isCloudProviderMode = () => getProviderMode() === 'cloud'

/** For the main window. Notifies only this window: for a choice made by the user, the caller also sends the settings update. */
export function setProviderMode(value: unknown): void {
  if (!hasStorage()) return
  const mode = normalizeProviderMode(value)
  setDurableItems({ [PROVIDER_MODE_KEY]: mode })
  storageSetItem(ACCOUNT_KEY, mode)
  raise('provider-mode-changed', mode)
}

/** For a choice made in the main window. The storage that the windows share may not have it yet. */
export function followProviderMode(value: string): void {
  const mode = normalizeProviderMode(value)
  window.localStorage.setItem(PROVIDER_MODE_KEY, mode)
  raise('provider-mode-changed', mode)
}

/** Every managed cloud operation calls this first. */
export function assertCloudProviderMode(operation = 'Managed cloud operation'): void {
  const providerMode = getProviderMode()
  if (providerMode === 'cloud') return
  throw createError('cloud-managed-mode-required', `${operation} is available only in Vudedir Cloud mode.`, {
    status: 403,
    providerMode,
  })
}

const profileSpellings = new Map<unknown, ProviderMode>([
  ['cloud-managed', 'cloud'],
  ['cloud', 'cloud'],
  ['openai', 'cloud'],
  ['bring-your-key', 'bring-your-key'],
  ['byok', 'bring-your-key'],
  ['cloud-byok', 'bring-your-key'],
  ['local-offline', 'local'],
  ['local', 'local'],
])

export const serviceModeToProviderMode = (text: unknown): ProviderMode | undefined =>
  typeof text === 'string' ? profileSpellings.get(text.trim().toLowerCase()) : undefined

/** The two fields of an account's profile that name its service mode. */
export interface ProfileServiceMode {
  service_mode?: string | null
  provider_choice?: string | null
}

function resolveProfileProviderMode(profile?: ProfileServiceMode | null): ProviderMode | 'inconsistent' | undefined {
  const declared = [profile?.service_mode, profile?.provider_choice].filter((text) => text?.trim())
  const modes = new Set(declared.map(serviceModeToProviderMode))
  return modes.size > 1 ? 'inconsistent' : [...modes][0]
}

/** Returns the resulting mode. A profile never turns Local mode on or off. */
export function reconcileProviderModeWithProfile(profile?: ProfileServiceMode | null): ProviderMode {
  const declared = resolveProfileProviderMode(profile)
  const current = getProviderMode()
  if (current === 'local' || !declared || declared === 'local' || declared === current) return current
  if (declared === 'inconsistent') {
    console.warn('providers: profile declares inconsistent service mode; leaving local mode untouched', {
      serviceMode: profile?.service_mode,
      providerChoice: profile?.provider_choice,
      localMode: current,
    })
    return current
  }
  console.log('providers: provider mode reconciled from server profile', { from: current, to: declared })
  setProviderMode(declared)
  return declared
}

export interface ProviderCapability {
  id: ProviderMode
  status: 'available' | 'coming-soon'
  badge: string
  description: string
  isSelectable: boolean
}

/** The service modes offered to the user. */
export function getProviderCapabilities(): ProviderCapability[] {
  const available = { status: 'available', badge: 'Available now', isSelectable: true } as const
  return [
    {
      id: 'cloud',
      ...available,
      description: 'Vudedir-managed API keys with region-specific routing and usage controls.',
    },
    {
      id: 'local',
      ...available,
      description: 'GDPR- and HIPAA-compliant offline transcription that keeps all the data on your device.',
    },
    {
      id: 'bring-your-key',
      ...available,
      description: 'Use your own OpenAI API key for transcription and enhancements.',
    },
  ]
}
