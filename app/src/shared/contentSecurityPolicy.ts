/** What the application's pages may load and connect to. */
import { liveSpeechAddresses } from './serviceAddresses'

const DEVELOPMENT_SOURCES = ['http://localhost:3000', 'ws://localhost:3000', 'ws://0.0.0.0:3000']

export function buildCsp(isDevelopment: boolean, liveSpeech = liveSpeechAddresses): string {
  return [
    "default-src 'self'",
    `script-src 'self'${isDevelopment ? " 'unsafe-eval'" : ''}`,
    "style-src 'self' 'unsafe-inline'",
    "img-src 'self' data: blob: https:",
    "font-src 'self' data:",
    ["connect-src 'self' https:", ...originsOf(liveSpeech), ...(isDevelopment ? DEVELOPMENT_SOURCES : [])].join(' '),
    "media-src 'self' blob: data:",
    "worker-src 'self' blob:",
    "object-src 'none'",
    "frame-ancestors 'none'",
    "base-uri 'self'",
    "form-action 'self'",
  ].join('; ')
}

/** `https:` does not cover WebSockets, so each live service is listed. */
function originsOf(liveSpeech: typeof liveSpeechAddresses): string[] {
  const { assemblyAi, deepgram, soniox, gladia, selfHosted, managedCloud } = liveSpeech
  const addresses = [
    ...[assemblyAi.eu, assemblyAi.global],
    ...[deepgram.global, deepgram.eu],
    ...[soniox.global, soniox.eu],
    ...[gladia.global, gladia.euWest, gladia.usWest],
    selfHosted,
    ...[managedCloud.eu, managedCloud.us],
  ]
  return [...new Set(addresses.filter(Boolean).map((address) => new URL(address).origin))]
}
