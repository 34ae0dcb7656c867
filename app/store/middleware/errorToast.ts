import type {Middleware} from 'redux';
import {toasts} from '../../platform/toasts';
import type {Action} from '../action';
import {forbidden403} from '../commonActions';
import {failureText, isHttpFailure} from '../failureText';

const ERROR_MS = 2000;

/** Shows why a request to the server has failed, unless its caller does that itself. */
export const utilsMiddleware: Middleware =
  ({dispatch}) =>
  (next) =>
  (action) => {
    const {type, payload, error, meta} = action as Action;
    if (!error || meta?.suppressErrorToast || !isHttpFailure(payload)) return next(action);
    if (payload.res.status === 403) dispatch(forbidden403());
    failureText(payload, type).then(({text, stays}) => {
      if (!text) return;
      const lines = meta?.subject ? {text1: meta.subject, text2: text} : {text1: text, text2: ''};
      const duration = stays ? {autoHide: false} : {visibilityTime: ERROR_MS};
      toasts.show({type: 'centerText', ...lines, props: {infoType: 'error'}, ...duration});
    });
    return next(action);
  };
