/** Fills the application's file of model digests from the models' publishers. Without its digest a model cannot be downloaded. */
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import {
  archiveName,
  DEV_LOCAL_MODELS,
  LOCAL_MODELS,
  SPEECH_RELEASE_TAG,
} from '../app/src/main/localAsr/localModelCatalog'
import { PUBLISHED_LLMS } from '../app/src/main/localLlm/localLlmCatalog'
import { errorMessage } from '../app/src/shared/errors'
import { modelPublishers } from '../app/src/shared/serviceAddresses'
import { repository } from './install.mjs'

const DIGESTS_FILE = join(repository, 'app/src/main/modelDownload/modelDigests.json')
const REQUEST_MS = 10_000
const ASSETS_PER_PAGE = 100

/**
 * Undefined means that the publisher does not list the file. A missing digest is a separate case,
 * which `accept` reports differently.
 */
type Published = { size?: number; sha256?: string } | undefined
type GetJson = <Answer>(address: string) => Promise<Answer>

interface Asset {
  name: string
  size: number
  digest?: string | null
}

/** Keeps existing digests. Returns the ids that were pinned, and the reason for each one that was not. */
export async function pinModels({ file = DIGESTS_FILE, fetchImpl = fetch } = {}) {
  const digests: Record<string, string> = JSON.parse(readFileSync(file, 'utf8'))
  const getJson = createJsonReader(fetchImpl)
  // Each entry carries its own `lookUp`, because speech archives and language models are published
  // in different places. It is a function, so that nothing is requested for the models that the
  // filter below drops. An empty digest counts as missing, just like an absent id.
  const missing = [
    ...[...LOCAL_MODELS, ...DEV_LOCAL_MODELS].map((model) => ({
      id: model.id,
      sizeBytes: model.archiveSizeBytes,
      lookUp: () => findReleaseAsset(getJson, archiveName(model)),
    })),
    ...PUBLISHED_LLMS.map((model) => ({
      ...model,
      lookUp: () => findHubFile(getJson, model.repository, model.filename),
    })),
  ].filter(({ id }) => !digests[id])

  const pinned: string[] = []
  const problems: string[] = []
  // Each model catches its own error, so one failure becomes a line in `problems` and the others
  // still get pinned. The lookups finish in no fixed order, which is why both lists are sorted at
  // the end.
  await Promise.all(
    missing.map(async ({ id, sizeBytes, lookUp }) => {
      try {
        // `accept` throws before the assignment, so a refused digest never gets into `digests`.
        digests[id] = accept(await lookUp(), sizeBytes)
        pinned.push(id)
      } catch (error) {
        problems.push(`${id}: ${errorMessage(error)}`)
      }
    }),
  )
  // Written once, after all lookups have ended. Without a new digest the file is left alone, and
  // so is its modification time.
  if (pinned.length) writeFileSync(file, `${JSON.stringify(digests, null, 2)}\n`)
  return { pinned: pinned.sort(), problems: problems.sort() }
}

/** A different size means that the publisher has replaced the file that the catalog describes. */
function accept(published: Published, sizeBytes: number): string {
  if (!published) throw new Error('the publisher does not list the file')
  // The size is compared before the digest, so a replaced file is reported as such even if it has
  // a valid digest. An absent size fails here as well.
  if (published.size !== sizeBytes) {
    throw new Error(`the published file has ${published.size} bytes, but the catalog expects ${sizeBytes}`)
  }
  // The pattern accepts only lowercase digits, so the digest is converted first. A missing one
  // becomes an empty string and fails the pattern.
  const sha256 = published.sha256?.toLowerCase() ?? ''
  if (!/^[0-9a-f]{64}$/.test(sha256)) throw new Error('the publisher gives no SHA-256 digest for the file')
  return sha256
}

async function findReleaseAsset(getJson: GetJson, name: string): Promise<Published> {
  const api = modelPublishers.speechReleasesApi
  // This request also provides the release's id, which the addresses of the asset pages need.
  const release = await getJson<{ id: number; assets: Asset[] }>(`${api}tags/${SPEECH_RELEASE_TAG}`)
  let asset = release.assets.find((asset) => asset.name === name)
  // The release has hundreds of files, and its own record may not list them all.
  for (let page = 1; !asset; page++) {
    const assets = await getJson<Asset[]>(`${api}${release.id}/assets?per_page=${ASSETS_PER_PAGE}&page=${page}`)
    asset = assets.find((asset) => asset.name === name)
    // A page with fewer than 100 entries is the last one. If the last page is exactly full, one
    // more request returns an empty page and ends the loop. The check comes after the search, so a
    // match on the last page still counts.
    if (assets.length < ASSETS_PER_PAGE) break
  }
  // `sha256:ab12` becomes `ab12`. A null digest or one with another prefix leaves `sha256`
  // undefined, which `accept` then refuses.
  return asset && { size: asset.size, sha256: /^sha256:(.*)/.exec(asset.digest ?? '')?.[1] }
}

async function findHubFile(getJson: GetJson, hubRepository: string, name: string): Promise<Published> {
  type Entry = { path: string; lfs?: { oid: string; size: number } }
  const entries = await getJson<Entry[]>(`${modelPublishers.modelHub}/api/models/${hubRepository}/tree/main`)
  // In Git LFS, a file's `oid` is the SHA-256 of its content. An entry without `lfs` has no such
  // digest, and ends up reported as not listed.
  const lfs = entries.find(({ path }) => path === name)?.lfs
  return lfs && { size: lfs.size, sha256: lfs.oid }
}

/** Fetches each URL only once: both speech archives are in the same release. */
function createJsonReader(fetchImpl: typeof fetch): GetJson {
  // Holds promises instead of finished answers, so lookups that run at the same time share one
  // request. A failed request stays here too, and every model that needs that address reports the
  // same error.
  const answers = new Map<string, Promise<unknown>>()
  async function read(address: string): Promise<unknown> {
    const { host } = new URL(address)
    const response = await fetchImpl(address, { signal: AbortSignal.timeout(REQUEST_MS) }).catch(() => {
      throw new Error(`${host} cannot be reached`)
    })
    if (!response.ok) throw new Error(`${host} returned HTTP ${response.status}`)
    return response.json()
  }
  return <Answer>(address: string) => {
    if (!answers.has(address)) answers.set(address, read(address))
    return answers.get(address) as Promise<Answer>
  }
}
