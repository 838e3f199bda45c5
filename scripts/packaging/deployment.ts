/** Validates the deployment settings of a package. A mistake here would reach every user, so it stops the packaging. */
import { LOCAL_MODELS } from '../../app/src/main/localAsr/localModelCatalog'
import { LOCAL_LLM_MODELS } from '../../app/src/main/localLlm/localLlmCatalog'
import type { CatalogOverride } from '../../app/src/main/modelDownload/catalogOverride'
import { PUBLIC_RUNTIME_CONFIG_KEYS } from '../../app/src/shared/signIn'
import { addressesIn, type Environment } from '../buildSettings'

/**
 * These must be present and use https. Other addresses may be absent, but not unencrypted.
 */
const REQUIRED_ADDRESSES = ['VUDEDIR_SUPABASE_URL', 'VITE_EU_CLOUD_RUN_URL', 'VITE_US_CLOUD_RUN_URL']

/** The content of `public-runtime-config.json`. */
export const publicRuntimeConfig = (environment: Environment) =>
  Object.fromEntries(PUBLIC_RUNTIME_CONFIG_KEYS.map((key) => [key, environment[key]?.trim() ?? '']))

/** Returns one sentence per problem. */
export const findProblems = (environment: Environment, catalog?: CatalogOverride): string[] => [
  ...addressProblems(environment),
  ...keyProblems(environment.VUDEDIR_SUPABASE_ANON_KEY?.trim() ?? ''),
  ...digestProblems(catalog),
]

function addressProblems(environment: Environment): string[] {
  const required = REQUIRED_ADDRESSES.flatMap((name) => {
    if (!environment[name]) return `${name} is missing.`
    // `URL.parse` returns null for text that is not an address, such as `eu.example`, so it gets
    // the same message as an http address.
    return URL.parse(environment[name])?.protocol === 'https:' ? [] : `${name} is not an https address.`
  })
  // Required addresses are skipped here, or one with http would be reported twice. An absent
  // optional address becomes an empty string, which does not match.
  const unencrypted = Object.entries(addressesIn(environment))
    .filter(([name, value]) => !REQUIRED_ADDRESSES.includes(name) && /^(http|ws):/i.test(value ?? ''))
    .map(([name]) => `${name} is not encrypted: use https or wss.`)
  return [...required, ...unencrypted]
}

function keyProblems(key: string): string[] {
  if (!key) return ['VUDEDIR_SUPABASE_ANON_KEY is missing.']
  // In a JSON Web Token, the second of the three parts holds the claims. A key without dots has no
  // such part and gives empty claims, so only its prefix can mark it as secret.
  const claims = Buffer.from(key.split('.')[1] ?? '', 'base64url').toString()
  // Secret keys come in two forms: one starts with `sb_secret_`, the other is a token whose claims
  // contain `"service_role"`. A token with the role `anon` passes.
  const isSecret = key.startsWith('sb_secret_') || claims.includes('"service_role"')
  return isSecret ? ['VUDEDIR_SUPABASE_ANON_KEY holds a secret key, which every user could read.'] : []
}

function digestProblems(catalog?: CatalogOverride): string[] {
  // The override's fields replace those of the model with the same id. Without a catalog, or
  // without an entry for the model, the published values stay.
  const overridden = <Model extends { id: string }>(model: Model) => ({ ...model, ...catalog?.models[model.id] })
  // For speech models the digest of the archive takes the place of `sha256`, so that one filter
  // can check both lists. An empty digest fails it too.
  return [
    ...LOCAL_MODELS.map(overridden).map(({ id, archiveSha256 }) => ({ id, sha256: archiveSha256 })),
    ...LOCAL_LLM_MODELS.map(overridden),
  ]
    .filter(({ sha256 }) => !/^[0-9a-f]{64}$/.test(sha256))
    .map(({ id }) => `The model ${id} has no digest: run \`npm run pin-models\`.`)
}
