import i18next from 'i18next'
import { toast } from 'sonner'
import { extractMarkdownLinks, type UpdateLink } from '../../../services/releases/updateLinks'
import type { VersionStatus } from '../../../services/releases/versionControl'

export interface VersionNotice {
  status: VersionStatus['status']
  reason: string
  links: UpdateLink[]
}

/** The last evaluation of the policy, whatever the user has dismissed since. */
export interface UpdateNotice extends VersionNotice {
  latestVersion: string
}

export const translatedReasons = () => ({
  disabled: i18next.t('updates:reason.disabled'),
  maintenance: i18next.t('updates:reason.maintenance'),
  tooOld: (version: string) => i18next.t('updates:reason.tooOld', { version }),
  outdated: (version: string) => i18next.t('updates:reason.outdated', { version }),
})

export const versionNoticeTitle = (status: VersionNotice['status']) =>
  i18next.t(`updates:title.${status === 'blocked' || status === 'outdated' ? status : 'notice'}`)

export const versionNoticeBody = (status: VersionNotice['status'], message: string) =>
  extractMarkdownLinks(message).cleanMessage.trim() || (status === 'blocked' ? i18next.t('updates:blockedMessage') : '')

/** The main process refuses hosts that it does not know, and a policy can name any. */
export async function openExternalLink(url: string): Promise<void> {
  const outcome = await window.desktopAPI.shell.openExternal(url).catch(() => undefined)
  if (!outcome?.success) toast.error(i18next.t('updates:linkFailed'), { description: url })
}
