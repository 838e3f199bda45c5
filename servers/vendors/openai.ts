import { Hono } from 'hono'
import { ASK_ANSWER } from '../askAnswer'
import type { Recogniser } from '../recogniser/recogniser'
import { transcribe, UnreadableAudio } from '../recogniser/transcribe'

/** The OpenAI endpoints that the application calls. Any key in OpenAI's format is accepted. */
export function createOpenAi(recogniser: Recogniser) {
  const refuse = (message: string, code: string | null = null) => ({
    error: { message, type: 'invalid_request_error', param: null, code },
  })

  return (
    new Hono()
      .use(async (c, next) => {
        if (c.req.header('Authorization')?.startsWith('Bearer sk-')) return next()
        return c.json(refuse('Incorrect API key provided.', 'invalid_api_key'), 401)
      })
      .get('/models', (c) => {
        const ids = ['whisper-1', 'gpt-4o-transcribe', 'gpt-4o-mini-transcribe', 'gpt-4.1-mini']
        return c.json({ object: 'list', data: ids.map((id) => ({ id, object: 'model', owned_by: 'system' })) })
      })
      .post('/audio/transcriptions', async (c) => {
        const { file, model } = await c.req.parseBody()
        if (!(file instanceof Blob) || !model) return c.json(refuse('you must provide a model and a file'), 400)
        try {
          return c.json({ text: (await transcribe(recogniser, file)).text })
        } catch (error) {
          if (!(error instanceof UnreadableAudio)) throw error
          return c.json(refuse('Audio file might be corrupted or unsupported', 'invalid_value'), 400)
        }
      })
      // There is no language model here: it echoes the user's message.
      .post('/chat/completions', async (c) => {
        const { model, messages, response_format } = await c.req.json()
        // Only Ask wants JSON.
        const content = response_format ? JSON.stringify(ASK_ANSWER) : (messages.at(-1)?.content ?? '')
        const message = { role: 'assistant', content }
        return c.json({ object: 'chat.completion', model, choices: [{ index: 0, message, finish_reason: 'stop' }] })
      })
  )
}
