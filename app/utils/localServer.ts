import {settings} from '../configs/settings';
import type {localeGet} from '../i18n';
import {http} from '../platform/http';
import {network} from '../platform/network';
import {Reason} from './reason';
import {newAbortSignal} from './timing';

const SEARCH_MS = 20_000;
/** A phone has only so many requests at a time, and the login that follows would wait behind those without an answer. */
const OTHERS_MS = 500;
const TOAST_MS = 7000;

/** What a server of ours tells about itself. */
interface ServerConfig {
  data?: {sysName?: string};
}

async function isServer(address: string, signal: AbortSignal): Promise<boolean> {
  try {
    const answer = await http(address, {signal});
    return answer.status === 200 && !!((await answer.json()) as ServerConfig | null)?.data?.sysName;
  } catch {
    return false;
  }
}

/**
 * The IP address of the server in the phone's own network, for the name that stands for it. Every address of the
 * network is asked at once; a second server is no choice for the app and is told to the user.
 */
export async function getLocalServerIp({
  serverAddress,
  testApi = '/api/v1/sysCfg',
  actions,
  config,
}: {
  serverAddress: string;
  testApi?: string;
  actions: {toast(text: string, timeout?: number): unknown};
  config: {locale: string; localeGet: typeof localeGet};
}): Promise<string> {
  if (serverAddress !== settings.localServerAddress) {
    throw new Error(`${serverAddress} is not a local Server, should be OK`);
  }
  const {connected, ipAddress} = await network.wifi();
  if (!connected || !ipAddress) throw new Reason(config.localeGet(config.locale, 'WiFiIsNotConnectedYet'));

  const prefix = ipAddress.replace(/\.\d+$/, '');
  const search = new AbortController();
  return new Promise((resolve, reject) => {
    let found = 0;
    const end = () => {
      search.abort();
      reject(new Error('getLocalServerIp timeout'));
    };
    const timer = setTimeout(end, SEARCH_MS);
    const probe = async (ip: string) => {
      if (!(await isServer(`http://${ip}${testApi}`, search.signal)) || search.signal.aborted) return;
      resolve(ip);
      if (++found < 2) {
        setTimeout(() => search.abort(), OTHERS_MS);
        return;
      }
      search.abort();
      actions.toast(config.localeGet(config.locale, 'ThereAreMultipleIndustrialComputers'), TOAST_MS);
    };
    void Promise.all(Array.from({length: 255}, (_, i) => probe(`${prefix}.${i + 1}`))).then(() => {
      clearTimeout(timer);
      end();
    });
  });
}

/** Whether the address answers, by default one in the internet. */
export async function isNetConnected(address = settings.netTestAddress): Promise<boolean> {
  try {
    return (await http(address, {signal: newAbortSignal(10_000)})).status === 200;
  } catch {
    return false;
  }
}
