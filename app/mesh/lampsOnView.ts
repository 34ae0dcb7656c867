/** Lamps that show as one, and can be asked together. */
export interface Room {
  /** of the group */
  address: number;
  /** addresses of those that are in it by now */
  lamps(): readonly number[];
}

type Seen = readonly (number | Room)[];

/** Pages that show what lamps do, each with what can be seen of a long list: addresses of lamps, or rooms. */
const pages = new Set<Seen>();

/** Lamps are asked more often while somebody looks at them. */
export const lampsOnView = {
  isAny: () => pages.size > 0,
  seen: (): Seen => [...pages].flat(),
  /** Returns how to end it. */
  begin(seen: Seen = []): () => void {
    const page = [...seen];
    pages.add(page);
    return () => pages.delete(page);
  },
};
