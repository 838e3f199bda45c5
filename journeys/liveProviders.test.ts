/*
 * Compares how a development build and a production build treat a live transcription provider
 * stored in the page. Both tests write the same setting through chooseAssemblyAi and read from the
 * database which provider was billed. The application is the same built one each time; what
 * differs is the folder from which the servers take the pages.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, inject } from 'vitest'
import { settingsFor } from '../scripts/buildSettings'
import { compileApplication } from '../scripts/compile'
import { type Servers, startServers } from '../servers/start'
import type { Desk } from './desk'
import { resembles, SPEECH } from './desk/speech'
import { startWriting } from './desk/writer'
import { journey } from './journey'

const inDevelopment = journey.extend('developmentServers', async ({ task: _ }, { onCleanup }) => {
  const folder = mkdtempSync(join(tmpdir(), 'development-build-'))
  const servers = await startServers({ pagesFolder: join(folder, 'pages') })
  // Registered before the build, so that a failing build is cleaned up too. The servers stop
  // first, because they use the folder.
  onCleanup(async () => {
    await servers.stop()
    rmSync(folder, { recursive: true })
  })
  await compileApplication(settingsFor({}, 'development'), folder)
  return servers
})

async function chooseAssemblyAi(desk: Desk, servers: Servers) {
  const writer = await startWriting(desk, servers, inject('built'))
  // No reload follows, so a build that honours the setting must read it while running.
  await writer.page.evaluate(() => {
    window.localStorage.setItem('vudedir_assemblyai_live_enabled', '1')
    window.localStorage.setItem('vudedir_live_transcription_provider', 'assemblyai')
  })
  return {
    writer,
    async dictate() {
      await writer.startDictation()
      await desk.microphone.hear(SPEECH.amiable.file)
      await writer.pressDictationKey()
    },
    async billedProviders() {
      // Counts only finished sessions, which is why the callers poll.
      const query = "select details->>'provider' as provider from live_sessions where outcome = 'finished'"
      return (await servers.backend.database.query<{ provider: string }>(query)).rows.map((row) => row.provider)
    },
  }
}

inDevelopment(
  'a development build dictates through the chosen provider, and re-checks a damaged transcript',
  async ({ desk, developmentServers: servers }) => {
    const { writer, dictate, billedProviders } = await chooseAssemblyAi(desk, servers)
    await dictate()
    await expect.poll(writer.written).toSatisfy(resembles(SPEECH.amiable))
    await expect.poll(billedProviders).toEqual(['assemblyai'])

    // A Cyrillic line for an English recording counts as damaged. The application then asks the
    // transcription endpoint, and that answer is what gets written.
    servers.steering.tell({ path: '/speech', socket: { hears: 'Субтитры сделал Петя' } })
    servers.steering.tell({ path: '/cloud/transcribe', answer: { body: { text: 'Checked again.' } } })
    await dictate()
    // The server answers 'Checked again.', but written yields lower case without the final full
    // stop. The pattern is tied to the end only, since the first dictation stands before it.
    await expect.poll(writer.written).toMatch(/checked again$/)
  },
  180_000,
)

journey('a production build ignores the provider setting', async ({ desk, servers }) => {
  const { dictate, billedProviders } = await chooseAssemblyAi(desk, servers)
  await dictate()
  await expect.poll(billedProviders).toEqual(['soniox'])
})
