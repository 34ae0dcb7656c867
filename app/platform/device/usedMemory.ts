interface WithMemory {
  memory?: {usedJSHeapSize?: number | null};
}

/** Chromium tells it as the phone's engine does; others do not. */
export function usedMemory(): number | undefined {
  const {memory} = performance as WithMemory;
  return memory?.usedJSHeapSize ? memory.usedJSHeapSize / 1e6 : undefined;
}
