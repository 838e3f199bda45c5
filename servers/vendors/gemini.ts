/*
 * Answers Gemini's model list and content generation calls locally, using the given recogniser for
 * speech and no language model for text. A request passes the key check, then the checks of its
 * model and declared size, and only then is its body parsed. Inline audio makes it a
 * transcription; otherwise the requested response type decides between the fixed Ask answer and an
 * echo of the last part.
 */
import { Hono } from 'hono'
import { OWN_KEY_MODELS } from '../../app/src/shared/ownKeyModels'
import { ASK_ANSWER } from '../askAnswer'
import type { Recogniser } from '../recogniser/recogniser'
import { transcribe, UnreadableAudio } from '../recogniser/transcribe'
import { echo } from './echo'

interface Part {
  text?: string
  inlineData?: { data: string }
}

interface GenerationRequest {
  contents: { parts: Part[] }[]
  generationConfig?: { responseMimeType?: string }
}

const MAX_REQUEST_BYTES = 20 * 1024 * 1024

const refuse = (message: string, code = 400, status = 'INVALID_ARGUMENT') => ({ error: { code, message, status } })

const MODELS = OWN_KEY_MODELS.filter(({ provider }) => provider === 'gemini').map(({ id }) => `models/${id}`)

/** The Gemini endpoints that the application calls. Any key in one of Gemini's two formats is accepted. */
export function createGemini(recogniser: Recogniser) {
  return new Hono()
    .use(async (c, next) => {
      if (/^(AIza|AQ\.)/.test(c.req.header('x-goog-api-key') ?? '')) return next()
      return c.json(refuse('API key not valid. Please pass a valid API key.'), 400)
    })
    .get('/v1beta/models', (c) => c.json({ models: MODELS.map((name) => ({ name })) }))
    .post('/v1beta/models/:call{.+:generateContent}', async (c) => {
      // Everything from the first colon is cut off, so `gemini-x:generateContent` becomes
      // `models/gemini-x`, the form in which `MODELS` holds the names.
      const model = `models/${c.req.param('call').replace(/:.*/, '')}`
      if (!MODELS.includes(model)) {
        return c.json(refuse(`This model ${model} is no longer available to new users.`, 404, 'NOT_FOUND'), 404)
      }
      if (Number(c.req.header('Content-Length')) > MAX_REQUEST_BYTES) {
        return c.json(refuse(`Request payload size exceeds the limit: ${MAX_REQUEST_BYTES} bytes.`), 400)
      }
      const { contents, generationConfig } = await c.req.json<GenerationRequest>()
      // Only Ask wants JSON.
      const isAsk = generationConfig?.responseMimeType === 'application/json'
      const parts = contents.flatMap((content) => content.parts)
      // The first part with inline data wins, wherever it stands among the contents; text parts
      // beside it are ignored.
      const audio = parts.find((part) => part.inlineData)?.inlineData
      try {
        const text = audio
          ? (await transcribe(recogniser, new Blob([Buffer.from(audio.data, 'base64')]))).text
          : isAsk
            ? JSON.stringify(ASK_ANSWER)
            : echo(parts.at(-1)?.text)
        return c.json({
          candidates: [{ content: { role: 'model', parts: [{ text }] }, finishReason: 'STOP' }],
          modelVersion: model.replace('models/', ''),
        })
      } catch (error) {
        // Only audio that cannot be read counts as the client's mistake. Other errors are passed
        // on, so that they do not look like a bad request.
        if (!(error instanceof UnreadableAudio)) throw error
        return c.json(refuse('Unable to process input audio.'), 400)
      }
    })
}
