/** Download links for a newer version, based on the version policy and the computer. */
import { defaultDownloadBase } from '../../shared/downloads'
import { microsoftStoreProductId } from '../../shared/serviceAddresses'
import { SUPABASE_URL } from '../config'
import type { VersionPolicy } from './versionControl'

export type UpdateLink = VersionPolicy['links'][number]

/**
 * The label of the single link shown on macOS and Windows. The notices replace it with one that names the destination.
 */
export const UPDATE_LINK_TEXT = 'Update'

const downloadBase = (policy: VersionPolicy) =>
  policy.downloadBaseUrl.replace(/\/+$/, '') || defaultDownloadBase(SUPABASE_URL)

const storePage = (productId: string) => productId && `ms-windows-store://pdp/?productid=${productId}`

export const resolveMacFeedUrl = (policy: VersionPolicy) => policy.macUpdateFeedUrl || downloadBase(policy)

export function buildUpdateLinks(policy: VersionPolicy, platform: string, processor: string): UpdateLink[] {
  if (platform !== 'darwin' && platform !== 'win32') return policy.links
  const url = platform === 'darwin' ? macLink(policy, processor) : windowsLink(policy)
  return url ? [{ text: UPDATE_LINK_TEXT, url }] : []
}

const macLink = (policy: VersionPolicy, processor: string) =>
  policy.macDownloadUrl || `${downloadBase(policy)}/vudedir-latest-${processor}.dmg`

const windowsLink = (policy: VersionPolicy) =>
  policy.windowsStoreUri ||
  policy.windowsStoreLink ||
  storePage(policy.windowsStoreProductId) ||
  policy.links.find(({ text }) => /windows|microsoft|store/i.test(text))?.url ||
  storePage(microsoftStoreProductId)

/** Replaces each "[text](url)" by its text. */
export function extractMarkdownLinks(message: string): { cleanMessage: string; links: UpdateLink[] } {
  const links: UpdateLink[] = []
  const cleanMessage = message.replace(/\[(.*?)\]\((.*?)\)/g, (_link, text: string, url: string) => {
    links.push({ text, url })
    return text
  })
  return { cleanMessage, links }
}
