/** Result types of the channels that deal with the operating system. */
export type Outcome<Extra = unknown> = ({ success: true } & Extra) | { success: false; error: string }

export interface AutoLaunchSupport {
  mode: 'login-item' | 'appx-startup-task' | 'dev' | 'unsupported'
  togglable: boolean
  enabled: boolean
  /** Windows controls this setting. */
  managedExternally: boolean
  startupTaskState: number | null
  /** Switched off by the user or a policy: only the system's own settings can turn it on again. */
  blockedByUser: boolean
}

const UPDATER_PHASES = [
  'idle',
  'unsupported',
  'checking',
  'available',
  'downloading',
  'downloaded',
  'installing',
  'no-update',
  'error',
] as const

export interface AppUpdaterState {
  phase: (typeof UPDATER_PHASES)[number]
  supported: boolean
  feedUrl: string
  version: string | null
  progressPercent: number
  transferredBytes: number
  totalBytes: number
  error: string
}

export const DEFAULT_APP_UPDATER_STATE: AppUpdaterState = {
  phase: 'idle',
  supported: false,
  feedUrl: '',
  version: null,
  progressPercent: 0,
  transferredBytes: 0,
  totalBytes: 0,
  error: '',
}

export interface MicrophoneAccessResult {
  success: boolean
  status: string
  /** Whether the system asked the user; macOS only. */
  prompted?: boolean
  error?: string
}

export interface AccessibilityStatus {
  supported: boolean
  trusted: boolean | null
  platform: NodeJS.Platform
  error?: 'status-unavailable'
}

export interface SystemNotificationRequest {
  /** Passed back when the user clicks the notification. */
  id: string
  title: string
  body?: string
}

export type SystemNotificationAnswer = { shown: true } | { shown: false; reason: 'invalid-payload' | 'unsupported' }

export type StreamingTokenAnswer =
  { success: true; token: string; expiresInSeconds: number } | { success: false; error?: string; status?: number }
