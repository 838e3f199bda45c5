/** The queue's items, and their files. */
import { createError } from '../../shared/errors'
import type { FileFacts } from '../../shared/fileTranscription'
import { createStore } from '../../utils/store'
import type { FileQueueDeps } from './queueDeps'
import { createItem, type FileQueueItem } from './queueItem'

type Status = FileQueueItem['status']

interface Source {
  /** Absent for a restored item, whose file is read from its path when it is needed. */
  picked?: File
  readBack?: File
  hash?: Promise<string>
}

export type QueueList = ReturnType<typeof createQueueList>

export function createQueueList(deps: FileQueueDeps) {
  const store = createStore({ items: [] as FileQueueItem[] })
  const sources = new Map<string, Source>()
  let lastId = 0

  const getItems = () => store.get().items
  const find = (id: string) => getItems().find((item) => item.id === id)

  function replace(items: FileQueueItem[]): void {
    const ids = new Set(items.map(({ id }) => id))
    for (const id of sources.keys()) if (!ids.has(id)) sources.delete(id)
    store.set({ items })
  }

  /** Does nothing for an item that has left the page, so late answers need no check of their own. */
  function update(id: string, changes: Partial<FileQueueItem>): void {
    if (find(id)) store.set({ items: getItems().map((item) => (item.id === id ? { ...item, ...changes } : item)) })
  }

  async function getFile(item: FileQueueItem): Promise<File> {
    if (!item.size) throw createError('file-empty')
    const source = sources.get(item.id) ?? {}
    if (source.picked) return source.picked
    source.readBack ??= (await deps.readFile(item)) ?? undefined
    if (!source.readBack) throw createError('file-missing', 'missing')
    return source.readBack
  }

  async function computeHash(item: FileQueueItem): Promise<string> {
    try {
      const sourceHash = await deps.sourceHash(await getFile(item))
      update(item.id, { sourceHash })
      return sourceHash
    } catch {
      // The run reports why the file cannot be read.
      return ''
    }
  }

  return {
    subscribe: store.subscribe,
    getItems,
    find,
    replace,
    update,
    getFile,

    moveAll: (from: Status, status: Status) =>
      replace(getItems().map((item) => (item.status === from ? { ...item, status } : item))),

    /** The item is not on the page until it is passed to `replace`. */
    createItem(facts: FileFacts, picked?: File): FileQueueItem {
      const item = createItem(`file-item-${++lastId}`, facts)
      sources.set(item.id, { picked })
      return item
    },

    setFile: (id: string, picked: File) => void sources.set(id, { picked }),

    hasFile: ({ id, path }: FileQueueItem) => Boolean(path || sources.get(id)?.picked),

    /** Unlike a picked file, one that was read back holds all its bytes, up to 1 GiB. */
    releaseFile(id: string): void {
      delete sources.get(id)?.readBack
    },

    /** Computed at most once. Empty when the file cannot be read. */
    async hashFor(item: FileQueueItem): Promise<string> {
      const source = sources.get(item.id)
      if (item.sourceHash || !source) return item.sourceHash
      source.hash ??= computeHash(item)
      return source.hash
    },
  }
}
