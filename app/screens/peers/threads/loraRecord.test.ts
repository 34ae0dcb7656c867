/*
 * Checks how settings are found among the files of a thread and how the next record is made from
 * them. Files are plain objects, newest first, and the two functions that would ask the node are
 * replaced by ones that read an array.
 */
import {expect, it, vi} from 'vitest';
import type {ReadFile} from '../../../cloud/services/p2pService';
import {currentSettings, recordAfter, recordLister, switchAll} from './loraRecord';

const file = (content: unknown) => ({date: 0, content});
/**
 * The key that the types don't know has to survive reading and writing, as whole nodes are passed
 * on.
 */
const node = {adr: 3, lat: 1, lng: 2, act: 1, more: 'x'};

it('takes the settings of the newest file that has some', () => {
  const older = file({sta: {pan: 7, chn: 8, end: [node]}});
  const foreign = [file({p: 'tf', device: {}}), file(undefined), file([1])];
  expect(currentSettings([...foreign, older])).toEqual({pan: 7, chn: 8, end: [node]});
  // None of the foreign files has a record under sta, so the defaults come back.
  expect(currentSettings(foreign)).toEqual({pan: 4096, chn: 20, end: []});
  // What it lacks is not looked for in older ones, and what cannot be used counts as missing.
  expect(currentSettings([file({sta: {pan: '7', end: [null, {adr: 'x'}, node]}}), older])).toEqual({
    pan: 4096,
    chn: 20,
    end: [node],
  });
});

it('writes all settings with each command, as gateways read them', () => {
  const settings = {pan: 7, chn: 8, end: [node]};
  // Compared as text, since an object comparison would not notice keys in another order.
  expect(JSON.stringify(recordAfter(settings, {cmd: switchAll(true)}))).toBe(
    '{"cmd":{"dst":65535,"opc":2,"opd":[1]},' +
      '"sta":{"pan":7,"chn":8,"end":[{"adr":3,"lat":1,"lng":2,"act":1,"more":"x"}]}}',
  );
  // A pan of 0 falls back to 7, while an empty list of lamps does replace the old one.
  expect(recordAfter(settings, {pan: 0, chn: 9, end: []})).toEqual({
    cmd: {dst: 65534, opc: -1, opd: [0]},
    sta: {pan: 7, chn: 9, end: []},
  });
});

it('finds the last record behind many configurations of the mesh', async () => {
  // Twelve files stand before the record and ten are listed, so the first listing cannot contain
  // it.
  const configurations = Array.from({length: 12}, (_, i) => ({date: 99 - i, content: {p: 'tf'}}));
  const files = [...configurations, {date: 1, content: {sta: {pan: 7, chn: 3, end: []}}}];
  const find = vi.fn(async (isWanted: (file: ReadFile) => boolean) => files.find(isWanted));
  const list = recordLister(async (limit) => files.slice(0, limit), find);
  expect(currentSettings(await list())).toMatchObject({pan: 7, chn: 3});
  // Ten listed files and the one found behind them; the second call reuses what the first has
  // found.
  expect(await list()).toHaveLength(11);
  expect(find).toHaveBeenCalledOnce();
});
