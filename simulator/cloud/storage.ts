// The object storage: buckets by the first label of the host name, requests with a signature in their address or form.

import {createHmac} from 'node:crypto';
import type {ServerResponse} from 'node:http';
import {makeImage, offeredImages} from '../firmwareImages';
import {Refusal} from './refusal';
import type {State} from './state';
import {accessOf} from './storageKeys';

/** Whoever gets the link of a log or of shared settings reads them without a key. */
const PUBLIC_BUCKETS = ['logs', 'share'];
/**
 * Length of a page in a listing when the request gives no `max-keys`.
 */
const MOST_KEYS = 1000;

interface StorageRequest {
  method: string;
  bucket: string;
  url: URL;
  type: string;
  body: Buffer;
}

/** It holds images of its own; whoever uploads one under the same key replaces it. */
const FIRMWARE = 'firmware';

/**
 * HMAC-SHA1 in Base64. Signed addresses and form policies both go through it, so the two kinds of
 * request share one encoding.
 */
const sign = (secret: string, text: string) => createHmac('sha1', secret).update(text).digest('base64');
/**
 * Key of an object in the state: bucket "users" and key "a/b.json" give "users/a/b.json". `list`
 * undoes this by cutting off the bucket and one character.
 */
const entryOf = (bucket: string, key: string) => `${bucket}/${key}`;
const forbidden = () => new Refusal(403);

/**
 * Returns nothing when the address is in order and throws a 403 otherwise. The signed text holds
 * the method, so a link signed for GET does not pass for HEAD. `key` is the decoded path, so the
 * signature has to be made over the decoded name.
 */
function checkAddress(state: State, {method, bucket, url}: StorageRequest, key: string) {
  const {searchParams: query} = url;
  const access = accessOf(state, query.get('OSSAccessKeyId'));
  const token = query.get('security-token');
  const resource = `/${bucket}/${key}${token ? `?security-token=${token}` : ''}`;
  const expires = query.get('Expires');
  // A key without a token has to come without one: `query.get` gives null for what is absent,
  // hence the `undefined`. `Expires` counts seconds, and a missing one becomes 0, which is long
  // past.
  const isRight =
    access &&
    access.token === (token ?? undefined) &&
    Number(expires) * 1000 > Date.now() &&
    query.get('Signature') === sign(access.secret, `${method}\n\n\n${expires}\n${resource}`);
  if (!isRight) throw forbidden();
}

/** A form carries what it may upload as a signed policy. */
async function upload(state: State, {bucket, type, body}: StorageRequest) {
  // A `Response` is made only for its form parser, which needs the content type for the boundary
  // between the parts.
  const answer = new Response(new Uint8Array(body), {headers: {'content-type': type}});
  // The types of React Native know no reading of forms.
  const form = (await answer.formData()) as unknown as Map<string, string | Blob>;
  const [key, policy, keyId, signature] = ['key', 'policy', 'OSSAccessKeyId', 'Signature'].map((name) =>
    String(form.get(name) ?? ''),
  );
  const access = accessOf(state, keyId);
  const token = form.get('x-oss-security-token') ?? undefined;
  // The policy is parsed below only after its signature has matched.
  if (!access || access.token !== token || signature !== sign(access.secret, policy)) throw forbidden();
  const {expiration, conditions} = JSON.parse(Buffer.from(policy, 'base64').toString());
  // Compared as text, so the policy must hold exactly these two conditions in this order, and the
  // key it names must be that of the form.
  const isAllowed = JSON.stringify(conditions) === JSON.stringify([{bucket}, ['eq', '$key', key]]);
  const file = form.get('file');
  if (!isAllowed || new Date(expiration).getTime() < Date.now() || !(file instanceof Blob)) throw forbidden();
  state.objects[entryOf(bucket, key)] = Buffer.from(await file.arrayBuffer()).toString('base64');
}

function list(state: State, {bucket, url}: StorageRequest): string {
  const {searchParams: query} = url;
  // The slash belongs to the start, so a listing of "logs" does not take in a bucket "logs2".
  const start = entryOf(bucket, query.get('prefix') ?? '');
  const marker = entryOf(bucket, query.get('marker') ?? '');
  const images = [...offeredImages.keys()].map((key) => entryOf(FIRMWARE, key));
  // The set names an uploaded image once though it is offered too. Sorting comes before encoding,
  // so that the order agrees with the comparison with the marker.
  const keys = [...new Set([...Object.keys(state.objects), ...images])]
    .filter((entry) => entry.startsWith(start) && entry > marker)
    .sort()
    .map((entry) => encodeURIComponent(entry.slice(bucket.length + 1)));
  const page = keys.slice(0, Number(query.get('max-keys') ?? MOST_KEYS));
  // With three keys and `max-keys=2` the page holds two and names the second as the marker; a
  // request from there begins with the third, as the marker itself is left out.
  const isCut = page.length < keys.length;
  return [
    '<ListBucketResult>',
    `<IsTruncated>${isCut}</IsTruncated>`,
    isCut && `<NextMarker>${page.at(-1)}</NextMarker>`,
    ...page.map((key) => `<Contents><Key>${key}</Key></Contents>`),
    '</ListBucketResult>',
  ]
    .filter(Boolean)
    .join('');
}

/** Returns whether the state has changed. */
export async function answerStorage(state: State, request: StorageRequest, response: ServerResponse) {
  const {method, bucket, url} = request;
  if (method === 'POST') {
    await upload(state, request);
    response.writeHead(204).end();
    return true;
  }
  const key = decodeURIComponent(url.pathname.slice(1));
  // Only reading a named object in a public bucket goes unchecked. A listing, which has no key,
  // needs a signature in those buckets too, and a signature that is given has to be right.
  if (!(key && PUBLIC_BUCKETS.includes(bucket) && !url.searchParams.has('Signature')))
    checkAddress(state, request, key);
  if (!key) {
    response.writeHead(200, {'content-type': 'application/xml'}).end(list(state, request));
    return false;
  }
  const object = state.objects[entryOf(bucket, key)];
  const image = bucket === FIRMWARE ? offeredImages.get(key) : undefined;
  // Asked for `undefined`, not for a falsy value, because an empty file is kept as an empty string
  // and still exists.
  if (object === undefined && !image) throw new Refusal(404);
  const bytes = image && object === undefined ? Buffer.from(makeImage(image)) : Buffer.from(object, 'base64');
  // The length is sent for HEAD as well, which learns the size without the bytes.
  response.writeHead(200, {'content-length': bytes.length, 'content-type': 'application/octet-stream'});
  response.end(method === 'HEAD' ? undefined : bytes);
  return false;
}
