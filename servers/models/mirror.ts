/** Puts the tiny test models into a model mirror, under the ids and file names of the application's own catalog. */
import { execFileSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { create } from 'tar'
import { archiveName, requireModel } from '../../app/src/main/localAsr/localModelCatalog'
import { LOCAL_LLM_MODELS } from '../../app/src/main/localLlm/localLlmCatalog'
import { MODEL_MIRROR_PATH } from '../../app/src/main/modelDownload/backend'
import type { CatalogOverride } from '../../app/src/main/modelDownload/catalogOverride'
import { type Answer, textModelFile } from './textModel'
import { toneModelFiles } from './toneModel'
import { playAsWav } from './tones'

const sevenZip = createRequire(import.meta.url).resolve('7z-wasm/bin/cli')

export const USUAL_ANSWER = 'This is the rewritten text.'

export interface TinyModelOptions {
  /** The text models' replies. The first is the default. */
  answers?: readonly Answer[]
  /** Replaces the speech model's archive. */
  speechArchive?: Buffer
}

/**
 * `filesFolder` holds the backend's public buckets, and `backendAddress` is where the application finds that backend.
 * Returns the catalog that pins these files, for `--model-catalog`.
 */
export function publishTinyModels(filesFolder: string, backendAddress: string, options: TinyModelOptions = {}) {
  const { answers = [{ text: USUAL_ANSWER }], speechArchive = toneArchive() } = options
  function publish(id: string, name: string, content: Buffer) {
    writeFiles(join(filesFolder, 'models', id), { [name]: content })
    const urls = [`${backendAddress}${MODEL_MIRROR_PATH}/${id}/${name}`]
    return { urls, sizeBytes: content.length, sha256: createHash('sha256').update(content).digest('hex') }
  }

  const speech = requireModel()
  const { urls, sizeBytes, sha256 } = publish(speech.id, archiveName(speech), speechArchive)
  // One thread, because extra threads busy-wait on a loaded machine.
  const catalog: CatalogOverride = { threads: 1, models: {} }
  const needs = { installedSizeBytes: 1_000_000, minTotalRamBytes: 0, recommendedTotalRamBytes: 0 }
  catalog.models[speech.id] = { urls, archiveSizeBytes: sizeBytes, archiveSha256: sha256, ...needs }
  const textModels = LOCAL_LLM_MODELS.map(({ id, filename }) => {
    const content = textModelFile(answers, id.startsWith('gemma') ? 'gemma4' : 'qwen2')
    catalog.models[id] = publish(id, filename, content)
    return { id, filename, content }
  })

  return {
    catalog,
    speechArchiveBytes: sizeBytes,
    /** Puts a model into the application's data folder, as a finished download does. */
    install(userDataFolder: string, id: string) {
      const text = textModels.find((model) => model.id === id)
      if (text) writeFiles(join(userDataFolder, 'models/llm', id), { [text.filename]: text.content })
      else writeFiles(join(userDataFolder, 'models/asr', id), speechModelFiles())
    },
  }
}

/** The tone model's files by name, as the speech model's archive holds them. */
export function speechModelFiles(): Record<string, Buffer | string> {
  const { files, benchmarkClip } = requireModel()
  const { encoder, decoder, joiner, tokens } = toneModelFiles()
  return {
    [files.encoder]: encoder,
    [files.decoder]: decoder,
    [files.joiner]: joiner,
    [files.tokens]: tokens,
    [benchmarkClip]: playAsWav('Hello world, we meet today.'),
  }
}

let packed: Buffer | undefined

/** Packed once, since many tests in a file ask for it. */
function toneArchive(): Buffer {
  packed ??= packArchive(speechModelFiles())
  return packed
}

/** A speech model's archive with these files in its top folder. The prefix is put before the path of each member. */
export function packArchive(files: Record<string, Buffer | string>, prefix = ''): Buffer {
  const { archiveRoot } = requireModel()
  const folder = mkdtempSync(join(tmpdir(), 'tone-model-'))
  try {
    writeFiles(join(folder, archiveRoot), files)
    create({ sync: true, cwd: folder, file: join(folder, 'model.tar'), prefix, preservePaths: true }, [archiveRoot])
    execFileSync(process.execPath, [sevenZip, 'a', '-tbzip2', 'model.tar.bz2', 'model.tar'], { cwd: folder })
    return readFileSync(join(folder, 'model.tar.bz2'))
  } finally {
    rmSync(folder, { recursive: true })
  }
}

function writeFiles(folder: string, files: Record<string, Buffer | string>): void {
  for (const [name, content] of Object.entries(files)) {
    mkdirSync(dirname(join(folder, name)), { recursive: true })
    writeFileSync(join(folder, name), content)
  }
}
