/*
 * Checks the policy as two tables of addresses, one that must pass and one that must be refused.
 * The backend and the automation address are made up, while the model addresses come from the real
 * catalogs, so a model added there with an address that the policy does not cover fails here.
 */
import { expect, it, vi } from 'vitest'
import { DEV_LOCAL_MODELS, LOCAL_MODELS } from '../localAsr/localModelCatalog'
import { LOCAL_LLM_MODELS } from '../localLlm/localLlmCatalog'
import { configureModelSources } from '../modelDownload/backend'
import { evaluateLocalModeRequest } from './localNetworkPolicy'

// The policy builds its list of folders when it is loaded, so the automation address has to be in
// place by then.
vi.mock('../../shared/serviceAddresses', async (original) => ({
  ...(await original<object>()),
  productAddresses: { automation: 'https://automation.example/flows' },
}))

const BACKEND = 'https://project.example/base'
const HUB = 'https://huggingface.co'
// The address has a base path, which the policy strips first: `/base/auth/v1/token` is judged as
// `/auth/v1/token`. It is looked up at each request, so setting it after the import is early
// enough.
configureModelSources({ supabaseUrl: BACKEND, anonKey: 'key' })

it.each([
  `${BACKEND}/auth/v1/token?grant_type=refresh_token`,
  `${BACKEND}/rest/v1/profiles?id=eq.1`,
  `${BACKEND}/rest/v1/model_download_sources`,
  `${BACKEND}/storage/v1/object/public/versions/latest-mac.yml`,
  `${BACKEND}/functions/v1/delete-account`,
  `${BACKEND}/functions/v1/delete-account/now`,
  'https://release-assets.githubusercontent.com/asset?sig=1',
  'https://us.aws.cdn.hf.co/file',
  'https://fonts.gstatic.com/s/inter.woff2',
  'https://automation.example/flows/webhook/vudedir-feedback',
  'https://automation.example/flows/webhook/divediruz-version-control',
  'http://localhost:3000/index.html',
  'ws://127.0.0.1:3000/',
  'http://[::1]:8080/',
  'blob:file:///1234',
  ...[...LOCAL_MODELS, ...DEV_LOCAL_MODELS, ...LOCAL_LLM_MODELS].flatMap((model) => model.urls),
])('allows %s', (address) => {
  expect(evaluateLocalModeRequest(address).allowed).toBe(true)
})

it.each([
  'wss://stt-rt.soniox.com/transcribe-websocket',
  'https://api.openai.com/v1/audio/transcriptions',
  'https://generativelanguage.googleapis.com/v1beta/models',
  `${BACKEND}/functions/v1/gemini-transcribe`,
  `${BACKEND}/functions/v1/delete-account-and-more`,
  `${BACKEND}/rest/v1/rpc/log_analytics_event`,
  `${BACKEND}/rest/v1/rpc/log_byok_usage/more`,
  `${BACKEND}/storage/v1/object/public/audio/clip.webm`,
  `${BACKEND}/auth/v1/../../functions/v1/cleanup`,
  'https://project.example/auth/v1/token',
  'https://project.example/else/auth/v1/token',
  'https://github.com/someone/else/releases/download/v1/file',
  `${HUB}/api/models/Qwen/Qwen3-4B-GGUF`,
  `${HUB}/Qwen/Qwen3-4B-GGUF/resolver/main/file`,
  `${HUB}/Qwen/Qwen3-4B-GGUF/resolve/../../../spaces/upload`,
  'https://huggingface.co.evil.example/Qwen/Qwen3-4B-GGUF/resolve/main/file',
  'https://other.xethub.hf.co/file',
  'https://localhost@evil.example/',
  'https://automation.example/flows/webhook/other',
  'not an address',
])('refuses %s', (address) => {
  expect(evaluateLocalModeRequest(address).allowed).toBe(false)
})
