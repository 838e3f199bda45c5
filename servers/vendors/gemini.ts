import { Hono } from 'hono'
import { ASK_ANSWER } from '../askAnswer'
import type { Recogniser } from '../recogniser/recogniser'
import { transcribe, UnreadableAudio } from '../recogniser/transcribe'

interface Part {
  text?: string
  inlineData?: { data: string }
}

interface GenerationRequest {
  contents: { parts: Part[] }[]
  generationConfig?: { responseMimeType?: string }
}

/** The Gemini endpoints that the application calls. Any key in Gemini's format is accepted. */
export function createGemini(recogniser: Recogniser) {
  const refuse = (message: string) => ({ error: { code: 400, message, status: 'INVALID_ARGUMENT' } })

  return new Hono()
    .use(async (c, next) => {
      const key = c.req.header('x-goog-api-key') ?? c.req.query('key')
      if (key?.startsWith('AIza')) return next()
      return c.json(refuse('API key not valid. Please pass a valid API key.'), 400)
    })
    .get('/v1beta/models', (c) => c.json({ models: [{ name: 'models/gemini-2.5-flash-lite' }] }))
    .post('/v1beta/models/:call{.+:generateContent}', async (c) => {
      const { contents, generationConfig } = await c.req.json<GenerationRequest>()
      // Only Ask wants JSON.
      const isAsk = generationConfig?.responseMimeType === 'application/json'
      const parts = contents.flatMap((content) => content.parts)
      const audio = parts.find((part) => part.inlineData)?.inlineData
      try {
        // There is no language model here: it transcribes audio and echoes text.
        const text = audio
          ? (await transcribe(recogniser, new Blob([Buffer.from(audio.data, 'base64')]))).text
          : isAsk
            ? JSON.stringify(ASK_ANSWER)
            : (parts.at(-1)?.text ?? '')
        return c.json({
          candidates: [{ content: { role: 'model', parts: [{ text }] }, finishReason: 'STOP' }],
          modelVersion: c.req.param('call').replace(/:.*/, ''),
        })
      } catch (error) {
        if (!(error instanceof UnreadableAudio)) throw error
        return c.json(refuse('Unable to process input audio.'), 400)
      }
    })
}
