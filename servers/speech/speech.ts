import { Hono } from 'hono'
import { speechModelIsInstalled } from '../recogniser/speechModel'

/** Live speech. */
export function createSpeech() {
  return new Hono().get('/health', (c) => c.json({ ok: true, model: speechModelIsInstalled() }))
}
