/*
 * Posts to the cloud's HTTP routes on servers that are started once, as two accounts signed in
 * with one-time codes. `ask` merges the HTTP status into the JSON answer, so one matcher checks
 * both. The tests share one database, and the usage test reads what the transcription test before
 * it recorded, so those two must keep their order. The ledger tests open sessions of their own.
 */
import { execFileSync } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { WebSocket } from 'ws'
import { isLinux } from '../../app/testing/platform'
import { installSpeechModel } from '../recogniser/speechModel'
import { type Servers, startServers } from '../start'

const sentence = '/usr/share/pocketsphinx/test/data/librivox/sense_and_sensibility_01_austen_64kb-0930.wav'
const words = 'He might even have been made amiable himself.'

let servers: Servers
let ada: string
let ben: string

beforeAll(async () => {
  await installSpeechModel()
  servers = await startServers()
  ada = await accessToken('ada@example.com')
  ben = await accessToken('ben@example.com')
})
afterAll(() => servers.stop())

/**
 * The first request must complete before `codeFor` is evaluated, because it is what makes the
 * backend issue a code for this address.
 */
async function accessToken(email: string) {
  const post = async (path: string, body: object) => {
    const headers = { apikey: servers.backend.anonKey }
    const url = `${servers.addresses.backend}/auth/v1/${path}`
    return (await fetch(url, { method: 'POST', headers, body: JSON.stringify(body) })).json()
  }
  await post('otp', { email })
  return (await post('verify', { type: 'email', email, token: servers.backend.codeFor(email) })).access_token as string
}

async function ask(path: string, body: object, token = ada) {
  const answer = await fetch(`${servers.addresses.cloud}/${path}`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${token}` },
    body: body instanceof FormData ? body : JSON.stringify(body),
  })
  // The body is spread last, so an answer with a `status` field of its own would hide the HTTP
  // status.
  return { status: answer.status, ...(await answer.json()) }
}

function upload(audio: BlobPart, more: Record<string, string> = {}) {
  const form = new FormData()
  form.append('audio', new Blob([audio]), 'blob')
  for (const [name, value] of Object.entries(more)) form.append(name, value)
  return form
}

it.each(['process-text', 'transcribe', 'soniox/token', 'usage/live-session/start'])(
  '%s requires authentication',
  async (path) => {
    // The anonymous key belongs to no user, so the empty body is enough: `needsUser` answers
    // before a handler reads it.
    expect(await ask(path, {}, servers.backend.anonKey)).toMatchObject({ status: 401 })
  },
)

it('returns text unchanged', async () => {
  expect(await ask('process-text', { type: 'live_cleanup', text: 'so hello' })).toEqual({
    status: 200,
    text: 'so hello',
  })
})

describe.runIf(isLinux)('recordings', () => {
  let webm: Buffer<ArrayBuffer>
  beforeAll(() => {
    webm = execFileSync('ffmpeg', ['-loglevel', 'error', '-i', sentence, '-c:a', 'libopus', '-f', 'webm', '-'])
  })

  it('are transcribed', async () => {
    expect(await ask('transcribe', upload(webm))).toEqual({ status: 200, text: words })
    const part = upload(readFileSync(sentence), { fileJobId: 'one' })
    expect(await ask('transcribe/file', part)).toEqual({ status: 200, text: words })
    expect(await ask('transcribe/file', part)).toMatchObject({ status: 200 })
  })

  it("count towards the sender's usage", async () => {
    const { rows } = await servers.backend.database.query(
      'select files_today::int, minutes_today > 0 as dictated from daily_usage_summary',
    )
    // Two uploads above went to `transcribe/file` with the job `one`, and they count as one file.
    expect(rows).toEqual([{ files_today: 1, dictated: true }])
  })

  it('are rejected when unreadable', async () => {
    // Text in the audio field passes the `Blob` check and fails in decoding; an empty form fails
    // the check itself.
    expect(await ask('transcribe', upload('nonsense'))).toMatchObject({ status: 400, code: 'audio-unreadable' })
    expect(await ask('transcribe', new FormData())).toMatchObject({ status: 400, code: 'audio-missing' })
  })
})

describe('the ledger', () => {
  const events = async (id: string, ...names: string[]) => {
    const statuses = []
    // One request at a time, because each status depends on the state that the previous event
    // left.
    for (const name of names) {
      statuses.push((await ask(`usage/live-session/${name}`, { liveSessionId: id, sessionDurationSeconds: 3 })).status)
    }
    return statuses
  }
  const open = async () => (await ask('soniox/token', {})).live_session_id

  // A refused event changes nothing: in the third row `finish` gets 409 without a reservation, and
  // `start` and `finish` then succeed. In the fourth, `cancel` settles an unreserved session,
  // which `start` can no longer reserve.
  it.each([
    [
      ['start', 'finish', 'finish', 'cancel'],
      [200, 200, 409, 409],
    ],
    [
      ['start', 'start', 'cancel', 'finish'],
      [200, 409, 200, 409],
    ],
    [
      ['finish', 'start', 'finish'],
      [409, 200, 200],
    ],
    [
      ['cancel', 'start'],
      [200, 409],
    ],
  ])('responds to %j with %j', async (names, statuses) => {
    expect(await events(await open(), ...names)).toEqual(statuses)
  })

  it('only finds sessions of the calling account', async () => {
    const id = await open()
    expect(await ask('usage/live-session/cancel', { liveSessionId: id }, ben)).toMatchObject({ status: 404 })
    expect(await events('made-up', 'cancel')).toEqual([404])
    // The owner's cancel still succeeds, which shows that the attempt by the other account did not
    // settle the session.
    expect(await events(id, 'cancel')).toEqual([200])
  })

  it('issues a key and a URL that open a live speech session', async () => {
    const { token, websocket_url } = await ask('soniox/token', { expiresInSeconds: 60 })
    const socket = new WebSocket(websocket_url, ['soniox-api-key', token])
    // Listens before the socket opens, so that no message can be missed.
    const message = new Promise((resolve) => socket.once('message', (data) => resolve(JSON.parse(String(data)))))
    await new Promise((resolve) => socket.once('open', resolve))
    socket.send(JSON.stringify({ audio_format: 'pcm_s16le', sample_rate: 16_000 }))
    socket.send('')
    expect(await message).toMatchObject({ finished: true })
  })
})
