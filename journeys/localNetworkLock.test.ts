/*
 * Runs the desktop application in Local mode against test servers behind TLS and checks from both
 * ends what leaves the device. The page reports the lock's own statistics, while the servers
 * record the requests that reach them. The first journey shows that two addresses answer
 * beforehand, are blocked after a dictation, and answer again in cloud mode. The second breaks,
 * restarts and redirects a model download that has to pass the same lock.
 */
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { expect, inject } from 'vitest'
import { DEFAULT_LOCAL_MODEL_ID } from '../app/src/main/localAsr/localModelCatalog'
import { fileSize } from '../app/src/main/modelDownload/partialFile'
import { USUAL_ANSWER } from '../servers/models/mirror'
import { HARMLESS, MIRROR, startWritingLocally, switchMode, turnOnRewriting } from './desk/localMode'
import { restart } from './desk/restart'
import { isSignedIn } from './desk/signIn'
import { serveOverTls } from './desk/tlsFront'
import { journey } from './journey'

/**
 * An error status still counts as arriving, because fetch resolves for it; a rejected fetch
 * becomes false.
 */
const arrives = (page: Page, address: string) =>
  page.evaluate((address) => fetch(address).then(Boolean, () => false), address)
const lockStats = (page: Page) => page.evaluate(() => window.desktopAPI.localMode.getNetworkStats())

journey(
  'nothing of a Local dictation leaves the device, and a page that tries is blocked',
  async ({ desk, servers }) => {
    const { cloud, backend } = await serveOverTls(desk, servers)
    // The query carries a marker word, so that the main log can be searched for it once the
    // address was blocked.
    const forbidden = [`${cloud}/health?token=secret`, `${backend}/health`]
    const writer = await startWritingLocally(desk, servers, inject('built'), {
      // Without this proof that both servers answer, a later false could simply mean that they are
      // down.
      async beforeWriting(page) {
        for (const address of forbidden) expect(await arrives(page, address)).toBe(true)
      },
    })
    const { page } = writer
    await turnOnRewriting(page)
    const before = await lockStats(page)
    const requests = servers.steering.watch()

    await writer.dictate('Hello world.')
    await expect.poll(writer.letter.text).toBe(`${USUAL_ANSWER} `)
    await expect.poll(writer.history).toMatchObject([{ status: 'completed' }])
    // The application did not even try.
    expect((await lockStats(page)).blocked).toBe(before.blocked)

    // Both attempts are counted, and the newest comes first: cloud is tried before backend, so
    // backend leads the list. The recorded path is expected without the query.
    for (const address of forbidden) expect(await arrives(page, address)).toBe(false)
    const { blocked, recent } = await lockStats(page)
    expect(blocked).toBe(before.blocked + 2)
    expect(recent.slice(0, 2)).toMatchObject([
      { host: 'backend.vudedir.test', path: '/backend/health' },
      { host: 'cloud.vudedir.test', path: '/cloud/health' },
    ])
    expect(requests.filter((request) => !HARMLESS.test(request))).toEqual([])
    expect(writer.vudedir.mainLog()).not.toContain('secret')

    await switchMode(page, 'cloud')
    expect(await arrives(page, `${cloud}/health`)).toBe(true)
    expect(requests).toContain('GET /cloud/health')
  },
)

journey(
  'the speech model downloads through the lock, despite a broken connection and a restart',
  async ({ desk, servers }) => {
    await serveOverTls(desk, servers)
    const writer = await startWritingLocally(desk, servers, inject('built'), { installed: [] })
    const { vudedir } = writer
    const status = async (page: Page) =>
      (await page.evaluate(() => window.desktopAPI.localAsr.getStatus())).models[0]?.status
    await writer.pressDictationKey()
    await expect.poll(vudedir.mainLog).toContain('Recording start refused: local-speech-model-missing')

    const partial = join(desk.home, `.config/Vudedir/models/asr/.${DEFAULT_LOCAL_MODEL_ID}.tar.bz2.part`)
    // The mirror stalls twice after 1000 bytes each. Breaking the first connection makes the
    // download resume, so the partial file grows from 1000 to 2000 bytes.
    servers.steering.tell({ path: MIRROR, times: 2, stallsAfterBytes: 1000 })
    // The void lets evaluate return at once; awaiting a stalled download would hold up the
    // journey.
    await writer.page.evaluate(() => void window.desktopAPI.localAsr.downloadModel())
    await expect.poll(() => fileSize(partial)).toBe(1000)
    servers.steering.breakStalled()
    await expect.poll(() => fileSize(partial)).toBe(2000)

    const page = await restart(vudedir)
    expect(vudedir.mainLog()).toContain('[localNetworkLock] installed { enabled: true }')
    await isSignedIn(page)
    expect(await status(page)).toMatchObject({ state: 'not-installed', partialBytes: 2000 })

    // The main process obeys the lock too: a mirror that redirects elsewhere is not followed.
    const elsewhere = { Location: 'https://cloud.vudedir.test/cloud/health' }
    // The redirect is served once. The download must still end as installed, with the redirect's
    // target listed by the lock but absent from what the servers received.
    servers.steering.tell({ path: MIRROR, times: 1, answer: { status: 302, headers: elsewhere } })
    const requests = servers.steering.watch()
    await page.evaluate(() => window.desktopAPI.localAsr.downloadModel())
    expect(await status(page)).toMatchObject({ state: 'installed' })
    expect((await lockStats(page)).recent).toContainEqual(expect.objectContaining({ path: '/cloud/health' }))
    expect(requests).not.toContain('GET /cloud/health')
    expect(await page.evaluate(() => window.desktopAPI.localAsr.benchmark())).toMatchObject({ textLength: 27 })
  },
)
