export const SETTINGS_TAB_IDS = ['basic', 'interface', 'audio', 'advanced', 'account'] as const
export type SettingsTab = (typeof SETTINGS_TAB_IDS)[number]

/** Links of earlier versions name these tabs by a hash alone. */
const LEGACY_TABS = ['audio', 'advanced', 'account'] as const

export function tabOfLocation({ search, hash }: { search: string; hash: string }): SettingsTab {
  const named = new URLSearchParams(search || hash.split('?')[1]).get('tab')
  return SETTINGS_TAB_IDS.find((tab) => tab === named) ?? LEGACY_TABS.find((tab) => hash === `#${tab}`) ?? 'basic'
}
