/** The on-device models of the main process's stand-in. A download runs until the test ends it. */
import type { LocalModelDescription } from '../../src/shared/localAsr'
import type { LocalLlmDescription } from '../../src/shared/localLlm'
import type { DownloadProgress, ModelState } from '../../src/shared/localModels'
import type { MainProcess } from './mainProcess'

export const SPEECH = 'speech'
export const COMPACT = 'qwen2.5-1.5b-instruct-q4km'
export const MEDIUM = 'qwen3-4b-q4km'
export const SMALL = 'qwen3.5-2b-q4km'
export const LARGE = 'gemma-4-e2b-it-qat-q4'

/**
 * The order of the keys is the order in which the overview lists the text models.
 */
const TEXT_SIZES = { [COMPACT]: 1_117_320_736, [MEDIUM]: 2_497_280_256, [SMALL]: 1_280_835_840, [LARGE]: 3_349_516_256 }
const SIZES: Record<string, number> = { [SPEECH]: 475_271_763, ...TEXT_SIZES }

interface Computer {
  installed?: string[]
  blockers?: LocalModelDescription['hardware']['blockers']
  ramGiB?: number
}

/**
 * Keeps the state of the models in this closure and answers their channels from it. Calling it
 * again for the same `main` replaces all these answers and starts from fresh state, which is how a
 * test gets other installed models, blockers or memory than the defaults. The returned functions
 * move a download along or end it.
 */
export function answerLocalModels(
  main: MainProcess,
  { installed = [SPEECH], blockers = [], ramGiB = 16 }: Computer = {},
) {
  // A model without an entry counts as not installed with no partial bytes, so deleting the entry
  // is all that removal takes.
  const states = new Map<string, ModelState>(installed.map((id) => [id, { state: 'installed' }]))
  // The function that settles each download's promise, by model id: without an argument it
  // resolves, with an error it rejects.
  const downloads = new Map<string, (failure?: Error) => void>()
  let activeModelId = COMPACT

  const sizeOf = (id: string) => SIZES[id] ?? 0
  const missing = (id: string, partialBytes = 0) =>
    ({ state: 'not-installed', partialBytes, totalBytes: sizeOf(id) }) as const
  const stateOf = (id: string) => states.get(id) ?? missing(id)
  // Built anew for every answer, so it shows the current state. The disk space required is archive
  // plus installed size: 475,271,763 + 682,300,000 = 1,157,571,763 bytes.
  const speech = () =>
    ({
      id: SPEECH,
      label: 'Nemotron 3.5 Streaming',
      archiveSizeBytes: sizeOf(SPEECH),
      installedSizeBytes: 682_300_000,
      languages: ['en', 'de', 'fr'] as readonly string[],
      status: { id: SPEECH, ...stateOf(SPEECH) },
      hardware: { blockers, requiredDiskBytes: sizeOf(SPEECH) + 682_300_000 },
    }) as LocalModelDescription
  const text = (id: string) =>
    ({
      id,
      label: id,
      sizeBytes: sizeOf(id),
      license: 'Apache-2.0',
      minRamGiB: 8,
      ramGiB,
      status: stateOf(id),
    }) as LocalLlmDescription
  const overview = () => ({ models: Object.keys(TEXT_SIZES).map(text), activeModelId })

  // The state is stored before it is sent, so a page that reacts by asking for the status gets the
  // same state. The promise resolves once every attached window has the message.
  function report(id: string, state: ModelState) {
    states.set(id, state)
    return main.send(id === SPEECH ? 'local-asr:download-progress' : 'local-llm:download-progress', { id, ...state })
  }
  const progress = (id: string, receivedBytes: number, phase: DownloadProgress['phase'] = 'downloading') =>
    report(id, { state: 'downloading', phase, receivedBytes, totalBytes: sizeOf(id) })
  // Stays pending until `end` is called for this id, so the page's request stays open as long as
  // the test wants.
  const download = (id: string) =>
    new Promise<void>((resolve, reject) => {
      downloads.set(id, (failure) => (failure ? reject(failure) : resolve()))
      void progress(id, 0)
    })
  // The windows receive the final state before the download request settles. Without a download
  // for this id, only the state changes.
  async function end(id: string, state: ModelState, failure?: Error) {
    await report(id, state)
    downloads.get(id)?.(failure)
  }
  // Forgets the partial bytes, whereas `fail` can keep some: `fail(COMPACT, 'offline', 500)`
  // leaves 500 of 1,117,320,736 bytes.
  const cancel = (id: string) => end(id, missing(id), new DOMException('This operation was aborted', 'AbortError'))
  const remove = (id: string) => void states.delete(id)

  main.answer('local-asr:get-status', () => ({ models: [speech()] }))
  // The description is built after the download has ended, so it already carries the new state.
  main.answer('local-asr:download-model', () => download(SPEECH).then(speech))
  main.answer('local-asr:cancel-download', () => cancel(SPEECH))
  // `remove` returns undefined, so the right side of `??` always runs, after the deletion.
  main.answer('local-asr:delete-model', () => remove(SPEECH) ?? speech())
  main.answer('local-llm:get-status', overview)
  main.answer('local-llm:preload', () => true)
  main.answer('local-llm:download-model', (id) => download(id).then(() => text(id)))
  main.answer('local-llm:cancel-download', cancel)
  main.answer('local-llm:delete-model', (id) => remove(id) ?? text(id))
  main.answer('local-llm:select-model', (id) => {
    activeModelId = id
    return overview()
  })

  return {
    progress,
    finish: (id: string) => end(id, { state: 'installed' }),
    fail: (id: string, message: string, partialBytes = 0) => end(id, missing(id, partialBytes), new Error(message)),
  }
}
