/**
 * Keeps one state object in a closure; `set` merges changes into a copy, then calls the listeners
 * synchronously.
 */
export type Store<State> = ReturnType<typeof createStore<State>>

/** State kept outside React. Components read it with `useSyncExternalStore(store.subscribe, store.get)`. */
export function createStore<State>(initial: State) {
  let state = initial
  const listeners = new Set<() => void>()
  return {
    get: () => state,
    set(changes: Partial<State>) {
      // React compares snapshots by identity, so a change in place would not cause a render.
      state = { ...state, ...changes }
      for (const listener of listeners) listener()
    },
    subscribe(listener: () => void): () => void {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
  }
}
