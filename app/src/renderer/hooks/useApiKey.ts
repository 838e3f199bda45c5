import { useSyncExternalStore } from 'react'
import { getApiKey } from '../../services/settings/apiSettings'

/** The user's OpenAI key. It is empty until it has been read from the credential store. */
export const useApiKey = () => useSyncExternalStore(subscribe, getApiKey)

const subscribe = (onChange: () => void) => window.vudedirSecureStorage.onSecureKeyUpdate(onChange)
