import {expect, it} from 'vitest';
import {textsAfter} from './radioTexts';

it('proposes what the gateway has, else what was typed last', () => {
  const typed = {pan: '2000', chn: '5'};
  const foreign = {date: 1, content: {p: 'tf'}};
  expect(textsAfter(typed, [foreign])).toEqual(typed);
  expect(textsAfter(typed, [foreign, {date: 0, content: {sta: {pan: 6699}}}])).toEqual({pan: '1a2b', chn: '5'});
});
