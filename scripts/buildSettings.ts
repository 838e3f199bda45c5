/** The settings baked into a build. The same sources and settings always produce the same build. */
import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { parseEnv } from 'node:util'
import type { CatalogOverride } from '../app/src/main/modelDownload/catalogOverride'
import { providerAddressesAt } from '../servers/speech/providerAddresses'
import { repository } from './install.mjs'

export type Environment = Record<string, string | undefined>

export interface BuildSettings {
  /** Only development builds can use a live provider other than Soniox. */
  mode: 'production' | 'development'
  /** The `VITE_` variables that `app/src/shared/serviceAddresses.ts` reads. */
  addresses: Environment
  /** Replaces the published models, for tests of the packaged application. */
  modelCatalog?: CatalogOverride
}

const LOCAL_HOST = 'localhost:3000'

/** The environment, merged with the two files that can define a deployment, in the order the application reads them. */
export function readEnvironment(folder = repository, environment: Environment = process.env): Environment {
  const read = (name: string) =>
    existsSync(join(folder, name)) ? parseEnv(readFileSync(join(folder, name), 'utf8')) : {}
  return { ...read('.env'), ...read('app/.env.desktop'), ...environment }
}

export const addressesIn = (environment: Environment): Environment =>
  Object.fromEntries(
    Object.entries(environment)
      .filter(([name, value]) => name.startsWith('VITE_') && value)
      .sort(),
  )

/** For running from the repository: the local servers are used for anything the environment does not set. */
export function settingsFor(environment: Environment, mode: BuildSettings['mode'] = 'production'): BuildSettings {
  const named = addressesIn(environment)
  const hasCloud = Boolean(named.VITE_EU_CLOUD_RUN_URL || named.VITE_US_CLOUD_RUN_URL)
  const local = {
    ...(!hasCloud && {
      VITE_AUTOMATION_URL: `http://${LOCAL_HOST}/automation`,
      VITE_SONIOX_LIVE_URL: `ws://${LOCAL_HOST}/speech`,
    }),
    VITE_EU_CLOUD_RUN_URL: `http://${LOCAL_HOST}/cloud`,
    VITE_US_CLOUD_RUN_URL: `http://${LOCAL_HOST}/cloud`,
    VITE_OPENAI_API_URL: `http://${LOCAL_HOST}/openai/v1`,
    VITE_GEMINI_API_URL: `http://${LOCAL_HOST}/gemini/v1beta`,
    ...(mode === 'development' && providerAddressesAt(LOCAL_HOST)),
  }
  return { mode, addresses: { ...local, ...named } }
}

/** For `npm start` and `npm run build`. */
export const settingsOfCommand = () =>
  settingsFor(readEnvironment(), process.argv.includes('--development') ? 'development' : 'production')

/** Tests and benchmarks never use a deployment, whatever `.env` says. */
export const LOCAL_SETTINGS = settingsFor({})
