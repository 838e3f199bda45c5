/*
 * Tests the two secret stores without touching the system's credential store or a real file. The
 * credential store runs over a map whose writes can be made to fail, which exercises its
 * delete-and-retry path. The fallback store runs over a plain object with a reversible cipher, so
 * the tests can inspect exactly what would be persisted.
 */
import { describe, expect, it } from 'vitest'
import type { JsonStore } from './jsonStore'
import { type CredentialEntry, createCredentialStore, createFallbackStore } from './secretStore'

/** A credential store whose first writes fail. */
function createEntries(failures: string[] = []) {
  const entries = new Map<string, Uint8Array>([['user-openai-api-key', Buffer.from('old')]])
  const openEntry = (account: string): CredentialEntry => ({
    getSecret: async () => entries.get(account) ?? null,
    setSecret: async (secret) => {
      // Each write takes one message off the list and succeeds once the list is empty. A single
      // failure therefore hits the first attempt and lets a retry through.
      const failure = failures.shift()
      if (failure) throw new Error(failure)
      entries.set(account, secret)
    },
    deleteCredential: async () => entries.delete(account),
  })
  return { entries, openEntry }
}

describe('the credential store', () => {
  it('returns what was stored, and an empty string for a cleared entry', async () => {
    const store = createCredentialStore(createEntries().openEntry)
    await store.write('user-gemini-api-key', 'schlüssel')
    expect(await store.read('user-gemini-api-key')).toBe('schlüssel')
    await store.write('user-gemini-api-key', '')
    expect(await store.read('user-gemini-api-key')).toBe('')
  })

  // Only win32 retries, and only for the session account or for the bad data message. In those
  // rows the old entry is deleted and the second attempt stores the new value. The other two rows
  // rethrow at once, before any deletion, so the old value survives.
  it.each([
    ['win32', 'user-openai-api-key', 'The stub received bad data.', 'new'],
    ['win32', 'supabase-session', 'whatever', 'new'],
    ['win32', 'user-openai-api-key', 'whatever', 'old'],
    ['darwin', 'user-openai-api-key', 'The stub received bad data.', 'old'],
  ] as const)(
    'on %s, after writing %s failed with "%s", contains: %s',
    async (platform, account, failure, expected) => {
      // Passing the platform makes every row run the same way on any system.
      const store = createCredentialStore(createEntries([failure]).openEntry, platform)
      const written = store.write(account, 'new')
      if (expected === 'old') await expect(written).rejects.toThrow(failure)
      else await written
      expect(await store.read(account)).toBe(expected)
    },
  )
})

describe('the fallback file of a Store package', () => {
  const createFile = (content: Record<string, unknown> = {}) => {
    const file = {
      get: (key: string, fallback: unknown) => content[key] ?? fallback,
      set: (key: string, value: unknown) => Object.assign(content, { [key]: value }),
      delete: (key: string) => delete content[key],
    } as unknown as JsonStore
    return { content, file }
  }
  const encryption = {
    isEncryptionAvailable: () => true,
    encryptString: (text: string) => Buffer.from(`locked:${[...text].reverse().join('')}`),
    decryptString: (data: Buffer) => {
      // This error is what leads the store to treat a value as plain text: 'plain' decoded from
      // base64 lacks the prefix, so read returns the stored string itself.
      if (!data.toString().startsWith('locked:')) throw new Error('Not encrypted')
      return [...data.toString().slice(7)].reverse().join('')
    },
  }

  it('stores encrypted values, and still reads plain ones from earlier versions', async () => {
    const { content, file } = createFile({ 'Vudedir:user-gemini-api-key': 'plain' })
    const store = createFallbackStore(file, encryption)
    await store.write('user-openai-api-key', 'sk-secret')
    // The prefix and reversed text show that the value went through encryption before base64.
    expect(content['Vudedir:user-openai-api-key']).toBe(Buffer.from('locked:terces-ks').toString('base64'))
    expect(await store.read('user-openai-api-key')).toBe('sk-secret')
    expect(await store.read('user-gemini-api-key')).toBe('plain')
    expect(await store.read('supabase-session')).toBe('')
  })

  it('stores nothing that it cannot encrypt', async () => {
    const { content, file } = createFile()
    const store = createFallbackStore(file, { ...encryption, isEncryptionAvailable: () => false })
    // The refusal is reported as false rather than thrown, and the file object stays untouched.
    expect(await store.write('user-openai-api-key', 'sk-secret')).toBe(false)
    expect(content).toEqual({})
  })
})
