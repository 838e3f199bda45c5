/**
 * Lets a run from the repository map the catalog's ids to other files: `--model-catalog=FILE`. Tests use it to run the
 * real runtimes on tiny models. An installed application ignores the argument: its tests build the catalog in.
 */
import { readFileSync } from 'node:fs'
import os from 'node:os'

export const MODEL_CATALOG_ARGUMENT = '--model-catalog='

export interface CatalogOverride {
  /** By model id, the fields that replace the catalog's. */
  models: Record<string, object>
  /** The most threads that a runtime may use. */
  threads?: number
}

let override: CatalogOverride = { models: {} }

export function setCatalogOverride(next: CatalogOverride): void {
  override = next
}

export function readCatalogOverride(argv: readonly string[], isPackaged: boolean): CatalogOverride {
  const file = argv.find((argument) => argument.startsWith(MODEL_CATALOG_ARGUMENT))
  if (isPackaged || !file) return JSON.parse(import.meta.env.MAIN_VITE_MODEL_CATALOG ?? '{ "models": {} }')
  return JSON.parse(readFileSync(file.slice(MODEL_CATALOG_ARGUMENT.length), 'utf8'))
}

export const withOverride = <Model extends { id: string }>(model: Model): Model => ({
  ...model,
  ...override.models[model.id],
})

export const threadsUpTo = (limit: number): number => Math.min(limit, override.threads ?? os.availableParallelism())
