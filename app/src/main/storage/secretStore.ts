/**
 * Keeps the user's secrets in the operating system's credential store. Only a Windows Store package, which may lack that store,
 * keeps them in a file instead, encrypted by the system.
 */
import path from 'node:path'
import { app, safeStorage } from 'electron'
import { errorMessage } from '../../shared/errors'
import { createTurns } from '../../utils/inTurn'
import type { Encryption } from './historyStore'
import { createJsonStore, type JsonStore } from './jsonStore'

const SERVICE = 'Vudedir'

export type SecretAccount =
  | 'user-openai-api-key'
  | 'user-gemini-api-key'
  | 'whisperlivekit-gateway-token'
  | 'supabase-session'
  | 'auth-state-nonce'

export interface SecretStore {
  /** Returns an empty string when nothing is stored. Throws when the store cannot be read. */
  read(account: SecretAccount): Promise<string>
  /** An empty string deletes the entry. Returns false when no store is available. */
  write(account: SecretAccount, text: string): Promise<boolean>
}

/** One account's entry in the operating system's credential store. */
export interface CredentialEntry {
  getSecret(): Promise<ArrayLike<number> | null>
  setSecret(secret: Uint8Array): Promise<void>
  deleteCredential(): Promise<boolean>
}

export function openSecretStore(): SecretStore {
  const opened = openAvailableStore()
  // The store is multi-threaded, so calls are serialised: an earlier save must not complete after a sign-out.
  const { inTurn } = createTurns()
  return {
    async read(account) {
      try {
        const text = await inTurn(async () => (await opened)?.read(account))
        if (text === undefined) throw new Error('Secure storage is unavailable.')
        return text
      } catch (error) {
        console.error(`secureStoreHandlers: Failed to read ${account}:`, error)
        throw error
      }
    },
    async write(account, text) {
      try {
        if (await inTurn(async () => (await opened)?.write(account, text))) return true
      } catch (error) {
        console.error(`secureStoreHandlers: Failed to write ${account}:`, error)
        throw error
      }
      console.warn(`secureStoreHandlers: secure storage unavailable; cannot persist key for ${account}.`)
      return false
    },
  }
}

async function openAvailableStore(): Promise<SecretStore | undefined> {
  const isStorePackage = process.platform === 'win32' && process.windowsStore === true
  try {
    const openEntry = await loadCredentialStore()
    console.info('secureStoreHandlers: Credential store loaded.')
    return createCredentialStore(openEntry)
  } catch (error) {
    if (isStorePackage) {
      console.warn(
        'secureStoreHandlers: No credential store in the Windows Store runtime; using the fallback file.',
        errorMessage(error),
      )
      return createFallbackStore(
        createJsonStore(() => path.join(app.getPath('userData'), 'secure-store-fallback.json')),
        safeStorage,
      )
    }
    console.error(
      'secureStoreHandlers: Credential store unavailable, and no fallback is allowed on this platform.',
      errorMessage(error),
    )
  }
}

async function loadCredentialStore(): Promise<(account: string) => CredentialEntry> {
  const { AsyncEntry } = await import('@napi-rs/keyring')
  // Without a secret service, Linux would fall back to the kernel keyring, which is lost on reboot.
  const openEntry = (account: string) => new AsyncEntry(SERVICE, account, { linux: { store: 'secret-service' } })
  openEntry('availability')
  return openEntry
}

/** Entries are stored as bytes: Windows limits their size, and would use two bytes per character for a string. */
export function createCredentialStore(
  openEntry: (account: string) => CredentialEntry,
  platform = process.platform,
): SecretStore {
  const put = async (account: string, text: string) => {
    if (text) await openEntry(account).setSecret(Buffer.from(text))
    else await openEntry(account).deleteCredential()
  }
  return {
    async read(account) {
      const secret = await openEntry(account).getSecret()
      return secret ? Buffer.from(secret as Uint8Array).toString() : ''
    },
    async write(account, text) {
      try {
        await put(account, text)
      } catch (error) {
        // On Windows, a damaged entry can reject new values until it is deleted.
        const isDamaged = account === 'supabase-session' || errorMessage(error).includes('The stub received bad data')
        if (platform !== 'win32' || !isDamaged) throw error
        await put(account, '')
        if (text) await put(account, text)
      }
      return true
    },
  }
}

export function createFallbackStore(file: JsonStore, encryption: Encryption): SecretStore {
  const keyOf = (account: SecretAccount) => `${SERVICE}:${account}`
  return {
    async read(account) {
      const stored = file.get(keyOf(account), '')
      try {
        return stored && encryption.decryptString(Buffer.from(stored, 'base64'))
      } catch {
        // Earlier versions wrote the plain text.
        return stored
      }
    },
    async write(account, text) {
      if (!text) file.delete(keyOf(account))
      else if (encryption.isEncryptionAvailable())
        file.set(keyOf(account), encryption.encryptString(text).toString('base64'))
      else return false
      return true
    },
  }
}
