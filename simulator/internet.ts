// The internet as the page sees it: every server name of a build without settings leads to the stand-in server. Other
// addresses are left alone.

/** IPv4 network of the building's Wi-Fi, and who is in it. */
const WIFI = '192.168.7.';
export const phoneAddress = `${WIFI}20`;
const serverAddress = `${WIFI}5`;

const FILE_SERVER = '8080';

const MAKER = '.vorenta.example';
const LOCAL_NAME = 'vorenta-server.local';
/** bucket, region and service */
const STORAGE = /^(?:(?<bucket>[^.]+)\.)?(?:[^.]+\.)?oss\d?$/;

let server: URL | undefined;

/** Without an address the building is offline. */
export function leadTo(address: string | undefined) {
  server = address ? new URL(address) : undefined;
}

const isOurs = (host: string) => host.endsWith(MAKER) || host === LOCAL_NAME || host.startsWith(WIFI);

/** Where a request goes in truth; nothing when nobody answers there. */
export function route(address: string): string | undefined {
  const url = new URL(address, location.href);
  const isSocket = url.protocol.startsWith('ws');
  // The push channel is asked for without the port of the server, that of a gateway always as an enciphered one.
  const isPush = isSocket && url.hostname === server?.hostname && ['', server.port].includes(url.port);
  if (!isOurs(url.hostname) && !isPush) return address;
  // Files for a gateway in the house: the server knows which page runs it.
  if (server && !isSocket && url.hostname.startsWith(WIFI) && url.port === FILE_SERVER) {
    return `${server.origin}/lan/${url.host}${url.pathname}`;
  }
  if (!server || (url.hostname.startsWith(WIFI) && url.hostname !== serverAddress)) return undefined;
  const bucket = STORAGE.exec(url.hostname.replace(MAKER, ''))?.groups?.bucket;
  url.protocol = isSocket ? 'ws:' : 'http:';
  url.host = bucket ? `${bucket}.${server.host}` : server.host;
  return url.href;
}

const offline = () => new TypeError('Failed to fetch');
const addressOf = (input: RequestInfo | URL) => (input instanceof Request ? input.url : String(input));

const ownFetch = globalThis.fetch;
globalThis.fetch = async (input, init) => {
  const address = addressOf(input);
  const target = route(address);
  if (!target) throw offline();
  return ownFetch(target === address ? input : target, init);
};

const ownOpen = XMLHttpRequest.prototype.open;
XMLHttpRequest.prototype.open = function open(this: XMLHttpRequest, method: string, address: string | URL) {
  // Nobody listens at port 9, which fails like a server out of reach.
  return ownOpen.call(this, method, route(String(address)) ?? 'http://localhost:9', true);
};

// Packages take the class when they load, so this has to stand before them.
globalThis.WebSocket = class extends WebSocket {
  constructor(address: string | URL, protocols?: string | string[]) {
    super(route(String(address)) ?? 'ws://localhost:9', protocols);
  }
};
