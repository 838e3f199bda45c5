/** What a page's bridge tells the main process. */
export type ToMain =
  | ['send', channel: string, values: unknown[]]
  | ['invoke', id: number, channel: string, values: unknown[]]
  /** The page waits, in a blocking request to `${SYNC_ADDRESS}${id}`. */
  | ['sync', id: string, channel: string, values: unknown[]]

export type ToPage =
  | ['event', channel: string, values: unknown[]]
  | ['answer', id: number, value: unknown]
  | ['failure', id: number, message: string]

/** The page script calls the first and offers the second; both go before the page's own scripts run or stay out of their way. */
export const BINDING = '__shellSend'
export const RECEIVER = 'shell.receive'

/** Channels of the shell itself begin so. */
export const QUESTION = 'shell:'

/** Never asked of the network: the shell answers. A policy that allows secure addresses allows this one. */
export const SYNC_ADDRESS = 'https://main.invalid/'

/** What the main process tells the page script when it is put into a page. */
export interface PageSettings {
  preloadPath: string
  isTransparent: boolean
  process: {
    platform: string
    arch: string
    versions: Record<string, string | undefined>
    env: NodeJS.ProcessEnv
    argv: string[]
    execPath: string
  }
}

/** A visible entry of a menu, as a page draws it and a test reads it from the record. */
export interface MenuEntry {
  label: string
  type: string
  enabled: boolean
  checked?: boolean
  submenu?: MenuEntry[]
}
