import { addressesAt, type Servers } from '../servers/start'

/** Where pages may reach this machine, whatever port the servers really have. */
export const PAGES = 'localhost:3000'

/** The live providers that only a development build can choose, for those whose address the cloud does not name. */
export function developmentProviderAddresses(host = PAGES) {
  const { speech } = addressesAt(host)
  return {
    VITE_ASSEMBLYAI_EU_LIVE_URL: `${speech}/assemblyai`,
    VITE_DEEPGRAM_EU_LIVE_URL: `${speech}/deepgram`,
    VITE_WHISPER_LIVE_KIT_DEFAULT_ENDPOINT: `${speech}/asr`,
  }
}

/** What the application is started with to use the servers of this repository. */
export const environmentFor = (servers: Servers) => ({
  NODE_ENV: 'development',
  VUDEDIR_SUPABASE_URL: addressesAt(PAGES).backend,
  VUDEDIR_SUPABASE_ANON_KEY: servers.backend.anonKey,
})
