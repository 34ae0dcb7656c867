/*
 * Lists, measures, downloads, uploads and deletes objects of a bucket, with a signature on every
 * request instead of a session. `signedUrl` puts it into the address; an upload carries it in its
 * form, together with the policy that it covers. All requests go through `send`, which decides
 * what is tried again and throws the last error when it gives up. What is downloaded is complete
 * in memory before a file is written.
 */
import {ciphers} from '../ciphers';
import {files} from '../files';
import {http} from '../http';
import {NoAnswer} from '../http/noAnswer';
import type {HttpAnswer, HttpRequest} from '../http/types';
import type {ObjectStorage, StorageAccess, Transfer} from './types';

const SILENT_MS = 10_000;
const SILENT_UPLOAD_MS = 15_000;
/** What has left the app may still wait in the phone, up to so many bytes, */
const MOST_WAITING = 500_000;
/** for a network that takes so few in a ms. */
const SLOWEST = 10;
const UPLOAD_VALID_MS = 86_400_000;
const RETRIES = 3;
/**
 * `send` repeats a request with the same address, so one signature has to last through all its
 * tries.
 */
const SIGNATURE_VALID_S = 600;
const KEYS_A_PAGE = 200;
const MOST_PAGES = 50;

/**
 * Each byte becomes an argument of its own, so this is for short inputs such as digests and
 * policies, not for whole files.
 */
const base64 = (bytes: Uint8Array) => btoa(String.fromCharCode(...bytes));

function sign(secret: string, text: string): string {
  const utf8 = new TextEncoder();
  return base64(ciphers.hmacSha1(utf8.encode(secret), utf8.encode(text)));
}

/** `https://region.example` becomes `https://bucket.region.example`. */
const bucketAddress = ({endpoint}: StorageAccess, bucket: string) => endpoint.replace('://', `://${bucket}.`);

/** The signature stands in the address, so that browsers send the request without asking first. */
function signedUrl(method: string, access: StorageAccess, bucket: string, key = '', query: object = {}): string {
  const expires = Math.floor(Date.now() / 1000) + SIGNATURE_VALID_S;
  const token = access.securityToken;
  // Signed with the key as it is, though the path below is encoded: "a b/c" is signed as
  // "/bucket/a b/c" and requested as "/a%20b/c". Of the parameters only the token belongs to the
  // signed text; `prefix` and `marker` do not.
  const resource = `/${bucket}/${key}${token ? `?security-token=${token}` : ''}`;
  const parameters = {
    ...query,
    OSSAccessKeyId: access.accessKeyId,
    Expires: expires,
    // checksum and type of the body stay empty
    Signature: sign(access.accessKeySecret, `${method}\n\n\n${expires}\n${resource}`),
    ...(token && {'security-token': token}),
  };
  // Encoded piece by piece, because the slashes of the key must stay slashes.
  const path = key.split('/').map(encodeURIComponent).join('/');
  const text = Object.entries(parameters).map(([name, value]) => `${name}=${encodeURIComponent(String(value))}`);
  return `${bucketAddress(access, bucket)}/${path}?${text.join('&')}`;
}

/** Tries again when there is no answer, or none that the request is to blame for; once when the storage falls silent. */
async function send<T>(
  url: string,
  read: (answer: HttpAnswer) => Promise<T> | T,
  request: HttpRequest = {},
  {signal, stalled}: Transfer = {},
): Promise<T> {
  let hasStalled = false;
  for (let retries = 0; ; retries++) {
    // Starts at 0 for each try, or a failure without any answer would be judged by the status
    // before it.
    let status = 0;
    try {
      const answer = await http(url, {silentMs: SILENT_MS, ...request, signal});
      status = answer.status;
      if (status < 200 || status > 299) throw new Error(`The object storage answered ${status}.`);
      // Awaited inside the `try`, so that a body which breaks off after status 200 is caught and
      // asked for again.
      return await read(answer);
    } catch (error) {
      const isSilent = error instanceof NoAnswer && error.why === 'silent';
      // Final are the fourth failure, any status from 400 to 499, and a second silence, even with
      // another failure in between: silent, 503, silent ends after three tries.
      const isFinal = retries === RETRIES || (status >= 400 && status < 500) || (isSilent && hasStalled);
      if (isFinal || signal?.aborted) throw error;
      if (isSilent) stalled?.();
      hasStalled ||= isSilent;
    }
  }
}

