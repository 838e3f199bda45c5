import { addressesAt, type Servers } from '../servers/start'

/** Where pages may reach this machine, whatever port the servers really have. */
export const PAGES = 'localhost:3000'

/** What the application is started with to use the servers of this repository. */
export const environmentFor = (servers: Servers) => ({
  NODE_ENV: 'development',
  VUDEDIR_SUPABASE_URL: addressesAt(PAGES).backend,
  VUDEDIR_SUPABASE_ANON_KEY: servers.backend.anonKey,
})
