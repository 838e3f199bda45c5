/** What a sign-in link carries to the main window. */
export interface AuthDeepLinkPayload {
  accessToken: string
  refreshToken: string
  expiresIn: number
  tokenType: string
  event: string
  state: string | null
}

/** The sign-in session as the credential store keeps it. */
export interface StoredAuthSession {
  access_token: string
  refresh_token: string
}

/** The value that a returning sign-in link has to carry. */
export interface AuthStateNonce {
  state: string
  timestamp: number
}

/** Shortcuts are registered only while a user is signed in and has finished onboarding. */
export type AuthState = 'authenticated' | 'onboarding' | 'locked'

/** The deployment settings that pages need before they can start. */
export interface PublicRuntimeConfig {
  VUDEDIR_SUPABASE_URL: string
  VUDEDIR_SUPABASE_ANON_KEY: string
  VUDEDIR_APPLE_SIGN_IN_ENABLED: string
}

export const PUBLIC_RUNTIME_CONFIG_KEYS = [
  'VUDEDIR_SUPABASE_URL',
  'VUDEDIR_SUPABASE_ANON_KEY',
  'VUDEDIR_APPLE_SIGN_IN_ENABLED',
] as const
