/** Device-wide values that a developer sets by hand in the window storage. */
import { IS_DEVELOPMENT_RUNTIME } from '../config'

export const deviceValue = (key: string): string => globalThis.window?.localStorage?.getItem(key)?.trim() ?? ''

/** Lower-cased. Always empty outside development builds. */
export const developmentValue = (key: string): string => (IS_DEVELOPMENT_RUNTIME ? deviceValue(key).toLowerCase() : '')
