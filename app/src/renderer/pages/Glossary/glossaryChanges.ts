/** Each change starts from the stored list, not from what the page shows: the hotkey and sync write to it too. */
import {
  getCustomGlossary,
  getSmartGlossary,
  saveCustomGlossary,
  saveSmartGlossary,
} from '../../../services/settings/glossarySettings'
import { persistSnapshotNow } from '../../../services/settings/persistentSnapshot'
import { normalizeTermKey } from '../../../shared/sync/syncPayloads'
import { textKeyedRecord } from '../../../shared/textKeyedRecord'

const isSameTerm = (one: string, other?: string) => String(one).toLowerCase() === other?.toLowerCase()

/** Adds a term, or puts it in the place of the edited one. A term that is there already changes nothing. */
export function saveTerm(typed: string, edited?: string): void {
  const term = typed.trim()
  const terms = getSmartGlossary()
  const isEdited = (other: string) => isSameTerm(other, edited)
  if (terms.some((other) => isSameTerm(other, term) && !isEdited(other))) return
  saveSmartGlossary(terms.some(isEdited) ? terms.map((other) => (isEdited(other) ? term : other)) : [...terms, term])
  void persistSnapshotNow()
}

export function deleteTerm(term: string): void {
  saveSmartGlossary(getSmartGlossary().filter((other) => !isSameTerm(other, term)))
  void persistSnapshotNow()
}

export function saveReplacement({ term, replacement }: { term: string; replacement: string }, edited?: string): void {
  // Sync keeps one replacement for each of these keys.
  const heard = normalizeTermKey(term)
  const replacements = textKeyedRecord<string>(getCustomGlossary())
  if (edited !== undefined && edited !== heard) delete replacements[edited]
  replacements[heard] = replacement.trim().replaceAll('\r\n', '\n')
  saveCustomGlossary(replacements)
  void persistSnapshotNow()
}

export function deleteReplacement(heard: string): void {
  const replacements = textKeyedRecord<string>(getCustomGlossary())
  delete replacements[heard]
  saveCustomGlossary(replacements)
  void persistSnapshotNow()
}
