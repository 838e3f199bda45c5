import { expect, it, vi } from 'vitest'
import { ask } from '../../../testing/testChannels'
import { setupSecureStoreHandlers } from './secureStoreHandlers'

vi.mock('../messaging/channels', () => import('../../../testing/testChannels'))
vi.mock('@napi-rs/keyring', () => ({
  AsyncEntry: class {
    getSecret = () => Promise.reject(new Error('The keychain is locked'))
  },
}))

// An empty result would tell the page that the key is gone, and it would remove the key's marker.
it('fails to read a key while the credential store is locked', async () => {
  for (const level of ['info', 'error'] as const) vi.spyOn(console, level).mockReturnValue()
  setupSecureStoreHandlers()
  await expect(ask('secure-store:get-api-key')).rejects.toThrow('locked')
  await expect(ask('secure-store:get-gemini-api-key')).rejects.toThrow('locked')
  expect(await ask('secure-store:get-session')).toBeNull()
})
