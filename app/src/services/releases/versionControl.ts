/** The remote version policy, and what it means for the running version. */
import { errorMessage, readError } from '../../shared/errors'
import { productAddresses } from '../../shared/serviceAddresses'

/**
 * The signal also covers reading the body, so a server that stalls halfway through its answer is
 * given up as well.
 */
const VERSION_POLICY_TIMEOUT_MS = 2500

/** Empty in a deployment without an automation server. */
const DEFAULT_POLICY_URL =
  productAddresses.automation && `${productAddresses.automation}/webhook/divediruz-version-control`

/**
 * Each text field is a string, empty when the document has no value for it, so users of a policy
 * can chain the fields with `||`.
 */
export interface VersionPolicy {
  minSupportedVersion: string
  /**
   * Equals the minimum version when the document names no latest one.
   */
  latestVersion: string
  /** "disabled" and "maintenance" overrule the comparison of versions. */
  status: string
  /** Replaces the standard reason of every status. */
  message: string
  /**
   * Entries without a text and an address that are both strings have been removed.
   */
  links: { text: string; url: string }[]
  windowsStoreUri: string
  windowsStoreProductId: string
  windowsStoreLink: string
  macDownloadUrl: string
  macUpdateFeedUrl: string
  downloadBaseUrl: string
}

export interface VersionStatus {
  status: 'unknown' | 'ok' | 'outdated' | 'warning' | 'blocked'
  reason?: string
}

/** Null on any failure, and without an address. */
export async function fetchVersionPolicy(policyUrl = DEFAULT_POLICY_URL): Promise<VersionPolicy | null> {
  if (!policyUrl) return null
  try {
    const response = await fetch(policyUrl, {
      cache: 'no-store',
      signal: AbortSignal.timeout(VERSION_POLICY_TIMEOUT_MS),
    })
    if (!response.ok) throw new Error(`Policy fetch failed: ${response.statusText}`)
    // Awaited inside the `try`, so that a body that is not JSON also ends in null rather than in a
    // rejection.
    return readPolicy(await response.json())
  } catch (error) {
    // `AbortSignal.timeout` rejects with an error of this name, which sets a late answer apart
    // from a lost connection.
    const isLate = readError(error).name === 'TimeoutError'
    const reason = isLate ? `timed out after ${VERSION_POLICY_TIMEOUT_MS}ms` : errorMessage(error)
    console.warn(`Version control: unable to fetch policy (${reason})`)
    return null
  }
}

function readPolicy(document: Record<string, unknown> | null): VersionPolicy {
  if (document === null) throw new Error('The policy is empty')
  // Takes the first key with a truthy value, so an empty string or null gives way to the next
  // spelling. A number becomes its text.
  const first = (...keys: string[]) => String(keys.map((key) => document[key]).find(Boolean) ?? '')
  const links = Array.isArray(document.links) ? document.links : []
  return {
    minSupportedVersion: first('minSupportedVersion') || '0.0.0',
    latestVersion: first('latestVersion', 'minSupportedVersion') || '0.0.0',
    status: first('status') || 'ok',
    message: first('message'),
    links: links.filter((link) => typeof link?.text === 'string' && typeof link.url === 'string'),
    windowsStoreUri: first('windowsStoreUri', 'windowsStoreURL', 'windowsStoreDeepLink'),
    windowsStoreProductId: first('windowsStoreProductId'),
    windowsStoreLink: first('windowsStoreLink'),
    macDownloadUrl: first('macDownloadUrl'),
    macUpdateFeedUrl: first('macUpdateFeedUrl', 'macUpdaterFeedUrl', 'updateFeedUrl'),
    downloadBaseUrl: first('downloadBaseUrl', 'supabaseUrl', 'supabaseStorageUrl'),
  }
}

/** Compares the first three parts and returns 1, -1 or 0. Each part is read as its leading number, or 0. */
export function compareSemver(one: string | null | undefined, other: string | null | undefined): number {
  // The pattern also matches an empty text, which `Number` turns into 0. A leading "v" therefore
  // makes the first part 0, and such a version has to be normalised before it is compared.
  const part = (version: typeof one, index: number) => Number(/^\d*/.exec(version?.split('.')[index] ?? '')?.[0])
  // The first difference decides: 1.0.10 against 1.0.9 gives the signs 0, 0 and 1, so the result
  // is 1.
  return [0, 1, 2].map((index) => Math.sign(part(one, index) - part(other, index))).find(Boolean) ?? 0
}

/** For a policy without a message of its own. */
const STANDARD_REASONS = {
  disabled: 'This version has been disabled.',
  maintenance: 'Vudedir is under maintenance.',
  tooOld: (version: string) => `Please update to at least ${version}.`,
  outdated: (version: string) => `Version ${version} is available.`,
}

/**
 * The order of the checks matters: the policy's status comes first, then the minimum, then the
 * latest version. A version below both is blocked, not merely outdated.
 */
export function evaluateVersionStatus(
  currentVersion: string,
  policy: VersionPolicy | null,
  reasons = STANDARD_REASONS,
): VersionStatus {
  // Without a policy nothing is blocked, so a failed fetch does not lock the user out.
  if (!policy) return { status: 'unknown' }
  const { minSupportedVersion, latestVersion } = policy
  const because = (status: VersionStatus['status'], reason: string) => ({ status, reason: policy.message || reason })
  if (policy.status === 'disabled') return because('blocked', reasons.disabled)
  if (policy.status === 'maintenance') return because('warning', reasons.maintenance)
  if (compareSemver(currentVersion, minSupportedVersion) < 0) {
    return because('blocked', reasons.tooOld(minSupportedVersion))
  }
  if (compareSemver(currentVersion, latestVersion) < 0) {
    return because('outdated', reasons.outdated(latestVersion))
  }
  // The reason is empty here unless the policy has a message.
  return because('ok', '')
}
