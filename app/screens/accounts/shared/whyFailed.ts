import {ServerFailure} from '../../../store/serverFailure';
import {messageOf} from '../../../utils/messageOf';

/** For the log: what a server has answered stays out of it, as it may hold a token. */
export const whyFailed = (failure: unknown): string => {
  if (failure instanceof ServerFailure) return `${failure.res.status} ${failure.message}`;
  if (failure instanceof SyntaxError) return 'The answer is no JSON.';
  return messageOf(failure);
};
