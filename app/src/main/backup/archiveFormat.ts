/** The entries of a backup archive, which is a ZIP file. */
export const ENTRIES = {
  settings: 'settings/settings.json',
  /** Where an archive made by hand may have its settings. */
  topLevelSettings: 'settings.json',
  dataFile: 'persistent/app-data.json',
  store: 'store/settings-store.json',
  audioFolder: 'audio/',
  manifest: 'manifest.json',
}

export const MAX_ARCHIVE_BYTES = 500 * 1024 * 1024
/** For each entry but the recordings: parsing one takes several times its size in memory. */
export const MAX_JSON_BYTES = 256 * 1024 * 1024
/** A larger entry is refused if it packs better than any history does: it was made to fill the memory. */
export const HARMLESS_JSON_BYTES = 8 * 1024 * 1024
/** The same long text in every entry packs to a 110th, and one that repeats a few words to a 230th. */
export const MAX_JSON_COMPRESSION = 300
export const MAX_UNPACKED_BYTES = 1024 * 1024 * 1024
