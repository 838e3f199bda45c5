/**
 * Shares the signed-in user and profile with the other windows, so that they need not query the backend. Tokens are
 * never shared. Only the window that owns the saved session publishes; the others listen.
 */
import type { User } from '@supabase/supabase-js'
import type { StoredAuthSession } from '../../shared/signIn'
import type { UserProfile } from '../../shared/userProfile'
import { clearSavedSession, ownsSavedSession, readSavedSession } from './savedSession'

interface SharedAuthState {
  /** Only checked for presence: set while somebody is signed in. */
  session: { user: User } | StoredAuthSession | null
  profile: UserProfile | null
  lastUpdate: number
}

interface Message {
  type: 'update' | 'clear'
  session: { user: User } | null
  profile: UserProfile | null
  timestamp: number
  sourceId: string
}

const STORAGE_KEY = 'vudedir_auth_shared_state'
const CHANNEL = 'vudedir-auth-channel'
/** How long a shared profile is trusted. */
const AUTH_SHARE_TTL = 5 * 60_000

const sourceId = crypto.randomUUID?.() ?? `vudedir-${Date.now()}-${Math.random()}`
let state: SharedAuthState = { session: null, profile: null, lastUpdate: 0 }
let channel: BroadcastChannel | undefined
let isListening = false

/** If no profile is given, the one already shared for this account is kept. */
export function updateSharedAuthState(session: { user: User } | null, profile = state.profile): void {
  listen()
  setState(session, profile?.id === session?.user.id ? profile : null)
  void publish(session)
}

export function getSharedAuthState(): SharedAuthState | null {
  listen()
  if (!state.session) return null
  if (Date.now() - state.lastUpdate > AUTH_SHARE_TTL) {
    setState(state.session, null)
    try {
      window.localStorage.removeItem(STORAGE_KEY)
    } catch (error) {
      console.warn('Unable to clear shared auth cache', error)
    }
  }
  return state
}

/** With `preserveSession`, clears only this window's state: nothing is published and the saved session is kept. */
export function clearSharedAuthState({ preserveSession = false } = {}): void {
  setState(null, null)
  if (!preserveSession) void publish(null)
}

function setState(session: SharedAuthState['session'], profile: UserProfile | null, lastUpdate = Date.now()): void {
  state = { session, profile: session ? profile : null, lastUpdate }
}

async function publish(session: { user: User } | null): Promise<void> {
  if (!ownsSavedSession()) return
  const published = state
  if (!session) {
    await clearSavedSession().catch((error) => console.warn('Failed to clear secure session', error))
    // A sign-in happened in the meantime and has already been published.
    if (state !== published) return
  }
  const message: Message = {
    type: session ? 'update' : 'clear',
    session: session && { user: session.user },
    profile: published.profile,
    timestamp: Date.now(),
    sourceId,
  }
  try {
    window.localStorage.setItem(STORAGE_KEY, JSON.stringify(message))
  } catch (error) {
    console.warn('Unable to persist shared auth state', error)
  }
  try {
    channel?.postMessage(message)
  } catch (error) {
    console.warn('Broadcast channel post failed', error)
  }
}

/** Starts on first use. Each message arrives twice, by channel and by storage event; the duplicate is harmless. */
function listen(): void {
  if (isListening) return
  isListening = true
  try {
    channel = new BroadcastChannel(CHANNEL)
    channel.addEventListener('message', ({ data }) => receive(data))
  } catch (error) {
    console.warn('Auth sharing broadcast channel unavailable', error)
  }
  window.addEventListener('storage', ({ key }) => {
    if (key !== STORAGE_KEY) return
    try {
      receive(readStored())
    } catch (error) {
      console.warn('Failed to parse shared auth storage payload', error)
    }
  })
  void hydrate()
}

function receive(message: Message | null): void {
  if (!message || message.sourceId === sourceId) return
  if (message.type === 'clear') setState(null, null, message.timestamp)
  else if (message.type === 'update') setState(message.session, message.profile, message.timestamp)
}

const readStored = (): Message | null => JSON.parse(window.localStorage.getItem(STORAGE_KEY) ?? 'null')

/** Initialises a new window from the last published state and the saved session. */
async function hydrate(): Promise<void> {
  const before = state
  try {
    const stored = readStored()
    const saved = await readSavedSession()
    // A change made while the credential store was being read takes precedence.
    if (state !== before) return
    if (stored?.type === 'clear') setState(null, null, 0)
    else if (saved && stored?.type === 'update') {
      const isFresh = Date.now() - stored.timestamp < AUTH_SHARE_TTL
      setState(saved, isFresh ? stored.profile : null, stored.timestamp)
    } else if (saved) setState(saved, null)
  } catch (error) {
    console.warn('Failed to hydrate shared auth state', error)
  }
}
