/*
 * Checks how a package id selects an edition, and that the shared config refuses writes while its
 * server address still follows what is put in use.
 */
import {afterEach, expect, it, vi} from 'vitest';
import {config} from './config';
import {editionOf} from './editions';
import {putInUse} from './inUse';

afterEach(() => {
  // The host map outlives a test, so it is emptied for the next one.
  putInUse({dns: {}});
  vi.unstubAllEnvs();
});

it.each([
  [
    'vorenta',
    'TemberVorenta',
    'kq4m0070',
    'home-bg_v2.png',
    {swGroup: false, modifyGroupCrossMeshsInLocalControl: true},
  ],
  ['tvorenta', 'tTemberVorenta', 'kq4m0070', 'home-bg.png', {modifyGroupCrossMeshsInLocalControl: false}],
  ['halvane', 'Halvane', 'kq4m0002', 'orvik-bg.png', {hwGroupAddrEditOnly: true, ipfsBackend: true, swGroup: false}],
  ['dravel', 'Dravel', 'kq4m0000', 'orvik-bg.png', {hwGroupAddrEditOnly: false, ipfsBackend: true}],
  ['Vorenta', 'Orvik', 'kq4m0030', 'orvik-bg.png', {recoverableNodes: true, canRestoreSno: true, swGroup: true}],
])('selects the edition of package %s', (id, project, productId, backgroundImage, switches) => {
  // Case matters: 'Vorenta' selects Orvik, not the edition of 'vorenta'.
  expect(editionOf(id)).toMatchObject({project, productId, backgroundImage, ...switches});
});

it('builds another edition from one setting', async () => {
  vi.stubEnv('EXPO_PUBLIC_EDITION', 'halvane');
  // The config module is already loaded with its edition; only a fresh import reads the changed
  // variable.
  vi.resetModules();
  const built = await import('./config');
  expect(built.config).toMatchObject({project: 'Halvane', package: {name: 'halvane'}});
  expect(built.appIdentity.name).toBe('Halvane');
});

it('takes nothing from anybody', () => {
  expect(() => {
    // @ts-expect-error: it must not compile either
    config.swGroup = true;
  }).toThrow(TypeError);
  expect(() => Object.assign(config, {token: 't'})).toThrow(TypeError);
});

it('replaces a server address by the host map when it is set', () => {
  putInUse({dns: {'http://a.local': ['http://10.0.0.9'], 'http://b.local': []}, domain: 'http://a.local'});
  // Read before the next call, since `config.domain` changes with each address put in use. A host
  // mapped to an empty list keeps its own address.
  const {domain} = config;
  putInUse({domain: 'http://b.local'});
  expect([domain, config.domain]).toEqual(['http://10.0.0.9', 'http://b.local']);
  putInUse({dns: {}, domain: 'http://a.local'});
  expect(config.domain).toBe('http://a.local');
});
