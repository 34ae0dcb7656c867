import {config} from '../configs/config';
import {localeGet} from '../i18n';
import {asRecord, asText, isRecord} from './device/input';

/** What the REST client rejects with; `text` is missing when there was no answer at all. */
export interface HttpFailure {
  type: 'http';
  res: {status: number; text?(): Promise<string>};
}

/** First element of the list with which the server explains a failure. */
interface ServerErrorItem {
  error: string;
  errCode: string;
  keyWord: string;
}

export const isHttpFailure = (payload: unknown): payload is HttpFailure =>
  isRecord(payload) && payload.type === 'http' && isRecord(payload.res);

const linkError = (status: number) => `${localeGet(config.locale, 'NetworkLinkError')}【${status}】`;

const MOST_READ = 10_000;
const MOST_OF_A_PAGE = 60;
const PAGE = /<(!doctype|html|head|body)\b/i;

/** What an answer says. Hotels and proxies answer with whole pages, which would hide the app. */
function excerpt(body: string): string {
  const text = body
    .slice(0, MOST_READ)
    .replace(/<(script|style)\b[\s\S]*?<\/\1>|<[!/]?[a-z-][^>]*>/gi, ' ')
    .replace(/\s+/g, ' ')
    .trim();
  return PAGE.test(body) && text.length > MOST_OF_A_PAGE ? `${text.slice(0, MOST_OF_A_PAGE)}…` : text;
}

/** Text for the user, empty where there is nothing to say. `stays`: nobody can take it in at a glance. */
export interface FailureText {
  text: string;
  stays?: boolean;
}

function explain(body: string, status: number, type: string): FailureText {
  let parsed: unknown;
  try {
    parsed = JSON.parse(body);
  } catch {
    return {
      text: [linkError(status), type, localeGet(config.locale, excerpt(body))].filter(Boolean).join(' '),
      stays: true,
    };
  }
  const {errCode, keyWord, error} = asRecord<ServerErrorItem>(Array.isArray(parsed) ? parsed[0] : undefined);
  if (errCode && keyWord) return {text: localeGet(config.locale, asText(errCode), asText(keyWord))};
  // A lamp that was to show itself and is doing so already is no failure.
  return {text: error ? (String(error).includes('already blink') ? '' : String(error)) : excerpt(body)};
}

/** Why a request of this action type has failed. */
export async function failureText({res}: HttpFailure, type = ''): Promise<FailureText> {
  if (res.status === 403) return {text: localeGet(config.locale, 'LoginExpiredPleaseLoginAgain')};
  try {
    if (typeof res.text === 'function') return explain(await res.text(), res.status, type);
  } catch {
    // The connection broke while the answer came in.
  }
  return {text: linkError(res.status)};
}
