/**
 * What may leave the device in Local mode. Everything is refused unless it is listed here, and only traffic that never
 * carries audio or dictated text is listed. Every new entry must keep that promise.
 */
import { modelPublishers, productAddresses, webFontHosts } from '../../shared/serviceAddresses'
import { hubFolder, PUBLISHED_LLMS } from '../localLlm/localLlmCatalog'
import { getBackend, MODEL_MIRROR_PATH } from '../modelDownload/backend'

/** Never holds the query, which can carry tokens. */
export interface Verdict {
  allowed: boolean
  host: string
  path: string
}

const NETWORK_SCHEMES = ['http:', 'https:', 'ws:', 'wss:']
const LOOPBACK_HOSTS = ['localhost', '127.0.0.1', '[::1]']

const OPEN_HOSTS = [...webFontHosts, ...modelPublishers.speechFileHosts, ...modelPublishers.modelHubFileHosts]

const automation = productAddresses.automation.replace(/\/+$/, '')
/** On these hosts, only paths that begin like the address. */
const OPEN_FOLDERS = [
  modelPublishers.speechReleases,
  ...PUBLISHED_LLMS.map(({ repository }) => hubFolder(repository)),
  ...(automation ? [`${automation}/webhook/divediruz-version-control`, `${automation}/webhook/vudedir-feedback`] : []),
].map((address) => new URL(address))

const OPEN_BACKEND_FOLDERS = ['/auth/v1/', '/rest/v1/', '/storage/v1/object/public/versions/', `${MODEL_MIRROR_PATH}/`]
/** These hold no content, but in Local mode nothing about the user's work leaves the device. */
const USAGE_REPORTS = /^\/rest\/v1\/rpc\/(log_analytics_event|log_byok_usage)(\/|$)/
const DELETE_ACCOUNT = /^\/functions\/v1\/delete-account(?![\w-])/

export function evaluateLocalModeRequest(address: string): Verdict {
  const url = URL.parse(address)
  if (!url) return { allowed: false, host: '', path: '' }
  return { allowed: isAllowed(url), host: url.hostname, path: url.pathname }
}

function isAllowed({ protocol, hostname, pathname }: URL): boolean {
  if (!NETWORK_SCHEMES.includes(protocol) || LOOPBACK_HOSTS.includes(hostname)) return true
  const backend = URL.parse(getBackend().address)
  if (hostname === backend?.hostname) {
    const basePath = backend.pathname.replace(/\/$/, '')
    return pathname.startsWith(basePath) && isOpenBackendPath(pathname.slice(basePath.length))
  }
  return (
    OPEN_HOSTS.includes(hostname) ||
    OPEN_FOLDERS.some((folder) => hostname === folder.hostname && pathname.startsWith(folder.pathname))
  )
}

function isOpenBackendPath(path: string): boolean {
  if (USAGE_REPORTS.test(path)) return false
  return DELETE_ACCOUNT.test(path) || OPEN_BACKEND_FOLDERS.some((folder) => path.startsWith(folder))
}
