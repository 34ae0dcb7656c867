import {ServerFailure} from '../../../store/serverFailure';

/** For the log: what a server has answered stays out of it, as it may hold a token. */
export const whyFailed = (failure: unknown): string => {
  if (failure instanceof ServerFailure) return `${failure.res.status} ${failure.message}`;
  if (failure instanceof SyntaxError) return 'The answer is no JSON.';
  return failure instanceof Error ? failure.message : String(failure);
};
