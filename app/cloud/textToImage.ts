/*
 * Sends a text to one of several picture services and turns its answer into an address. Requests
 * go through `request`, which throws on a status outside 200 to 299, and `orNothing` turns that or
 * a failure to read the answer into undefined after a warning in the log. Callers therefore check
 * for a missing address instead of catching. One service sends the picture itself, which is
 * written to the cache and given as a file address.
 */
import {settings} from '../configs/settings';
import {files} from '../platform/files';
import {http} from '../platform/http';
import type {HttpAnswer, HttpRequest} from '../platform/http/types';
import {random} from '../platform/random';
import {type CountDownLook, startCountDown, stopCountDown} from '../utils/countDown';
import {LOG} from '../utils/log';
import {getRandomNum} from '../utils/randomValues';
import {newAbortSignal} from '../utils/timing';

// Clients of services that draw a picture for a text. Each gives the address of the picture, or nothing.

interface TextRequest {
  text: string;
  /**
   * Holds for each request by itself: the queued service makes two, so 10 can mean up to about 20
   * seconds.
   */
  timeoutSec?: number;
}

async function request(url: string, timeoutSec: number, options: HttpRequest = {}): Promise<HttpAnswer> {
  const answer = await http(url, {...options, signal: newAbortSignal(timeoutSec * 1000)});
  if (answer.status < 200 || answer.status > 299) throw new Error(answer.statusText);
  return answer;
}

/**
 * The body is written as JSON whatever `type` says; the public service gets it labelled as plain
 * text.
 */
const post = (url: string, timeoutSec: number, body: unknown, type = 'application/json') =>
  request(url, timeoutSec, {
    method: 'POST',
    headers: {Accept: '*/*', 'Content-Type': type},
    body: JSON.stringify(body),
  });

async function orNothing<T>(draw: () => Promise<T>): Promise<T | undefined> {
  try {
    // The `await` matters: without it a rejected promise would leave the function past the
    // `catch`.
    return await draw();
  } catch (error) {
    LOG.extend('UTILS').warn(`aiText2ImageUrl ${error}`);
    return undefined;
  }
}

async function withCountDown<T>(totalSec: number, look: CountDownLook, draw: () => Promise<T>): Promise<T | undefined> {
  const intervalId = startCountDown({totalSec, ...look});
  try {
    // `orNothing` has already swallowed a failure of `draw`, and `finally` ends the countdown on
    // either outcome, before a second service starts its own.
    return await orNothing(draw);
  } finally {
    stopCountDown({intervalId});
  }
}

async function drawPublic(text: string, timeoutSec: number): Promise<string> {
  const body = {textStr: text, model: 'black-forest-labs/flux-schnell', size: '1:1', prompt: 'Miniature'};
  const url = `${settings.imagePublicAddress}/api/image/generateImage`;
  // The whole body is taken as the address. An empty one counts as no picture, because the caller
  // goes on with `||`.
  return (await post(url, timeoutSec, body, 'text/plain;charset=UTF-8')).text();
}

async function drawOwn(text: string, timeoutSec: number): Promise<string> {
  const answer = await post(`${settings.imageOwnAddress}/api/generate`, timeoutSec, {
    prompt: text,
    use_offline_model: true,
    use_lcm_lora: true,
    image_height: 256,
    image_width: 256,
  });
  const {images} = (await answer.json()) as {images: string[]};
  const path = `${files.folders.cache}/text2imagetemp.png`;
  // The picture arrives as base64. `atob` gives one character for each byte, and its code is that
  // byte: "AQID" becomes 1, 2, 3. The path is fixed, so a new picture replaces the one before.
  await files.write(
    path,
    Uint8Array.from(atob(images[0]), (character) => character.charCodeAt(0)),
  );
  return `file://${path}`;
}

/** Asks the public service, and only when it fails the slower one of our own. */
export const aiText2ImageUrl = async ({text, ...look}: CountDownLook & {text: string}): Promise<string | undefined> =>
  (await withCountDown(10, look, () => drawPublic(text, 10))) || withCountDown(50, look, () => drawOwn(text, 50));

export const aiPostText2ImageUrl = ({text, timeoutSec = 10}: TextRequest): Promise<string | undefined> =>
  orNothing(async () => {
    const body = {prompt: text, width: 1024, height: 1024, token: settings.imageFastToken};
    return (await post(settings.imageFastAddress, timeoutSec, body)).text();
  });

/** The address to which the fast service appends a text. It stands in one of the scripts of its page. */
export async function getAiPromptUrlTemplate(): Promise<string> {
  const template = await orNothing(async () => {
    const page = await (await request(`${settings.imageFastAddress}/zh/tools/ai-image-generator`, 10)).text();
    const lines = page.split('\n').filter((line) => line.includes('modulepreload'));
    // A line without a matching `href` adds nothing to the list. The scripts are loaded one after
    // another, and the search ends at the first that holds the marker.
    for (const path of lines.flatMap((line) => /href="(.*?)">/.exec(line)?.[1] ?? [])) {
      // A script that fails to load counts as an empty text, so the search goes on with the next
      // one.
      const script = await request(settings.imageFastAddress + path, 10).catch(() => undefined);
      const text = (await script?.text()) ?? '';
      if (!text.includes('nologo=true&nofeed')) continue;
      const line = text.split('\n').find((line) => line.includes('`https')) ?? '';
      return line.slice(line.lastIndexOf('`https') + 1).split('${encodeURIComponent')[0];
    }
  });
  // `||` also replaces an empty template, not just a missing one.
  return template || settings.imagePlaceholderAddress;
}

/** A demonstration page whose jobs wait in a queue. */
export const aiQueueText2ImageUrl = ({text, timeoutSec = 10}: TextRequest): Promise<string | undefined> =>
  orNothing(async () => {
    // The last group of a UUID starts at index 24 and has twelve digits; eleven of them are taken.
    // The same value must go into both requests, as it ties the events to the job.
    const session = random.uuid().slice(24, 35);
    await post(`${settings.imageDemoAddress}/queue/join?__theme=light`, timeoutSec, {
      data: [text, 0, true, 256, 256, 2],
      event_data: null,
      fn_index: 2,
      session_hash: session,
      trigger_id: 1,
    });
    const events = await request(`${settings.imageDemoAddress}/queue/data?session_hash=${session}`, timeoutSec, {
      headers: {Accept: '*/*', 'Content-Type': 'text/event-stream'},
    });
    // Only what follows the last `process_starts` counts, so addresses named earlier are passed
    // over. The `s` flag lets the match run across line breaks. If the marker is missing, the
    // whole answer is searched.
    const address = /https.*\/image\.webp/s.exec((await events.text()).split('process_starts').at(-1) ?? '');
    if (!address) throw new Error('The answer names no picture.');
    return address[0];
  });

/** The picture lies under an address made of the text; whoever shows it loads it from there again. */
export async function aiPromptUrlText2ImageUrl({
  aiUrl = settings.imagePromptAddress,
  text,
  timeoutSec = 10,
}: TextRequest & {aiUrl?: string}): Promise<string | undefined> {
  const seed = getRandomNum(1, 19491001);
  // The text becomes part of the path, so it is encoded: a "?" or "&" in it would otherwise break
  // the address. The seed stands in the address too, so a later load asks with the same one.
  const url = `${aiUrl}${encodeURIComponent(text)}?width=512&height=512&seed=${seed}&model=flux&nologo=true&nofeed=true`;
  return orNothing(async () => {
    // Only the status matters here; the body is not read.
    await request(url, timeoutSec);
    return url;
  });
}
