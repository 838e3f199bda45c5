/** Values that somebody put into the window storage by hand, for this device and all its accounts. */
import { IS_DEVELOPMENT_RUNTIME } from '../config'

export const deviceValue = (key: string): string => globalThis.window?.localStorage?.getItem(key)?.trim() ?? ''

/** In lower case. Empty unless the pages were built for development. */
export const developmentValue = (key: string): string => (IS_DEVELOPMENT_RUNTIME ? deviceValue(key).toLowerCase() : '')
