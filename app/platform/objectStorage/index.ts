import {hmac} from '@noble/hashes/hmac.js';
import {sha1} from '@noble/hashes/legacy.js';
import {http} from '../http';
import type {ObjectStorage, StorageAccess} from './types';

const REQUEST_TIMEOUT_MS = 30_000;
const RETRIES = 3;
const URL_VALID_S = 600;

const utf8 = (text: string) => new TextEncoder().encode(text);

/** The signature stands in the address, so that browsers send the request without asking first. */
function signedUrl({accessKeyId, accessKeySecret, endPoint}: StorageAccess, bucket: string, query: object): string {
  const expires = Math.floor(Date.now() / 1000) + URL_VALID_S;
  // method, checksum, type, time, resource
  const signed = hmac(sha1, utf8(accessKeySecret), utf8(`GET\n\n\n${expires}\n/${bucket}/`));
  const parameters = {
    ...query,
    OSSAccessKeyId: accessKeyId,
    Expires: expires,
    Signature: btoa(String.fromCharCode(...signed)),
  };
  const text = Object.entries(parameters).map(([name, value]) => `${name}=${encodeURIComponent(String(value))}`);
  return `${endPoint.replace('://', `://${bucket}.`)}/?${text.join('&')}`;
}

async function request(url: string): Promise<string> {
  const controller = new AbortController();
  const timer = setTimeout(() => controller.abort(), REQUEST_TIMEOUT_MS);
  try {
    const answer = await http(url, {signal: controller.signal});
    if (answer.status !== 200) throw new Error(`The object storage answered ${answer.status}.`);
    return await answer.text();
  } finally {
    clearTimeout(timer);
  }
}

async function requestWithRetries(url: string): Promise<string> {
  for (let retries = 0; ; retries++) {
    try {
      return await request(url);
    } catch (error) {
      if (retries === RETRIES) throw error;
    }
  }
}

/** Keys and markers come percent-encoded. */
const texts = (xml: string, tag: string) =>
  Array.from(xml.matchAll(new RegExp(`<${tag}>([^<]*)</${tag}>`, 'g')), ([, text]) => decodeURIComponent(text));

export const objectStorage: ObjectStorage = {
  async list(access, bucket, {prefix = '', maxKeys = 100}) {
    const keys: string[] = [];
    for (let marker = ''; ; ) {
      const query = {prefix, 'max-keys': maxKeys, marker, 'encoding-type': 'url'};
      const xml = await requestWithRetries(signedUrl(access, bucket, query));
      keys.push(...texts(xml, 'Key'));
      marker = texts(xml, 'NextMarker')[0] ?? '';
      if (!marker || texts(xml, 'IsTruncated')[0] !== 'true') return keys;
    }
  },
};
