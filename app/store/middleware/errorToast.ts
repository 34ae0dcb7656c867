import type {Middleware} from 'redux';
import {toasts} from '../../platform/toasts';
import type {Action} from '../action';
import {forbidden403} from '../commonActions';
import {failureText, isUnanswered, ServerFailure} from '../serverFailure';

const ERROR_MS = 2000;

/** Shows why a request to the server has failed, unless its caller does that itself. */
export const utilsMiddleware: Middleware =
  ({dispatch}) =>
  (next) =>
  (action) => {
    const {payload, error, meta} = action as Action;
    if (!error || !(payload instanceof ServerFailure)) return next(action);
    const hidden = meta?.suppressErrorToast;
    if (hidden === 'unanswered' ? isUnanswered(payload) : hidden) return next(action);
    const isForbidden = payload.status === 403;
    if (isForbidden) dispatch(forbidden403());
    const text = failureText(payload);
    if (text) {
      const lines = meta?.subject ? {text1: meta.subject, text2: text} : {text1: text, text2: ''};
      // Nobody can take in a foreign page at a glance. Of one that forbids, nothing is shown.
      const duration = payload.isForeign && !isForbidden ? {autoHide: false} : {visibilityTime: ERROR_MS};
      // The caller may have a word of its own, which says less.
      setTimeout(() => toasts.show({type: 'centerText', ...lines, props: {infoType: 'error'}, ...duration}));
    }
    return next(action);
  };
