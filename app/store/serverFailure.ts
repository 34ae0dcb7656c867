// Why a server has not done what it was asked: one kind of failure for all requests, and one function for its text.

import {soundAnswer} from '../common/serverFields';
import {config} from '../configs/config';
import {t} from '../configs/t';
import {localeGet} from '../i18n';
import {asRecord, asText} from './device/input';

interface Ending {
  /** of the answer; absent: there was none */
  status?: number;
  body?: string;
  isTimeout?: boolean;
  cause?: unknown;
}

/** First element of the list with which the server explains a failure. */
interface Explanation {
  error: string;
  errorCode: string;
  errCode: string;
  keyWord: string;
}

const NO_ANSWER = 404;

function explanationIn(body = ''): Partial<Explanation> | undefined {
  try {
    const parsed: unknown = soundAnswer(JSON.parse(body));
    return asRecord<Explanation>(Array.isArray(parsed) ? parsed[0] : undefined);
  } catch {
    return undefined;
  }
}

/**
 * A request that was refused, or that got no answer that makes sense. Made by whoever sends requests, and nowhere else. Its
 * message is one for the user, in his language, as messages of other failures are: whoever shows them need not tell them
 * apart.
 */
export class ServerFailure extends Error {
  readonly name = 'ServerFailure';
  readonly type = 'http';
  readonly status?: number;
  readonly isTimeout: boolean;
  /** the server's own words */
  readonly error?: string;
  readonly errorCode?: string;
  readonly body?: string;
  /** which of the values that were sent it does not like */
  readonly field?: string;
  /** What came is from somebody else: hotels and proxies answer with pages of their own. */
  readonly isForeign: boolean;

  constructor({status, body, isTimeout = false, cause}: Ending) {
    const explanation = explanationIn(body);
    const {error, errorCode, keyWord} = explanation ?? {};
    super(asText(error) || t(status === 403 ? 'LoginExpiredPleaseLoginAgain' : 'NetworkLinkError'), {cause});
    this.status = status;
    this.isTimeout = isTimeout;
    this.body = body;
    this.isForeign = body !== undefined && !explanation;
    if (error) this.error = String(error);
    if (errorCode) this.errorCode = asText(errorCode);
    if (keyWord) this.field = asText(keyWord);
  }

  /** the answer; one of status 404 without a text stands for none */
  get res(): {status: number; text?(): Promise<string>} {
    const {status = NO_ANSWER, body} = this;
    return {status, text: body === undefined ? undefined : async () => body};
  }
}

/** To look into something that was thrown; nothing is known of what is no failure of a server. */
export const serverFailure = (failure: unknown): Partial<ServerFailure> =>
  failure instanceof ServerFailure ? failure : {};

/** The server cannot be reached now: it has neither agreed nor refused. */
export const isUnanswered = (failure: unknown): boolean =>
  failure instanceof ServerFailure && (failure.isTimeout || failure.status === undefined);

/** The server has nothing by that id. */
export const isUnknownThere = (failure: unknown): boolean => {
  const {status, isForeign} = serverFailure(failure);
  return status === 404 && !isForeign;
};

/** The server has understood, and sees what is there otherwise than the phone. */
export const isRefused = (failure: unknown): boolean => {
  const {status = 0, isForeign} = serverFailure(failure);
  return status >= 400 && status < 500 && status !== 403 && !isForeign;
};

/** Keys of texts for what a page asked for. */
export interface FailureTexts {
  timeout: string;
  other: string;
}

const MOST_READ = 10_000;
const MOST_OF_A_PAGE = 60;
const PAGE = /<(!doctype|html|head|body)\b/i;

/** What an answer says. Whole pages would hide the app. */
function excerpt(body: string): string {
  const text = body
    .slice(0, MOST_READ)
    .replace(/<(script|style)\b[\s\S]*?<\/\1>|<[!/]?[a-z-][^>]*>/gi, ' ')
    .replace(/\s+/g, ' ')
    .trim()
    // Most pages begin with their title.
    .replace(/^(.{3,}) \1(?= |$)/, '$1');
  return PAGE.test(body) && text.length > MOST_OF_A_PAGE ? `${text.slice(0, MOST_OF_A_PAGE)}…` : text;
}

/** For requests that have no texts of their own. */
function usualText({status = NO_ANSWER, body, isForeign, error}: Partial<ServerFailure>): string {
  const linkError = `${t('NetworkLinkError')}【${status}】`;
  if (status === 403) return t('LoginExpiredPleaseLoginAgain');
  if (body === undefined) return linkError;
  if (isForeign) return [linkError, localeGet(config.locale, excerpt(body))].filter(Boolean).join(' ');
  const {errCode, keyWord} = explanationIn(body) ?? {};
  if (errCode && keyWord) return localeGet(config.locale, asText(errCode), asText(keyWord));
  // A lamp that was to show itself and is doing so already is no failure.
  return error ? (error.includes('already blink') ? '' : error) : excerpt(body);
}

/** Why a request has failed, as the user reads it; empty where there is nothing to say. */
export function failureText(failure: unknown, texts?: FailureTexts): string {
  const known = serverFailure(failure);
  if (!texts) return usualText(known);
  if (known.isTimeout) return t(texts.timeout);
  if (known.status === 403) return t('LoginExpiredPleaseLoginAgain');
  return known.error || t(texts.other);
}
