/** Typed listeners. `Events` maps each event's name to what its listeners receive. */
export class Emitter<Events> {
  private listeners?: Map<keyof Events, Set<(event: never) => void>>

  /** Returns the function that takes the listener off again. */
  on<Name extends keyof Events>(name: Name, listener: (event: Events[Name]) => void): () => void {
    this.listeners ??= new Map()
    const set = this.listeners.get(name) ?? new Set()
    this.listeners.set(name, set.add(listener))
    return () => set.delete(listener)
  }

  emit<Name extends keyof Events>(name: Name, event: Events[Name]): void {
    // A copy: listeners may come and go while the event runs.
    for (const listener of [...(this.listeners?.get(name) ?? [])]) (listener as (event: Events[Name]) => void)(event)
  }

  hears(name: keyof Events): boolean {
    return !!this.listeners?.get(name)?.size
  }
}
