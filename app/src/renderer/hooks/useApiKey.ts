import { useSyncExternalStore } from 'react'
import { getApiKey } from '../../services/settings/apiSettings'

/** The user's OpenAI key. It is empty until the credential store has answered. */
export const useApiKey = () => useSyncExternalStore(subscribe, getApiKey)

const subscribe = (onChange: () => void) => window.vudedirSecureStorage.onSecureKeyUpdate(onChange)
