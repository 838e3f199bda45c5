import { defaultDownloadBase } from '../../shared/downloads'
import { readPublicRuntimeConfig } from '../signIn/publicRuntimeConfig'

const FEED_FILE = /\/(latest-mac\.yml|[^/]*\.(dmg|zip|blockmap))$/i

/** The feed's folder, also from the address of a file in it. Empty for anything but text. */
export function normalizeFeedUrl(value: unknown): string {
  if (typeof value !== 'string') return ''
  const text = value.trim()
  const url = URL.parse(text)
  const address = (url?.href ?? text).replace(/[?#].*/s, '')
  // A host name can end like a file, too.
  const namesFile = FEED_FILE.test(url?.pathname ?? address)
  return (namesFile ? address.replace(FEED_FILE, '') : address).replace(/\/+$/, '')
}

export const defaultFeedUrl = () =>
  normalizeFeedUrl(
    process.env.VUDEDIR_MAC_UPDATES_BASE_URL || defaultDownloadBase(readPublicRuntimeConfig().VUDEDIR_SUPABASE_URL),
  )
