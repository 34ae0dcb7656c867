/*
 * Keeps a set of handlers for each event, so the same one added twice is called once when that
 * event is emitted.
 */
import type {StackEvent, StackEvents, StackHandler} from '../../../app/platform/meshStack/types';

export function createEvents() {
  const handlers = new Map<StackEvent, Set<StackHandler<never>>>();
  return {
    add<E extends StackEvent>(event: E, handler: StackHandler<E>) {
      handlers.set(event, (handlers.get(event) ?? new Set()).add(handler));
    },
    remove<E extends StackEvent>(event: E, handler: StackHandler<E>) {
      handlers.get(event)?.delete(handler);
    },
    emit<E extends StackEvent>(
      event: E,
      ...[payload]: undefined extends StackEvents[E] ? [StackEvents[E]?] : [StackEvents[E]]
    ) {
      // Goes through a copy, so handlers may add or remove others meanwhile; this round still
      // reaches those it began with.
      for (const handler of [...(handlers.get(event) ?? [])]) (handler as StackHandler<E>)(payload as StackEvents[E]);
    },
  };
}
