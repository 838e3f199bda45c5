/*
 * Answers OpenAI's model list, transcription and chat calls locally, with the recogniser for
 * speech and no language model for text. One middleware checks the key and the account's credit
 * before a route runs. The POST routes then check their fields one after the other and return at
 * the first problem, so the order of the checks decides which error a request with several
 * mistakes gets.
 */
import { Hono } from 'hono'
import { OWN_KEY_MODELS, ownKeyModelsOf } from '../../app/src/shared/ownKeyModels'
import { ASK_ANSWER } from '../askAnswer'
import type { Recogniser } from '../recogniser/recogniser'
import { transcribe, UnreadableAudio } from '../recogniser/transcribe'
import { echo } from './echo'

const AUDIO_FORMATS = ['flac', 'mp3', 'mp4', 'mpeg', 'mpga', 'm4a', 'ogg', 'wav', 'webm']
const MAX_FILE_BYTES = 25 * 1024 * 1024

const refuse = (message: string, code: string | null = null, type = 'invalid_request_error') => ({
  error: { message, type, param: null, code },
})

/** The answer for a retired model too. */
const modelNotFound = (model: unknown) =>
  refuse(`The model \`${model}\` does not exist or you do not have access to it.`, 'model_not_found')

/**
 * A model must have the requested ability, not just be listed: `gpt-transcribe` is unknown to the
 * chat route, which answers 404.
 */
const has = (ability: 'transcribe' | 'write', model: unknown) =>
  ownKeyModelsOf('openai', ability).some(({ id }) => id === model)

/** The OpenAI endpoints that the application calls. Any key in OpenAI's format is accepted. */
export function createOpenAi(recogniser: Recogniser) {
  return new Hono()
    .use(async (c, next) => {
      const key = c.req.header('Authorization')
      if (!key?.startsWith('Bearer sk-')) return c.json(refuse('Incorrect API key provided.', 'invalid_api_key'), 401)
      // Without credit, an account may still list the models.
      if (key !== 'Bearer sk-no-credit' || c.req.method === 'GET') return next()
      return c.json(refuse('You have no credits remaining.', 'credit_balance_exhausted', 'insufficient_quota'), 429)
    })
    .get('/models', (c) => {
      const models = OWN_KEY_MODELS.filter(({ provider }) => provider === 'openai')
      const data = models.map(({ id }) => ({
        id,
        object: 'model',
        created: 0,
        owned_by: 'system',
        shutdown_date: null,
      }))
      return c.json({ object: 'list', data })
    })
    .post('/audio/transcriptions', async (c) => {
      const { file, model, language, response_format: format = 'json' } = await c.req.parseBody()
      // A form field can also arrive as plain text, so `instanceof` rejects a string as well as a
      // missing file.
      if (!(file instanceof File) || !model) return c.json(refuse('you must provide a model and a file'), 400)
      if (!has('transcribe', model)) return c.json(modelNotFound(model), 404)
      if (language) return c.json(refuse(`${model} does not support 'language'. Use 'languages' instead.`), 400)
      if (format !== 'json') return c.json(refuse(`response_format '${format}' is not compatible with ${model}.`), 400)
      if (file.size > MAX_FILE_BYTES) return c.json(refuse('Maximum content size limit exceeded'), 413)
      // Only the file name decides the format, and the text after the last dot must match exactly:
      // `audio.wav` gives `wav`, which passes, while `audio.xm4a` gives `xm4a`, which does not.
      if (!AUDIO_FORMATS.includes(file.name.split('.').at(-1) ?? '')) {
        return c.json(refuse(`Invalid file format. Supported formats: ${AUDIO_FORMATS}`), 400)
      }
      try {
        const { text } = await transcribe(recogniser, file)
        // An empty transcript reports no language; any other reports English.
        return c.json({ text, languages: text ? [{ code: 'en' }] : [] })
      } catch (error) {
        if (!(error instanceof UnreadableAudio)) throw error
        return c.json(refuse('Audio file might be corrupted or unsupported', 'invalid_value'), 400)
      }
    })
    .post('/chat/completions', async (c) => {
      const { model, messages, response_format, reasoning_effort: effort, temperature, top_p } = await c.req.json()
      if (!has('write', model)) return c.json(modelNotFound(model), 404)
      // `??` rather than `||` keeps a temperature of 0 as a value, so 0 is refused too. Leaving
      // out `reasoning_effort` counts as reasoning, because only the exact string "none" lifts the
      // check.
      if (effort !== 'none' && (temperature ?? top_p) !== undefined) {
        return c.json(refuse('temperature and top_p need reasoning_effort "none".', 'unsupported_value'), 400)
      }
      // Only Ask wants JSON.
      const content = response_format ? JSON.stringify(ASK_ANSWER) : echo(messages.at(-1)?.content)
      const message = { role: 'assistant', content }
      return c.json({ object: 'chat.completion', model, choices: [{ index: 0, message, finish_reason: 'stop' }] })
    })
}
