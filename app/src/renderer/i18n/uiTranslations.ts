/**
 * All interface texts: one folder per language, one file per namespace. The three files of a namespace have the same
 * keys. Add a new namespace here too, so that the compiler checks its keys. README.md has the terms to use.
 */
import { type Texts, textsByLanguage } from './textsByLanguage'

interface Namespaces {
  commands: typeof import('./en/commands.json')
  common: typeof import('./en/common.json')
  failures: typeof import('./en/failures.json')
  fileTranscription: typeof import('./en/fileTranscription.json')
  glossary: typeof import('./en/glossary.json')
  history: typeof import('./en/history.json')
  homeHeader: typeof import('./en/homeHeader.json')
  homeInsights: typeof import('./en/homeInsights.json')
  homePrompts: typeof import('./en/homePrompts.json')
  homeQuickStart: typeof import('./en/homeQuickStart.json')
  homeRecentTranscripts: typeof import('./en/homeRecentTranscripts.json')
  onboardingLite: typeof import('./en/onboardingLite.json')
  promptDropdown: typeof import('./en/promptDropdown.json')
  promptLibrary: typeof import('./en/promptLibrary.json')
  providers: typeof import('./en/providers.json')
  settings: typeof import('./en/settings.json')
  sidebarCustomize: typeof import('./en/sidebarCustomize.json')
  sidebarFooter: typeof import('./en/sidebarFooter.json')
  sidebarNavigation: typeof import('./en/sidebarNavigation.json')
  updates: typeof import('./en/updates.json')
  usageInsights: typeof import('./en/usageInsights.json')
  whatsNew: typeof import('./en/whatsNew.json')
}

declare module 'i18next' {
  interface CustomTypeOptions {
    defaultNS: 'homeHeader'
    resources: Namespaces
  }
}

export const uiTranslations = textsByLanguage(import.meta.glob<Texts>('./*/*.json', { eager: true, import: 'default' }))
