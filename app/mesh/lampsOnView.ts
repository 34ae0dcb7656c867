let pages = 0;

/** Whether a page shows what lamps do: then they are asked more often. */
export const lampsOnView = {
  isAny: () => pages > 0,
  /** Returns how to end it. */
  begin(): () => void {
    pages++;
    return () => {
      pages--;
    };
  },
};
