/*
 * Sends requests in two ways that give the same shape of answer. `httpWith` takes `watched`, on
 * XMLHttpRequest, for forms and for answers with a limit, and `plain`, on fetch, for the rest.
 * Both are ended through `watchSilence`, which joins the caller's signal with the timer for
 * silence and afterwards tells which of them it was. `plain` resolves at the headers and reads the
 * body when asked, so its timer runs on until then; `watched` resolves when the body is complete.
 */
import {NoAnswer} from './noAnswer';
import {watchSilence} from './silence';
import type {FormField, Http, HttpAnswer, HttpRequest} from './types';

export class TooLongAnswer extends Error {
  name = 'TooLongAnswer';
}

/** What stands for a file in a form, which differs between phone and browser. */
export type FileInForm = (field: Extract<FormField, {path: string}>) => Promise<Blob>;

/** Throws when a body that was read is not the whole one. */
export type CheckBody = (answer: {headers: Pick<Headers, 'get'>}, read: string | ArrayBuffer) => void;

/** The types of React Native know no body that comes in pieces. */
interface Stream {
  getReader(): {read(): Promise<{value?: Uint8Array}>};
}

/** `heard`: another piece has come */
async function inPieces(body: Stream, heard: () => void): Promise<ArrayBuffer> {
  const pieces: Uint8Array[] = [];
  const reader = body.getReader();
  // At the end of the stream `value` is missing, which ends the loop.
  for (let {value} = await reader.read(); value; {value} = await reader.read()) {
    pieces.push(value);
    heard();
  }
  // The lengths are summed first, so one buffer takes all: pieces of 3 and 5 bytes make 8, and the
  // second starts at 3.
  const whole = new Uint8Array(pieces.reduce((length, piece) => length + piece.length, 0));
  let at = 0;
  for (const piece of pieces) {
    whole.set(piece, at);
    at += piece.length;
  }
  return whole.buffer;
}

async function plain(
  url: string,
  {method, headers, body, cookies, signal, silentMs}: HttpRequest,
  check: CheckBody = () => undefined,
): Promise<HttpAnswer> {
  const silence = watchSilence({signal, silentMs});
  /** Whoever has ended the request hears that, whatever came of it on the way. */
  async function unlessEnded<T>(work: Promise<T>, otherwise: 'unreached' | 'cutOff'): Promise<T> {
    // A failure ends the watching. If the signal has fired, its reason goes before the error that
    // fetch gives.
    const result = await work.catch((cause) => {
      silence.over();
      throw silence.failure(cause) ?? new NoAnswer(otherwise, cause);
    });
    // On success the timer is left running, since the body may still be to come.
    const failure = silence.failure();
    if (failure) throw failure;
    return result;
  }
  const asking = fetch(url, {
    method,
    headers,
    body: body as RequestInit['body'],
    credentials: cookies ? 'include' : 'same-origin',
    signal: silence.signal,
  });
  const answer = await unlessEnded(asking, 'unreached');
  // The headers count as a sign of life: the body gets the full time anew.
  silence.heard();
  async function whole<T extends string | ArrayBuffer>(reading: Promise<T>): Promise<T> {
    const read = await unlessEnded(reading, 'cutOff');
    silence.over();
    // Outside `unlessEnded`, so what `check` throws reaches the caller as it is, not as a
    // `NoAnswer`.
    check(answer, read);
    return read;
  }
  // Pieces matter to the timer alone. Where fetch gives no stream, nothing is heard between
  // headers and end, and the whole body must come within `silentMs`.
  const stream = silentMs === undefined ? undefined : (answer as {body?: Stream | null}).body;
  const bytes = async () =>
    new Uint8Array(await whole(stream ? inPieces(stream, silence.heard) : answer.arrayBuffer()));
  const text = async () => (stream ? new TextDecoder().decode(await bytes()) : whole(answer.text()));
  return {
    status: answer.status,
    statusText: answer.statusText,
    header: (name) => answer.headers.get(name),
    text,
    json: async () => JSON.parse(await text()),
    bytes,
  };
}

/** Only XMLHttpRequest tells how far an upload or an answer is. */
function watched(
  url: string,
  body: FormData | HttpRequest['body'],
  request: HttpRequest,
  check: CheckBody = () => undefined,
): Promise<HttpAnswer> {
  const {method = request.form ? 'POST' : 'GET', headers = {}, cookies, onUploadProgress} = request;
  const {mostBytes = Number.POSITIVE_INFINITY} = request;
  return new Promise((resolve, reject) => {
    const xhr = new XMLHttpRequest();
    const silence = watchSilence(request);
    const {signal} = silence;
    // A signal that has fired already sends no further event, so the listener below would never be
    // called.
    if (signal.aborted) return reject(silence.failure());
    signal.addEventListener('abort', () => xhr.abort());
    xhr.open(method, url);
    xhr.withCredentials = !!cookies;
    for (const [name, value] of Object.entries(headers)) {
      // The boundary between the fields is known to the sender alone.
      if (!request.form || name.toLowerCase() !== 'content-type') xhr.setRequestHeader(name, value);
    }
    if (onUploadProgress || request.silentMs) {
      xhr.upload.onprogress = ({lengthComputable, loaded, total}) => {
        silence.heard();
        if (lengthComputable) onUploadProgress?.(loaded, total);
      };
    }
    if (request.mostBytes) {
      xhr.onprogress = ({loaded, total}) => {
        silence.heard();
        // The phone does not tell how much has come.
        const came = loaded > 0 ? loaded : xhr.responseText.length;
        // With `mostBytes` 1000, an announced `total` of 5000 ends it at the first event. An
        // unknown length gives a `total` of 0, and `came` decides.
        if (Math.max(came, total) <= mostBytes) return;
        // Rejects before `abort()`, whose `onabort` rejects too: the first reason is the one that
        // counts.
        reject(new TooLongAnswer(`The answer has more than ${mostBytes} bytes.`));
        xhr.abort();
      };
    }
    const header = (name: string) => xhr.getResponseHeader(name);
    const text = () => {
      // By now `silence.over` has taken its listener away, so the caller's own signal is asked.
      if (request.signal?.aborted) throw new NoAnswer('ended');
      check({headers: {get: header}}, xhr.responseText);
      return xhr.responseText;
    };
    xhr.onload = () =>
      resolve({
        status: xhr.status,
        statusText: xhr.statusText,
        header,
        text: async () => text(),
        json: async () => JSON.parse(text()),
        bytes: async () => new TextEncoder().encode(text()),
      });
    xhr.onerror = () => reject(new NoAnswer('unreached'));
    xhr.onabort = () => reject(silence.failure() ?? new NoAnswer('ended'));
    // Comes after load, error and abort alike, so neither timer nor listener stays behind.
    xhr.onloadend = silence.over;
    xhr.send(body as FormData);
  });
}

export const httpWith =
  (fileInForm: FileInForm, check?: CheckBody): Http =>
  async (url, request = {}) => {
    if (!request.form)
      return request.mostBytes ? watched(url, request.body, request, check) : plain(url, request, check);
    const form = new FormData();
    // Files are awaited one by one, which keeps the fields in the order given.
    for (const field of request.form) {
      if ('value' in field) form.append(field.name, field.value);
      else form.append(field.name, await fileInForm(field), field.fileName);
    }
    return watched(url, form, request);
  };
