import {serverFailure} from '../../store/serverFailure';

/** Then it is not about single devices. */
const MOST_REFUSALS = 5;

/**
 * The server takes all devices of a request or none: one that it refuses is looked for, and the others go without it. `failed`
 * hears of each request that stays in vain.
 */
export function withoutRefused<N>(
  add: (nodes: readonly N[]) => Promise<unknown>,
  failed: (failure: unknown) => void,
  isOver = () => false,
) {
  let refusals = 0;
  return async function addAll(nodes: readonly N[]): Promise<void> {
    if (!nodes.length || isOver() || refusals >= MOST_REFUSALS) return;
    try {
      await add(nodes);
    } catch (failure) {
      const isRefusal = !!serverFailure(failure).error;
      if (!isRefusal || nodes.length === 1) {
        if (isRefusal) refusals++;
        failed(failure);
        return;
      }
      const half = Math.ceil(nodes.length / 2);
      await addAll(nodes.slice(0, half));
      await addAll(nodes.slice(half));
    }
  };
}
