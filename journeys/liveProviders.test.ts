import { execFile } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { expect, inject } from 'vitest'
import { repository } from '../scripts/install.mjs'
import { type Servers, startServers } from '../servers/start'
import type { Desk } from './desk'
import { resembles, SPEECH } from './desk/speech'
import { startWriting } from './desk/writer'
import { journey } from './journey'

const BUILD_DEVELOPMENT_PAGES = `
  const { config } = await (await import('electron-vite')).resolveConfig({ mode: 'development' }, 'build')
  config.renderer.build.outDir = process.argv[1]
  await (await import('vite')).build(config.renderer)
`

const inDevelopment = journey.extend('developmentServers', async ({ task: _ }, { onCleanup }) => {
  const pagesFolder = mkdtempSync(join(tmpdir(), 'pages-'))
  const servers = await startServers({ pagesFolder })
  onCleanup(async () => {
    await servers.stop()
    rmSync(pagesFolder, { recursive: true })
  })
  const build = ['--input-type=module', '--eval', BUILD_DEVELOPMENT_PAGES, pagesFolder]
  await promisify(execFile)(process.execPath, build, { cwd: repository })
  return servers
})

async function chooseAssemblyAi(desk: Desk, servers: Servers) {
  const writer = await startWriting(desk, servers, inject('built'))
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

    servers.steering.tell({ path: '/speech', socket: { hears: 'Субтитры сделал Петя' } })
    servers.steering.tell({ path: '/cloud/transcribe', answer: { body: { text: 'Checked again.' } } })
    await dictate()
    await expect.poll(writer.written).toMatch(/checked again$/)
  },
  180_000,
)

journey('a production build ignores the choice of a provider', async ({ desk, servers }) => {
  const { dictate, billedProviders } = await chooseAssemblyAi(desk, servers)
  await dictate()
  await expect.poll(billedProviders).toEqual(['soniox'])
})
