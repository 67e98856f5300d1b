/** Events across the app: from any page to whoever cares, open at the moment or not. */
export interface AppEvent<Payload> {
  send(payload: Payload): void
  /** Gives back what ends the listening. */
  on(listener: (payload: Payload) => void): () => void
}

const listenersOf = new Map<string, Set<(payload: never) => void>>()

/** The event of this name, the same for everyone who asks. Each event is defined once, with its payload. */
export function appEvent<Payload>(name: string): AppEvent<Payload> {
  const known = listenersOf.get(name) ?? new Set()
  listenersOf.set(name, known)
  const listeners = known as Set<(payload: Payload) => void>
  return {
    send(payload) {
      for (const listener of [...listeners]) listener(payload)
    },
    on(listener) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
  }
}
