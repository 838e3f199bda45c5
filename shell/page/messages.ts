/** Messages from a page's bridge to the main process. */
export type ToMain =
  | ['send', channel: string, values: unknown[]]
  | ['invoke', id: number, channel: string, values: unknown[]]
  /** The page waits, in a blocking request to `${SYNC_ADDRESS}${id}` that carries a copy of this message. */
  | ['sync', id: string, channel: string, values: unknown[]]

export type ToPage =
  | ['event', channel: string, values: unknown[]]
  | ['answer', id: number, value: unknown]
  | ['failure', id: number, message: string]

/**
 * The page script calls the first and provides the second. Both are removed or hidden before the page's scripts run.
 */
export const BINDING = '__shellSend'
export const RECEIVER = 'shell.receive'

/** The prefix of the shell's own channels. */
export const QUESTION = 'shell:'

/** Served by the shell, never by the network. Any security policy that allows https allows this URL. */
export const SYNC_ADDRESS = 'https://main.invalid/'

/** The settings that the main process passes to the page script when injecting it. */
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

/** A visible menu item, as drawn by a page and recorded for tests. */
export interface MenuEntry {
  label: string
  type: string
  enabled: boolean
  checked?: boolean
  submenu?: MenuEntry[]
}
