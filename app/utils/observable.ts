/** A record that tells whoever listens of its changes; each state is a record of its own. */
export function observable<T extends object>(start: T) {
  let state = start;
  const listeners = new Set<() => void>();
  return {
    get: (): T => state,
    set(changes: Partial<T>): void {
      state = {...state, ...changes};
      for (const listener of [...listeners]) listener();
    },
    /** Returns how to end it. */
    subscribe(listener: () => void): () => void {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}

export type Observable<T extends object> = ReturnType<typeof observable<T>>;
