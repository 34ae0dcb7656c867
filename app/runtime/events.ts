// Which part of the runtime hears which event of the driver.

import type {MeshModule} from '../common/meshModule';
import type {StackEvent, StackHandler} from '../platform/meshStack/types';
import {log} from './context';

type Handlers = {readonly [E in StackEvent]: StackHandler<E>};

/** One faulty payload must not keep later ones away. */
export const guarded = (handlers: Handlers): Handlers =>
  Object.fromEntries(
    Object.entries(handlers).map(([event, handle]) => [
      event,
      async (payload: never) => {
        try {
          await handle(payload);
        } catch (error) {
          log.error(`The event ${event} was not handled:`, error);
        }
      },
    ]),
  ) as unknown as Handlers;

export function listen(driver: MeshModule, how: 'addListener' | 'removeListener', handlers: Handlers): void {
  const one = <E extends StackEvent>(event: E) => driver[how](event, handlers[event]);
  for (const event of Object.keys(handlers) as StackEvent[]) one(event);
}
