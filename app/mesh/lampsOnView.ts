/** Pages that show what lamps do, each with the addresses that can be seen of a long list. */
const pages = new Set<readonly number[]>();

/** Lamps are asked more often while somebody looks at them. */
export const lampsOnView = {
  isAny: () => pages.size > 0,
  seen: (): number[] => [...pages].flat(),
  /** Returns how to end it. */
  begin(addresses: readonly number[] = []): () => void {
    const page = [...addresses];
    pages.add(page);
    return () => pages.delete(page);
  },
};
