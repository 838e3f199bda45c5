import type { PublicRuntimeConfig } from '../shared/signIn'
import { askSync } from './calls'

/** Runs a request before the page starts. If it fails, the fallback is used and the page still starts. */
export function readAtStart<Answer>(read: () => Answer, fallback: Answer): Answer {
  try {
    return read() ?? fallback
  } catch {
    return fallback
  }
}

/** The main process's configuration, with missing values taken from current and legacy environment variables. */
export function readPublicConfig(): PublicRuntimeConfig {
  const config = readAtStart(() => askSync('public-runtime-config:get'), {})
  const { env } = process
  return {
    VUDEDIR_SUPABASE_URL: firstText(
      config.VUDEDIR_SUPABASE_URL,
      env.VUDEDIR_SUPABASE_URL,
      env.DIVEDIRUZ_SUPABASE_URL,
      env.SUPABASE_URL,
    ),
    VUDEDIR_SUPABASE_ANON_KEY: firstText(
      config.VUDEDIR_SUPABASE_ANON_KEY,
      env.VUDEDIR_SUPABASE_ANON_KEY,
      env.DIVEDIRUZ_SUPABASE_ANON_KEY,
      env.SUPABASE_ANON_KEY,
    ),
    VUDEDIR_APPLE_SIGN_IN_ENABLED: firstText(config.VUDEDIR_APPLE_SIGN_IN_ENABLED, env.VUDEDIR_APPLE_SIGN_IN_ENABLED),
  }
}

const firstText = (...values: unknown[]) =>
  values.find((value): value is string => typeof value === 'string' && value !== '') ?? ''
