import { getLocalDictationUsage } from '../../local/localDictationUsage'
import { useSetting } from './useSetting'

/** The account's Local mode totals. They are kept in window storage, so they can be watched like a setting. */
export const useLocalDictationUsage = () => useSetting(getLocalDictationUsage)
