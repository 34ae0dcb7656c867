/**
 * Runs a pass, and the next one after as many ms as it gives; one that gives nothing was the last. A pass that fails costs
 * only itself. Returns how to end the loop: a pass that is under way then has no successor.
 */
export function startLoop(
  pass: () => Promise<number | undefined>,
  {failed, retryMs}: {failed(error: unknown): void; retryMs(): number},
): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isOver = false;
  async function run(): Promise<void> {
    let next: number | undefined;
    try {
      next = await pass();
    } catch (error) {
      failed(error);
      next = retryMs();
    }
    if (!isOver && next !== undefined) timer = setTimeout(run, next);
  }
  void run();
  return () => {
    isOver = true;
    clearTimeout(timer);
  };
}
