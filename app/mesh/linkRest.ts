// Under cloud control the server reaches the lamps, and the phone need not look for a way of its own. Pages that can do
// without one say so, as long as they are on view.

let resting = 0;
const listeners = new Set<() => void>();

export const linkRest = {
  isOn: () => resting > 0,
  /** Returns how to end it. */
  begin(): () => void {
    resting++;
    return () => {
      resting--;
      if (!resting) for (const listener of listeners) listener();
    };
  },
  onEnd(listener: () => void): () => void {
    listeners.add(listener);
    return () => listeners.delete(listener);
  },
};
