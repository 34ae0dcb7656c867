import {expect, it} from 'vitest';
import {isPeerId} from './peerIds';

it.each([
  ['QmYyQSo1c1Ym7orWxLYvCrM2EmxFTANf8wXmmE7DWjhx5N', true],
  ['12D3KooWD3eckifWpRn9wQpMG9R9hX3sD158z7EqHWmweQAJU5SA', true],
  // one letter less, one more, one that Base58 lacks
  ['QmYyQSo1c1Ym7orWxLYvCrM2EmxFTANf8wXmmE7DWjhx5', false],
  ['QmYyQSo1c1Ym7orWxLYvCrM2EmxFTANf8wXmmE7DWjhx5NN', false],
  ['QmYyQSo1c1Ym7orWxLYvCrM2EmxFTANf8wXmmE7DWjhx50', false],
  ['', false],
  // nothing but a code
  ['2', false],
])('%s as the id of a peer: %s', (text, isOne) => {
  expect(isPeerId(text)).toBe(isOne);
});
