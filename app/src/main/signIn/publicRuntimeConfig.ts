import { readFileSync } from 'node:fs'
import path from 'node:path'
import { app } from 'electron'
import { isJsonObject } from '../../shared/appData'
import { PUBLIC_RUNTIME_CONFIG_KEYS, type PublicRuntimeConfig } from '../../shared/signIn'

/** The public deployment settings, from the packaged file or else the environment. Never throws. */
export function readPublicRuntimeConfig(): Partial<PublicRuntimeConfig> {
  const packaged = app.isPackaged ? readPackagedConfig() : {}
  const config: Partial<PublicRuntimeConfig> = {}
  for (const key of PUBLIC_RUNTIME_CONFIG_KEYS) {
    // A value in the file takes precedence, even if it is unusable.
    const value = (packaged[key] ?? '') === '' ? process.env[key] : packaged[key]
    if (typeof value === 'string' && value.trim()) config[key] = value.trim()
  }
  const { DIVEDIRUZ_SUPABASE_URL, SUPABASE_URL, DIVEDIRUZ_SUPABASE_ANON_KEY, SUPABASE_ANON_KEY } = process.env
  config.VUDEDIR_SUPABASE_URL ||= DIVEDIRUZ_SUPABASE_URL || SUPABASE_URL || ''
  config.VUDEDIR_SUPABASE_ANON_KEY ||= DIVEDIRUZ_SUPABASE_ANON_KEY || SUPABASE_ANON_KEY || ''
  return config
}

function readPackagedConfig(): Record<string, unknown> {
  try {
    const file = path.join(app.getAppPath(), 'build/public-runtime-config.json')
    const parsed: unknown = JSON.parse(readFileSync(file, 'utf8'))
    return isJsonObject(parsed) ? parsed : {}
  } catch (error) {
    console.error('[Config] Failed to read packaged public runtime config', (error as Error).message)
    return {}
  }
}
