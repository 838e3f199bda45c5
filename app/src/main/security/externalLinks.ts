/** Opens links from pages in the system's browser, mail program or Store. Only expected destinations are allowed. */
import { shell } from 'electron'
import { productAddresses } from '../../shared/serviceAddresses'
import { readPublicRuntimeConfig } from '../signIn/publicRuntimeConfig'

/** Subdomains are allowed too. */
const ALLOWED_DOMAINS = ['openai.com', 'google.com', 'supabase.co', 'apps.microsoft.com', 'github.com']

export async function openExternalLink(link: unknown): Promise<void> {
  const address = checkedLink(link, [...ALLOWED_DOMAINS, ...deploymentHosts()])
  try {
    await shell.openExternal(address)
  } catch (cause) {
    // Pages display this message, and the system's own can be very long.
    throw new Error('The system could not open the link', { cause })
  }
}

/** Returns the trimmed link, or throws if it is not allowed. */
export function checkedLink(link: unknown, domains: readonly string[]): string {
  if (typeof link !== 'string') throw new Error('Invalid URL type')
  const text = link.trim()
  if (/^https?:\/\//.test(text)) {
    const { hostname } = new URL(text)
    if (!domains.some((domain) => hostname === domain || hostname.endsWith(`.${domain}`))) {
      console.error('Blocked external URL host:', hostname)
      throw new Error('Unauthorized domain')
    }
  } else if (text.startsWith('ms-windows-store://')) {
    const { host, searchParams } = new URL(text)
    if (host !== 'pdp' || !/^[a-z\d]{12}$/i.test(searchParams.get('productid') ?? '')) {
      throw new Error('Invalid Microsoft Store URL')
    }
  } else if (!text.startsWith('mailto:')) {
    throw new Error('Unauthorized protocol')
  }
  return text
}

/** The product's own sites, and the backend, where third-party sign-in starts. */
function deploymentHosts(): string[] {
  const { website, earlierWebsite, documentation, donation } = productAddresses
  const backend = readPublicRuntimeConfig().VUDEDIR_SUPABASE_URL
  return [website, earlierWebsite, documentation, donation, backend].flatMap(
    (address) => URL.parse(address ?? '')?.hostname ?? [],
  )
}
