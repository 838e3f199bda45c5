/** The main process's own texts in system dialogs and menus, in the language of the interface. */
import { app } from 'electron'
import { type UiLanguage, uiLanguageFor } from '../../shared/uiLanguage'
import { settingsStore } from '../settingsStore'

const en = {
  undo: 'Undo',
  redo: 'Redo',
  cut: 'Cut',
  copy: 'Copy',
  paste: 'Paste',
  selectAll: 'Select All',
  resetButton: 'Reset button to default position',
  resetButtonHint: 'Move the floating microphone back to its default location.',
  hideButton: 'Hide floating button',
  hideButtonHint: 'Temporarily hide the floating microphone button.',
  showButton: 'Show floating button',
  showButtonHint: 'Bring the floating microphone back into view.',
  restart: 'Restart Vudedir',
  restartHint: 'Restart the application to recover from issues.',
  exportSettings: 'Export Vudedir Settings',
  exportArchive: 'Export Vudedir Data Archive',
  archive: 'Vudedir Archive',
  importBackup: 'Import Vudedir Backup',
  backups: 'Vudedir Backups',
  jsonFiles: 'JSON Files',
  allFiles: 'All Files',
  plainText: 'Plain text',
  wordDocument: 'Word document',
  zipArchive: 'ZIP archive',
}
export type SystemText = keyof typeof en

const de: typeof en = {
  undo: 'Rückgängig',
  redo: 'Wiederholen',
  cut: 'Ausschneiden',
  copy: 'Kopieren',
  paste: 'Einfügen',
  selectAll: 'Alles auswählen',
  resetButton: 'Position des Buttons zurücksetzen',
  resetButtonHint: 'Setzt den Mikrofon-Button an seinen Standardplatz.',
  hideButton: 'Mikrofon-Button ausblenden',
  hideButtonHint: 'Blendet den Mikrofon-Button vorübergehend aus.',
  showButton: 'Mikrofon-Button anzeigen',
  showButtonHint: 'Zeigt den Mikrofon-Button wieder an.',
  restart: 'Vudedir neu starten',
  restartHint: 'Startet Vudedir neu, wenn etwas nicht funktioniert.',
  exportSettings: 'Vudedir-Einstellungen sichern',
  exportArchive: 'Vudedir-Daten sichern',
  archive: 'Vudedir-Archiv',
  importBackup: 'Vudedir-Sicherung importieren',
  backups: 'Vudedir-Sicherungen',
  jsonFiles: 'JSON-Dateien',
  allFiles: 'Alle Dateien',
  plainText: 'Nur Text',
  wordDocument: 'Word-Dokument',
  zipArchive: 'ZIP-Archiv',
}

const fr: typeof en = {
  undo: 'Annuler',
  redo: 'Rétablir',
  cut: 'Couper',
  copy: 'Copier',
  paste: 'Coller',
  selectAll: 'Tout sélectionner',
  resetButton: 'Réinitialiser la position du bouton',
  resetButtonHint: 'Replace le bouton du micro à sa position par défaut.',
  hideButton: 'Masquer le bouton du micro',
  hideButtonHint: 'Masque temporairement le bouton du micro.',
  showButton: 'Afficher le bouton du micro',
  showButtonHint: 'Affiche de nouveau le bouton du micro.',
  restart: 'Redémarrer Vudedir',
  restartHint: 'Redémarre Vudedir en cas de problème.',
  exportSettings: 'Sauvegarder les paramètres de Vudedir',
  exportArchive: 'Sauvegarder les données de Vudedir',
  archive: 'Archive Vudedir',
  importBackup: 'Importer une sauvegarde de Vudedir',
  backups: 'Sauvegardes Vudedir',
  jsonFiles: 'Fichiers JSON',
  allFiles: 'Tous les fichiers',
  plainText: 'Texte brut',
  wordDocument: 'Document Word',
  zipArchive: 'Archive ZIP',
}

const TEXTS: Record<UiLanguage, typeof en> = { en, de, fr }

export const systemText = (name: SystemText): string => TEXTS[interfaceLanguage()][name]

/** The page stores a language only when the user chooses one. Until then it follows the system, too. */
const interfaceLanguage = (): UiLanguage => settingsStore.get('uiLanguage') || uiLanguageFor(app.getLocale())
