/**
 * Runs a pass, and the next one after as many ms as it gives. A pass that fails costs only itself. Returns how to end the loop:
 * a pass that is under way then has no successor.
 */
export function startLoop(
  pass: () => Promise<number>,
  {failed, retryMs}: {failed(error: unknown): void; retryMs(): number},
): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isOver = false;
  async function run(): Promise<void> {
    let next: number;
    try {
      next = await pass();
    } catch (error) {
      failed(error);
      next = retryMs();
    }
    if (!isOver) timer = setTimeout(run, next);
  }
  void run();
  return () => {
    isOver = true;
    clearTimeout(timer);
  };
}
