/** The vendor clients for the user's own keys. They are large, so they are loaded on first use. */
import type { GoogleGenAI } from '@google/genai'
import type { OpenAI } from 'openai'
import { ownKeyAddresses } from '../../shared/serviceAddresses'
import { createOpenAIBrowserFetch } from '../openaiBrowserFetch'

let cached: { apiKey: string; client: OpenAI } | undefined

export async function getCachedOpenAIClient(apiKey: string): Promise<OpenAI> {
  const { OpenAI } = await import('openai')
  if (cached?.apiKey !== apiKey) {
    const client = new OpenAI({
      apiKey,
      baseURL: ownKeyAddresses.openAi,
      // Safe here: the key is the user's own, and the page runs no third-party scripts.
      dangerouslyAllowBrowser: true,
      fetch: createOpenAIBrowserFetch(),
    })
    cached = { apiKey, client }
  }
  return cached.client
}

export async function createGeminiClient(apiKey: string): Promise<GoogleGenAI> {
  const { GoogleGenAI } = await import('@google/genai')
  // The base URL already includes the API version.
  return new GoogleGenAI({ apiKey, httpOptions: { baseUrl: ownKeyAddresses.gemini, apiVersion: '' } })
}
