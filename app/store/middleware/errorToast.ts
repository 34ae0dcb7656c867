import type {Middleware} from 'redux';
import {config} from '../../configs/config';
import {localeGet} from '../../i18n';
import {toasts} from '../../platform/toasts';
import type {Action} from '../action';
import {forbidden403} from '../commonActions';
import {asRecord, asText, isRecord} from '../device/input';

/** What the REST client rejects with; `text` is missing when there was no answer at all. */
interface HttpFailure {
  type: 'http';
  res: {status: number; text?(): Promise<string>};
}

/** First element of the list with which the server explains a failure. */
interface ServerErrorItem {
  error: string;
  errCode: string;
  keyWord: string;
}

const isHttpFailure = (payload: unknown): payload is HttpFailure =>
  isRecord(payload) && payload.type === 'http' && isRecord(payload.res);

const showError = (text1: string, duration: {visibilityTime: number} | {autoHide: false} = {visibilityTime: 2000}) =>
  toasts.show({type: 'centerText', text1, text2: '', props: {infoType: 'error'}, ...duration});

const linkError = (status: number) => `${localeGet(config.locale, 'NetworkLinkError')}【${status}】`;

function explain(body: string, status: number, type: string) {
  let parsed: unknown;
  try {
    parsed = JSON.parse(body);
  } catch {
    showError(`${linkError(status)} ${type} ${localeGet(config.locale, body)}`, {autoHide: false});
    return;
  }
  const {errCode, keyWord, error} = asRecord<ServerErrorItem>(Array.isArray(parsed) ? parsed[0] : undefined);
  if (errCode && keyWord) showError(localeGet(config.locale, asText(errCode), asText(keyWord)));
  else if (!error) showError(body);
  // The lamp that was to show itself is doing so already.
  else if (!String(error).includes('already blink')) showError(String(error));
}

/** Shows why a request to the server has failed, unless its caller does that itself. */
export const utilsMiddleware: Middleware =
  ({dispatch}) =>
  (next) =>
  (action) => {
    const {type, payload, error, meta} = action as Action;
    if (!error || meta?.suppressErrorToast || !isHttpFailure(payload)) return next(action);
    const {res} = payload;
    if (res.status === 403) {
      dispatch(forbidden403());
      showError(localeGet(config.locale, 'LoginExpiredPleaseLoginAgain'));
    } else if (typeof res.text === 'function') {
      res.text().then(
        (body) => explain(body, res.status, type),
        () => showError(linkError(res.status)),
      );
    } else {
      showError(linkError(res.status));
    }
    return next(action);
  };
