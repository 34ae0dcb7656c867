import {readFile} from 'node:fs/promises';
import {createServer} from 'node:http';
import {extname, join, sep} from 'node:path';

const types = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.svg': 'image/svg+xml',
  '.ttf': 'font/ttf',
  '.wasm': 'application/wasm',
};

/** Serves the files of some folders to this machine, on a free port. */
export async function serve(...folders) {
  const server = createServer(async (request, response) => {
    const {pathname} = new URL(request.url ?? '/', 'http://localhost');
    const name = decodeURIComponent(pathname === '/' ? '/index.html' : pathname);
    let data;
    for (const folder of folders) {
      const path = join(folder, name);
      if (path.startsWith(folder + sep)) data ??= await readFile(path).catch(() => undefined);
    }
    // Browsers ask for an icon by themselves and would report its absence as an error of the page.
    const missing = pathname === '/favicon.ico' ? 204 : 404;
    response.writeHead(data ? 200 : missing, {'content-type': types[extname(name)] ?? 'application/octet-stream'});
    response.end(data || undefined);
  });
  await new Promise((resolve) => server.listen(0, '127.0.0.1', resolve));
  return {address: `http://localhost:${server.address().port}`, close: () => server.close()};
}
