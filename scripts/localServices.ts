import { addressesAt, type Servers } from '../servers/start'

/** The address that pages use for this machine, whichever port the servers actually listen on. */
export const PAGES = 'localhost:3000'

/** The environment that makes the application use the local servers. */
export const environmentFor = (servers: Servers) => ({
  NODE_ENV: 'development',
  VUDEDIR_SUPABASE_URL: addressesAt(PAGES).backend,
  VUDEDIR_SUPABASE_ANON_KEY: servers.backend.anonKey,
})
