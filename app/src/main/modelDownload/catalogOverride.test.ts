import { writeFileSync } from 'node:fs'
import path from 'node:path'
import { expect, it } from 'vitest'
import { temporaryFolder } from '../../../testing/localModels'
import { readCatalogOverride } from './catalogOverride'

it('an installed application accepts no other catalog', () => {
  const file = path.join(temporaryFolder(), 'catalog.json')
  const other = { threads: 1, models: { 'qwen3-4b-q4km': { sha256: 'other' } } }
  writeFileSync(file, JSON.stringify(other))
  const argv = ['vudedir', `--model-catalog=${file}`]
  expect(readCatalogOverride(argv, false)).toEqual(other)
  expect(readCatalogOverride(argv, true)).toEqual({ models: {} })
})
