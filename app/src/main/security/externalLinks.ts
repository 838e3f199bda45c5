/** Opens links of the pages in the system's browser, mail program or Store: only those that the pages have a reason to show. */
import { shell } from 'electron'
import { productAddresses } from '../../shared/serviceAddresses'
import { readPublicRuntimeConfig } from '../signIn/publicRuntimeConfig'

/** Each with its subdomains. */
const ALLOWED_DOMAINS = ['openai.com', 'google.com', 'supabase.co', 'apps.microsoft.com', 'github.com']

export async function openExternalLink(link: unknown): Promise<void> {
  const address = checkedLink(link, [...ALLOWED_DOMAINS, ...deploymentHosts()])
  try {
    await shell.openExternal(address)
  } catch (cause) {
    // Pages show the message, and the system's own may be pages long.
    throw new Error('The system could not open the link', { cause })
  }
}

/** The link without surrounding blanks; throws when it must not be opened. */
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

/** The product's own pages, and the backend, where a sign-in with another provider begins. */
function deploymentHosts(): string[] {
  const { website, earlierWebsite, documentation, donation } = productAddresses
  const backend = readPublicRuntimeConfig().VUDEDIR_SUPABASE_URL
  return [website, earlierWebsite, documentation, donation, backend].flatMap(
    (address) => URL.parse(address ?? '')?.hostname ?? [],
  )
}
