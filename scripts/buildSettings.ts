/** What a build bakes in. Two builds of the same sources with equal settings are the same. */
import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { parseEnv } from 'node:util'
import type { CatalogOverride } from '../app/src/main/modelDownload/catalogOverride'
import { providerAddressesAt } from '../servers/speech/providerAddresses'
import { repository } from './install.mjs'

export type Environment = Record<string, string | undefined>

export interface BuildSettings {
  /** Only pages built for development can choose another live provider than Soniox. */
  mode: 'production' | 'development'
  /** The `VITE_` variables that `app/src/shared/serviceAddresses.ts` reads. */
  addresses: Environment
  /** Takes the place of the published models. For tests of the packed application. */
  modelCatalog?: CatalogOverride
}

const LOCAL_HOST = 'localhost:3000'

/** The environment completed by the two files that can name a deployment, in the order in which the application reads them. */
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

/** For a run from the repository: the local servers stand in for whatever the environment does not name. */
export function settingsFor(environment: Environment, mode: BuildSettings['mode'] = 'production'): BuildSettings {
  const named = addressesIn(environment)
  const hasCloud = Boolean(named.VITE_EU_CLOUD_RUN_URL || named.VITE_US_CLOUD_RUN_URL)
  const local = {
    ...(!hasCloud && { VITE_AUTOMATION_URL: `http://${LOCAL_HOST}/automation` }),
    VITE_EU_CLOUD_RUN_URL: `http://${LOCAL_HOST}/cloud`,
    VITE_US_CLOUD_RUN_URL: `http://${LOCAL_HOST}/cloud`,
    ...(mode === 'development' && providerAddressesAt(LOCAL_HOST)),
  }
  return { mode, addresses: { ...local, ...named } }
}

/** For `npm start` and `npm run build`. */
export const settingsOfCommand = () =>
  settingsFor(readEnvironment(), process.argv.includes('--development') ? 'development' : 'production')

/** Tests and measurements never reach a deployment, whatever `.env` names. */
export const LOCAL_SETTINGS = settingsFor({})
