import type { AccountRecordings } from '../storage/accountRecordings'
import type { DataFiles } from '../storage/dataFiles'
import type { JsonStore } from '../storage/jsonStore'

/** What a backup reads and an import writes for one account. */
export interface AccountStorage {
  accountId: string | null
  dataFiles: DataFiles
  store: Pick<JsonStore, 'readAll' | 'replaceAll'>
  recordings: () => AccountRecordings
}
