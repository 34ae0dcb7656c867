import {expect, it} from 'vitest';
import {nextAddress, nodeIn, withNode, without} from './nodeTexts';

const node = (adr: number) => ({adr, lat: 1, lng: 2, act: 1, more: 'x'});
const nodes = [node(1), node(2), node(7)];
const [first, second] = nodes;

it.each([
  ['a new one', {adr: '5th', lat: '-90', lng: '1.8e2'}, undefined, {adr: 5, lat: -90, lng: 180, act: 0}],
  ['a moved one', {adr: '2', lat: '.5N', lng: '2'}, second, {...second, lat: 0.5}],
  ['one with another address', {adr: '3', lat: '1', lng: '2'}, second, {...second, adr: 3}],
  ['no address', {adr: 'x', lat: '1', lng: '2'}, undefined, {field: 'adr', why: 'Invalid node address'}],
  [
    'an address in use',
    {adr: '7', lat: '1', lng: '2'},
    undefined,
    {field: 'adr', why: 'Node address has already existed!'},
  ],
  [
    'an address of another one',
    {adr: '7', lat: '1', lng: '2'},
    second,
    {field: 'adr', why: 'Node address has already existed!'},
  ],
  [
    'too far north',
    {adr: '5', lat: '90.01', lng: '2'},
    undefined,
    {field: 'lat', why: 'Latitude range[-90.00~+90.00]'},
  ],
  ['no latitude', {adr: '5', lat: '', lng: '2'}, undefined, {field: 'lat', why: 'Latitude range[-90.00~+90.00]'}],
  [
    'too far west',
    {adr: '5', lat: '1', lng: '-180.5'},
    undefined,
    {field: 'lng', why: 'Longitude range[-180.00~+180.00]'},
  ],
  ['one that is gone', {adr: '9', lat: '1', lng: '2'}, node(9), {field: 'adr', why: 'Invalid node address'}],
])('%s', (_, texts, before, expected) => {
  expect(nodeIn(texts, nodes, before)).toEqual(expected);
});

it('keeps the nodes in the order of their addresses', () => {
  const addresses = (list: {adr: number}[]) => list.map(({adr}) => adr);
  expect(nextAddress(nodes)).toBe('8');
  expect(nextAddress([])).toBe('1');
  expect(addresses(withNode(nodes, node(5)))).toEqual([1, 2, 5, 7]);
  expect(addresses(withNode(nodes, node(8), first))).toEqual([2, 7, 8]);
  expect(addresses(without(nodes, second))).toEqual([1, 7]);
});
