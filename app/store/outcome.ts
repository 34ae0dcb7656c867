import type {Callbacks} from './commonActions';

/** What came of an action of the bundle. For actions that wait for an answer: the others call nobody back. */
export const outcome = <A, R>(create: (request: A & Callbacks<R>) => void, request: A): Promise<R> =>
  new Promise((resolved, rejected) => create({...request, resolved, rejected}));
