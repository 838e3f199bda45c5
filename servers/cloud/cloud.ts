/*
 * Serves the cloud's HTTP routes on top of a backend, a recogniser and a speech server. Requests
 * other than the health check pass `needsUser`, which turns the bearer token into the user id that
 * the handlers read from the context. Recordings are transcribed and then counted as usage. A live
 * session takes several requests: a token route opens a ledger entry and returns its id with a
 * socket address, and the client then reports start, finish or cancel under that id.
 */
import { randomUUID } from 'node:crypto'
import { type Context, Hono } from 'hono'
import { createMiddleware } from 'hono/factory'
import { ASK_ANSWER } from '../askAnswer'
import type { Backend } from '../backend/backend'
import { asServer } from '../backend/database'
import type { Recogniser } from '../recogniser/recogniser'
import { transcribe, UnreadableAudio } from '../recogniser/transcribe'
import type { Speech } from '../speech/speech'
import { createLedger } from './ledger'
import { countWords, recordUsage } from './usage'

type Variables = { Variables: { userId: string } }

/** The managed cloud: text processing, transcription of recordings, and live speech with its ledger. */
export function createCloud({
  backend,
  recogniser,
  speech,
}: {
  backend: Backend
  recogniser: Recogniser
  speech: Speech
}) {
  const database = asServer(backend.database)
  const ledger = createLedger(database)

  const needsUser = createMiddleware<Variables>(async (c, next) => {
    const user = await backend.userOf(c.req.header('Authorization'))
    // Returning without `next()` ends the request here, so no handler runs without a user id.
    if (!user) return c.json({ error: 'Invalid token', code: 'unauthorized' }, 401)
    c.set('userId', user.id)
    return next()
  })

  async function transcribeUpload(c: Context<Variables>, kind: 'dictation' | 'file') {
    const { audio, fileJobId } = await c.req.parseBody()
    // A missing field is undefined and a plain text field is a string; both are answered as
    // missing audio.
    if (!(audio instanceof Blob)) return c.json({ error: 'No audio', code: 'audio-missing' }, 400)
    const { text, seconds } = await transcribe(recogniser, audio)
    // Recorded after the transcription, so a recording that throws `UnreadableAudio` adds no
    // usage.
    await recordUsage(database, c.get('userId'), { kind, seconds, words: countWords(text), job: fileJobId?.toString() })
    return c.json({ text })
  }

  /** The credentials of the providers that only development builds use. */
  async function openLiveSession(c: Context<Variables>, socketPath: (token: string) => string) {
    const { expiresInSeconds = 60 } = await c.req.json()
    const token = speech.issueKey(expiresInSeconds)
    return c.json({
      token,
      live_session_id: await ledger.open(c.get('userId')),
      websocket_url: speechAddress(c) + socketPath(token),
    })
  }

  // The order of registration matters: `/health` comes before `needsUser` and so needs no token,
  // while the routes after it do.
  return (
    new Hono<Variables>()
      .onError((error, c) => {
        if (error instanceof UnreadableAudio) return c.json({ error: error.message, code: 'audio-unreadable' }, 400)
        return c.json({ error: error.message }, 500)
      })
      .get('/health', (c) => c.json({ ok: true }))
      .use(needsUser)

      // There is no language model here: the text is returned unchanged, unless a test overrides the response.
      .post('/process-text', async (c) => {
        const { type, text, prompt } = await c.req.json()
        // These two types count as a prompt, with zero seconds and words by the defaults of
        // `recordUsage`; others, such as `live_cleanup`, record nothing.
        if (type === 'ai_action' || type === 'context_ask')
          await recordUsage(database, c.get('userId'), { kind: 'prompt' })
        return c.json(type === 'context_ask' ? ASK_ANSWER : { text: text ?? prompt ?? '' })
      })

      .post('/transcribe', (c) => transcribeUpload(c, 'dictation'))
      .post('/transcribe/file', (c) => transcribeUpload(c, 'file'))

      .post('/soniox/token', async (c) => {
        const { expiresInSeconds = 60, maxSessionDurationSeconds = 600 } = await c.req.json()
        return c.json({
          token: speech.issueKey(expiresInSeconds, speech.sonioxKeyPrefix + randomUUID()),
          expires_at: new Date(Date.now() + expiresInSeconds * 1000).toISOString(),
          expires_in_seconds: expiresInSeconds,
          max_session_duration_seconds: maxSessionDurationSeconds,
          live_session_id: await ledger.open(c.get('userId')),
          websocket_url: speechAddress(c),
          soniox_region: 'global',
        })
      })

      .post('/:provider{assemblyai|deepgram}/token', (c) => openLiveSession(c, () => `/${c.req.param('provider')}`))
      .post('/gladia/live', (c) => openLiveSession(c, (token) => `/gladia?token=${token}`))
      .post('/:provider{aws|gemini}/live', (c) => openLiveSession(c, () => '/relay'))

      .post('/usage/live-session/:event', async (c) => {
        // What remains in `details` is stored with the session on finish or cancel, for example `{
        // sessionDurationSeconds: 3 }`.
        const { liveSessionId, ...details } = await c.req.json()
        const userId = c.get('userId')
        const event = c.req.param('event')
        // `ledger[event]` below is looked up by this name, so without the check a path ending in
        // `open` would call that method.
        if (event !== 'start' && event !== 'finish' && event !== 'cancel') return c.notFound()
        if (!liveSessionId) return c.json({ error: 'No live session id', code: 'live-session-id-missing' }, 400)

        const refusal =
          event === 'start'
            ? await ledger.reserve(userId, liveSessionId)
            : await ledger[event](userId, liveSessionId, details)
        if (refusal) return c.json({ error: 'Refused by the ledger', code: refusal.code }, refusal.status)
        // Reached after an accepted finish, so a repeated one, refused with 409, does not count
        // its seconds twice.
        if (event === 'finish') {
          // With `sessionDurationSeconds: 3` and no audio duration, 3 seconds are recorded; with
          // neither, `recordUsage` falls back to 0.
          const seconds = details.audioDurationSeconds ?? details.sessionDurationSeconds
          await recordUsage(database, userId, { kind: 'dictation', seconds, words: details.wordCount })
        }
        return c.json({ ok: true })
      })
  )
}

/** Uses the host name and scheme that the page used, because its security policy allows no others. */
const speechAddress = ({ req }: Context) =>
  `${req.header('X-Forwarded-Proto') === 'https' ? 'wss' : 'ws'}://${req.header('Host')}/speech`
