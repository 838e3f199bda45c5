/*
 * Prints each import chain from Local modules to cloud code; a single one makes the exit code 1.
 */
import { join } from 'node:path'
import { findCloudImports } from './localIsolation'

for (const chain of findCloudImports(join(import.meta.dirname, '../../app/src'))) {
  console.error(`Local mode must not reach cloud code:\n  ${chain.join('\n  imports ')}`)
  process.exitCode = 1
}
