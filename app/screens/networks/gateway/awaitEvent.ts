import {type AppEvent, type AppEvents, eventEmitter} from '../../../utils/eventEmitter';

interface Awaited<E extends AppEvent> {
  timeoutMs: number;
  timeoutText: string;
  /** Leaves out what is meant for others. */
  accepts?(payload: AppEvents[E]): boolean;
  /** asks for it */
  send?(): Promise<void>;
}

/** The next event of a kind: listens before it asks, and always ends. */
export const awaitEvent = <E extends AppEvent>(
  event: E,
  {timeoutMs, timeoutText, accepts = () => true, send}: Awaited<E>,
): Promise<AppEvents[E]> =>
  new Promise((resolve, reject) => {
    const end = () => {
      clearTimeout(timer);
      eventEmitter.off(event, take);
    };
    const fail = (error: unknown) => {
      end();
      reject(error);
    };
    const take = (payload: AppEvents[E]) => {
      if (!accepts(payload)) return;
      end();
      resolve(payload);
    };
    eventEmitter.on(event, take);
    const timer = setTimeout(() => fail(new Error(timeoutText)), timeoutMs);
    send?.().catch(fail);
  });
