/*
 * Checks which source wins when several define the same service address, and which local addresses
 * fill the gaps. The files are written to a temporary folder and the environment is passed in, so
 * the developer's own settings have no influence.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, it, onTestFinished } from 'vitest'
import { LOCAL_SETTINGS, readEnvironment, settingsFor } from './buildSettings'

it('prefers the environment, then the .env files, then the local servers', () => {
  const folder = mkdtempSync(join(tmpdir(), 'deployment-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  mkdirSync(join(folder, 'app'))
  writeFileSync(join(folder, '.env'), 'VITE_EU_CLOUD_RUN_URL=https://eu\nVITE_DOCS_URL=a\nVITE_WEBSITE_URL=a\nSECRET=1')
  writeFileSync(join(folder, 'app/.env.desktop'), 'VITE_DOCS_URL=b\nVITE_WEBSITE_URL=b')

  // `SECRET` is dropped for lacking the `VITE_` prefix. Naming one cloud address removes the local
  // automation and Soniox addresses, while the other cloud address still falls back to the local
  // server.
  expect(settingsFor(readEnvironment(folder, { VITE_WEBSITE_URL: 'c', VITE_GEMINI_API_URL: 'd' })).addresses).toEqual({
    VITE_EU_CLOUD_RUN_URL: 'https://eu',
    VITE_US_CLOUD_RUN_URL: 'http://localhost:3000/cloud',
    VITE_OPENAI_API_URL: 'http://localhost:3000/openai/v1',
    VITE_DOCS_URL: 'b',
    VITE_WEBSITE_URL: 'c',
    VITE_GEMINI_API_URL: 'd',
  })
})

it('points the other live providers at the local servers only for development', () => {
  expect(settingsFor({}, 'development').addresses).toHaveProperty('VITE_DEEPGRAM_EU_LIVE_URL')
  expect(LOCAL_SETTINGS.addresses).not.toHaveProperty('VITE_DEEPGRAM_EU_LIVE_URL')
})
