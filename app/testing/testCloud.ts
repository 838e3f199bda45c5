/** For module tests: a signed-in user, and a managed cloud whose responses the test provides. */
import type { SupabaseClient } from '@supabase/supabase-js'
import { vi } from 'vitest'
import * as supabaseClient from '../src/services/account/supabaseClient'
import * as supabaseUser from '../src/services/account/supabaseUser'
import { managedCloudAddresses } from '../src/shared/serviceAddresses'
import { openTestPage } from './testPages'

interface TestRequest {
  url: string
  headers: Record<string, string>
  /** JSON, or the fields of a form. */
  body: Record<string, unknown>
}

export function openTestCloud({ region = 'global' } = {}) {
  for (const method of ['log', 'info', 'warn', 'error', 'groupCollapsed'] as const)
    vi.spyOn(console, method).mockReturnValue()
  // Changed in place, so modules that have already imported this object see the test addresses
  // too.
  Object.assign(managedCloudAddresses, { us: 'https://us.test', eu: 'https://eu.test' })
  const page = openTestPage()
  const profile = { id: 'ada', region_preference: region }
  vi.spyOn(supabaseUser, 'getProfile').mockResolvedValue({ profile, error: null })

  // Goes up with each refresh: sessions carry `token-1` until the first `refreshSession`, then
  // `token-2`, also from `getSession`.
  let token = 1
  const answerWith = () => ({ data: { session: { access_token: `token-${token}` } }, error: null })
  const getSession = vi.fn(async () => answerWith())
  const refreshSession = vi.fn(async () => {
    token++
    return answerWith()
  })
  // Only these two auth methods exist; code that calls anything else on the client throws.
  const client = { auth: { getSession, refreshSession } } as unknown as SupabaseClient
  vi.spyOn(supabaseClient, 'ensureSupabaseSessionHydrated').mockResolvedValue(client)

  const requests: TestRequest[] = []
  const answers: Response[] = []
  vi.stubGlobal('fetch', async (url: string, { headers, body }: RequestInit) => {
    // A form field that occurs twice keeps its last value. A request without a body rejects here,
    // before it is recorded, because the text "undefined" is not JSON.
    const fields = body instanceof FormData ? Object.fromEntries(body) : JSON.parse(String(body))
    requests.push({ url, headers: headers as Record<string, string>, body: fields })
    // With nothing queued, a request succeeds with status 200 and an empty object.
    return answers.shift() ?? Response.json({})
  })
  return {
    page,
    requests,
    client,
    getSession,
    refreshSession,
    /** The queued responses, in order. */
    answer(body: unknown, init?: ResponseInit) {
      // A string is sent as it is, so `answer('busy', { status: 503 })` gives a body that is not
      // JSON; other values are serialised.
      answers.push(typeof body === 'string' ? new Response(body, init) : Response.json(body, init))
    },
  }
}
