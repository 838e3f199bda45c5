import { getLocalDictationUsage } from '../../local/localDictationUsage'
import { useSetting } from './useSetting'

/** The account's Local totals. They lie in the window storage, so they are followed like a setting. */
export const useLocalDictationUsage = () => useSetting(getLocalDictationUsage)
