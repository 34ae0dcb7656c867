/*
 * Checks the group of all lamps in a fresh home setting: six fields with an address in the
 * caller's form, or a plain number and channel limits when state is asked for.
 */
import {expect, it} from 'vitest';
import {genHomeSetting} from './homeSetting';

const writeAddress = (a: number) => JSON.stringify({p: '0', b: 0, a});

it('writes the group of all lamps as each edition knows it', () => {
  const [group] = genHomeSetting({productId: 'kq4m0002', writeAddress}).devCfg.b_screen_groups;
  expect(Object.keys(group)).toHaveLength(6);
  expect(group.group_address).toBe('{"p":"0","b":0,"a":127}');
  const full = genHomeSetting({productId: 'kq4m0001', hasState: true});
  expect(full).toMatchObject({id2: 'kq4m0001', devCfg: {name: 'Home'}});
  expect(full.devCfg.b_screen_groups[0]).toMatchObject({group_address: 0xffff, chnCfg: {chnSumLimit: 500}});
});
