/*
 * Tests `findProblems` by starting from a deployment without problems and spoiling one thing at a
 * time. The first test shows that the starting point is accepted, so a problem in a later test
 * must come from the value that it changed.
 */
import { expect, it } from 'vitest'
import digests from '../../app/src/main/modelDownload/modelDigests.json'
import { findProblems } from './deployment'

/**
 * Shaped like a JSON Web Token, with three parts separated by dots. Only the middle one, which
 * holds the role, matters to the check.
 */
const token = (role: string) => `e30.${Buffer.from(JSON.stringify({ role })).toString('base64url')}.c2ln`
const deployment = {
  VUDEDIR_SUPABASE_URL: 'https://backend.example',
  VUDEDIR_SUPABASE_ANON_KEY: token('anon'),
  VITE_EU_CLOUD_RUN_URL: 'https://eu.example',
  VITE_US_CLOUD_RUN_URL: 'https://us.example',
  VITE_SONIOX_LIVE_URL: 'wss://speech.example',
}
/**
 * Has both digests because speech models are checked by `archiveSha256` and language models by
 * `sha256`.
 */
const pinned = { sha256: 'a'.repeat(64), archiveSha256: 'a'.repeat(64) }
const models = Object.fromEntries(Object.keys(digests).map((id) => [id, pinned]))

it('accepts a complete deployment', () => expect(findProblems(deployment, { models })).toEqual([]))

it.each([
  ['VUDEDIR_SUPABASE_URL', undefined, 'is missing'],
  ['VUDEDIR_SUPABASE_URL', 'http://localhost:3000/backend', 'is not an https address'],
  ['VITE_EU_CLOUD_RUN_URL', 'eu.example', 'is not an https address'],
  ['VITE_US_CLOUD_RUN_URL', '', 'is missing'],
  ['VITE_AUTOMATION_URL', 'http://localhost:3000/automation', 'is not encrypted'],
  ['VUDEDIR_SUPABASE_ANON_KEY', ' ', 'is missing'],
  ['VUDEDIR_SUPABASE_ANON_KEY', token('service_role'), 'holds a secret key'],
  ['VUDEDIR_SUPABASE_ANON_KEY', 'sb_secret_1', 'holds a secret key'],
])('refuses %s = %j', (name, value, problem) => {
  // The list must have exactly one entry, so a missing address may not also be reported as a wrong
  // one.
  expect(findProblems({ ...deployment, [name]: value }, { models })).toEqual([
    expect.stringContaining(`${name} ${problem}`),
  ])
})

// One speech model and one language model, because their digests come from different fields.
it.each(['nemotron-3.5-streaming-560ms-int8', 'qwen3-4b-q4km'])('refuses %s without its digest', (id) => {
  const catalog = { models: { ...models, [id]: { sha256: '', archiveSha256: '' } } }
  expect(findProblems(deployment, catalog)).toEqual([expect.stringContaining(`${id} has no digest`)])
})