/** Keys and markers come percent-encoded; one that is not costs only itself. */
function texts(xml: string, tag: string): string[] {
  return [...xml.matchAll(new RegExp(`<${tag}>([^<]*)</${tag}>`, 'g'))].flatMap(([, text]) => {
    try {
      return decodeURIComponent(text);
    } catch {
      return [];
    }
  });
}

export const objectStorage: ObjectStorage = {
  async list(access, bucket, prefix) {
    const keys = new Set<string>();
    const markers = new Set<string>();
    // Ends when a marker comes up a second time. The last page leaves `marker` unchanged, and a
    // missing `NextMarker` gives "", which was the first one; both are in the set already.
    for (let marker = ''; !markers.has(marker) && markers.size < MOST_PAGES; ) {
      markers.add(marker);
      const query = {prefix, marker, 'max-keys': KEYS_A_PAGE, 'encoding-type': 'url'};
      const xml = await send(signedUrl('GET', access, bucket, '', query), (answer) => answer.text());
      for (const key of texts(xml, 'Key')) keys.add(key);
      if (texts(xml, 'IsTruncated')[0] === 'true') marker = texts(xml, 'NextMarker')[0] ?? '';
    }
    return [...keys];
  },

  size: (access, bucket, key) =>
    send(signedUrl('HEAD', access, bucket, key), (answer) => Number(answer.header('content-length')), {method: 'HEAD'}),

  async download(access, bucket, key, path, transfer) {
    const url = signedUrl('GET', access, bucket, key);
    const bytes = await send(url, (answer) => answer.bytes(), {}, transfer);
    // Written beside the target and then moved, so that a failed write leaves no half file at
    // `path`. The removal runs after a successful move too, when nothing is left at `part`.
    const part = `${path}.part`;
    try {
      await files.write(part, bytes);
      await files.move(part, path);
    } finally {
      await files.remove(part);
    }
  },

  async upload(access, bucket, key, path, transfer) {
    const expiration = new Date(Date.now() + UPLOAD_VALID_MS).toISOString();
    // The signed policy admits this bucket and exactly this key, until `expiration`.
    const conditions = [{bucket}, ['eq', '$key', key]];
    const policy = base64(new TextEncoder().encode(JSON.stringify({expiration, conditions})));
    const fields = {
      key,
      policy,
      OSSAccessKeyId: access.accessKeyId,
      Signature: sign(access.accessKeySecret, policy),
      ...(access.securityToken && {'x-oss-security-token': access.securityToken}),
    };
    // The file must be the last field.
    const form = [
      ...Object.entries(fields).map(([name, value]) => ({name, value})),
      {name: 'file', path, fileName: key.split('/').at(-1) ?? key},
    ];
    // If the size cannot be read, the longest wait is assumed; the upload itself is still tried.
    const size = await files.stat(path).then(
      (file) => file.size,
      () => MOST_WAITING,
    );
    // 300,000 bytes give 15,000 + 30,000 = 45,000 ms; from 500,000 bytes on it stays at 65,000 ms.
    // Passed in the request, it replaces the `SILENT_MS` of `send`.
    const silentMs = SILENT_UPLOAD_MS + Math.min(size, MOST_WAITING) / SLOWEST;
    const request = {method: 'POST', form, onUploadProgress: transfer?.progress, silentMs};
    await send(bucketAddress(access, bucket), () => undefined, request, transfer);
  },

  remove: (access, bucket, key) => send(signedUrl('DELETE', access, bucket, key), () => undefined, {method: 'DELETE'}),
};
