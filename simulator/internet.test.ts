// @vitest-environment jsdom

import {afterEach, expect, test} from 'vitest';
import {leadTo, route} from './internet';

afterEach(() => leadTo(undefined));

test.each([
  ['https://cloud.vorenta.example/api/v1/sysCfg?a=1', 'http://localhost:8082/api/v1/sysCfg?a=1'],
  ['https://logs.oss.vorenta.example/a%20b', 'http://logs.localhost:8082/a%20b'],
  ['https://users.local.oss.vorenta.example/', 'http://users.localhost:8082/'],
  ['http://192.168.7.5/api/v1/sysCfg', 'http://localhost:8082/api/v1/sysCfg'],
  ['http://192.168.7.6/api/v1/sysCfg', undefined],
  // Push channels are opened without the port of the server.
  ['wss://cloud.vorenta.example/ws/?EIO=4', 'ws://localhost:8082/ws/?EIO=4'],
  ['ws://localhost/ws/?EIO=4', 'ws://localhost:8082/ws/?EIO=4'],
  ['wss://localhost:8082/ws/', 'ws://localhost:8082/ws/'],
  // The page itself, and its bundler.
  ['ws://localhost:8081/hot', 'ws://localhost:8081/hot'],
  ['/assets/a.png', '/assets/a.png'],
  ['https://elsewhere.example/', 'https://elsewhere.example/'],
])('%s leads to %s', (address, target) => {
  leadTo('http://localhost:8082');
  expect(route(address)).toBe(target);
});

test('without a server nobody answers under its names, and the rest of the internet stays', async () => {
  await expect(fetch('https://cloud.vorenta.example/api/v1/sysCfg')).rejects.toThrow('Failed to fetch');
  expect(route('https://elsewhere.example/')).toBe('https://elsewhere.example/');
});
