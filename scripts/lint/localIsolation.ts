/** Local mode promises that no word leaves the device, so its modules may not import cloud code, however indirectly. */
import { readdirSync, readFileSync } from 'node:fs'
import { join, posix } from 'node:path'

/** Paths are relative to the source folder. */
const LOCAL_MODULE = /^local\/|(^|\/)(LocalActionsView|localPromptHandlers|localFileTranscription)[./]/

const CLOUD_MODULES = [
  /^services\/(account|cloud|live)\//,
  /^services\/(supabase|cloudRun)/,
  // Only the modules themselves: the folders with the same names contain steps that need no network.
  /^services\/(analytics|whisperClient|textProcessor)(\/index)?\.tsx?$/,
  /(^|\/)(gpt|apiKeyHealth|ownKeyClients)\.tsx?$/,
  /(promptReplay|contextRegenerate|promptWorkflow)\.tsx?$/,
  /gemini/i,
]
const CLOUD_PACKAGE = /^(@supabase\/supabase-js|openai|@google\/genai|@google\/generative-ai)(\/|$)/

/** Static and dynamic imports, re-exports and imports for side effects. */
const IMPORT = /\b(?:from|import)\s*\(?\s*['"`]([^'"`\n]+)['"`]/g
const SCRIPT = /\.tsx?$/

/** For each piece of cloud code that a Local module reaches, the shortest chain of imports that leads to it. */
export function findCloudImports(sourceFolder: string): string[][] {
  const scripts = new Set(
    readdirSync(sourceFolder, { recursive: true, encoding: 'utf8' })
      .map((path) => path.replaceAll('\\', '/'))
      .filter((path) => SCRIPT.test(path) && !path.includes('.test.')),
  )

  function importsOf(script: string): string[] {
    return [...readFileSync(join(sourceFolder, script), 'utf8').matchAll(IMPORT)].flatMap(([, name = '']) => {
      if (!name.startsWith('.')) return CLOUD_PACKAGE.test(name) ? name : []
      const path = posix.join(posix.dirname(script), name.replace(/\?.*/, ''))
      const candidates = ['', '.ts', '.tsx', '/index.ts', '/index.tsx'].map((ending) => path + ending)
      return candidates.find((candidate) => scripts.has(candidate)) ?? []
    })
  }

  const chains = new Map([...scripts].filter((path) => LOCAL_MODULE.test(path)).map((path) => [path, [path]]))
  const violations: string[][] = []
  // The loop also visits the entries that it adds, which makes the search breadth-first.
  for (const [name, chain] of chains) {
    if (CLOUD_PACKAGE.test(name) || CLOUD_MODULES.some((pattern) => pattern.test(name))) violations.push(chain)
    else for (const next of importsOf(name)) if (!chains.has(next)) chains.set(next, [...chain, next])
  }
  return violations
}
