import { useSyncExternalStore } from 'react'
import { getProviderMode } from '../../services/providers'
import { on } from '../../services/windowEvents'

/** The service mode, also when another window or the account's profile changes it. */
export const useProviderMode = () => useSyncExternalStore(subscribe, getProviderMode)

const subscribe = (onChange: () => void) => on('provider-mode-changed', onChange)
