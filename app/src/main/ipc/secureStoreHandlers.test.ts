/*
 * Checks the secure-store channels against a secret store made of a Map, passed to the setup
 * function in place of the real one. Tests talk to the handlers through ask and look into the Map
 * to see what was kept. Setting `failure` makes the writes fail in one of two ways, which the
 * handlers treat differently for keys and for the session.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { ask } from '../../../testing/testChannels'
import type { StoredAuthSession } from '../../shared/signIn'
import type { SecretStore } from '../storage/secretStore'
import { setupSecureStoreHandlers } from './secureStoreHandlers'

vi.mock('../messaging/channels', () => import('../../../testing/testChannels'))

let stored: Map<string, string>
/**
 * With 'no store' a write resolves to false, and with 'refused' it rejects. Reads work in both
 * cases.
 */
let failure: 'no store' | 'refused' | undefined

beforeEach(() => {
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue()
  stored = new Map()
  failure = undefined
  const secrets: SecretStore = {
    // An account without a secret reads as empty text, which is also what clearing leaves behind.
    read: async (account) => stored.get(account) ?? '',
    write: async (account, text) => {
      if (failure === 'refused') throw new Error('The keychain is locked')
      if (failure) return false
      stored.set(account, text)
      return true
    },
  }
  // Registered again for each test, because the handlers hold on to the store they were given.
  setupSecureStoreHandlers(secrets)
})

const session = (fields: object) => fields as StoredAuthSession

describe('an API key', () => {
  // Each of these saves answers true, even where the cleaned key is empty and the save amounts to
  // clearing it.
  it.each([
    ['a key surrounded by spaces', ' sk-1 ', 'sk-1'],
    ['blanks alone', '  ', ''],
    ['no text', 5 as unknown as string, ''],
  ])('is stored trimmed: %s', async (_case, key, expected) => {
    expect(await ask('secure-store:set-api-key', key)).toBe(true)
    expect(await ask('secure-store:get-api-key')).toBe(expected)
  })

  it('fails to save when there is no store, while clearing it succeeds', async () => {
    // The write answers false both times. saveKey throws for 'key', but not for the empty text of
    // a clear, since nothing was lost.
    failure = 'no store'
    await expect(ask('secure-store:set-gemini-api-key', 'key')).rejects.toThrow('Secure storage is unavailable.')
    expect(await ask('secure-store:clear-gemini-api-key')).toBe(true)
  })
})

describe('the session', () => {
  it('is stored with only its two tokens, and deleted when a token is missing', async () => {
    expect(await ask('secure-store:set-session', session({ user: 1, refresh_token: 'r', access_token: 'a' }))).toBe(
      true,
    )
    // The user field is gone, and access_token comes first although the request named it last,
    // because the handler builds a new object in that order.
    expect(stored.get('supabase-session')).toBe('{"access_token":"a","refresh_token":"r"}')
    // The incomplete session is not merged with the stored one. It clears it, and that deletion is
    // what true reports.
    expect(await ask('secure-store:set-session', session({ access_token: 'a' }))).toBe(true)
    expect(await ask('secure-store:get-session')).toBeNull()
  })

  // A write that answers false and one that rejects must look the same to the page.
  it.each(['no store', 'refused'] as const)('is reported as not saved when the store fails: %s', async (reason) => {
    failure = reason
    expect(await ask('secure-store:set-session', { access_token: 'a', refresh_token: 'r' })).toBe(false)
  })

  it('reads as null when it is damaged, without logging its content', async () => {
    // JSON that was cut off. The parser's own error could quote it, so the check below searches
    // whatever reached console.error.
    stored.set('supabase-session', '{"access_token":"secret')
    expect(await ask('secure-store:get-session')).toBeNull()
    expect(JSON.stringify(vi.mocked(console.error).mock.calls)).not.toContain('secret')
  })

  it('reports a failure to delete it', async () => {
    // The write has to reject here, because clearSession answers false only when it catches an
    // error.
    failure = 'refused'
    expect(await ask('secure-store:clear-session')).toBe(false)
  })
})

it('stores the sign-in state with a timestamp', async () => {
  const before = Date.now()
  await ask('secure-store:set-auth-state', 'nonce')
  const kept = await ask('secure-store:get-auth-state')
  expect(kept?.state).toBe('nonce')
  expect(kept?.timestamp).toBeGreaterThanOrEqual(before)
  // Clearing stores empty text, which does not parse as JSON and is therefore read as null.
  await ask('secure-store:clear-auth-state')
  expect(await ask('secure-store:get-auth-state')).toBeNull()
})
