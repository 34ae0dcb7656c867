import {t} from '../../../configs/t';
import type {LoraEndNode} from '../threads/loraRecord';

/** as typed */
export interface NodeTexts {
  adr: string;
  lat: string;
  lng: string;
}

export const textsOf = ({adr, lat, lng}: LoraEndNode): NodeTexts => ({adr: `${adr}`, lat: `${lat}`, lng: `${lng}`});

export const nextAddress = (nodes: readonly LoraEndNode[]) => `${Math.max(0, ...nodes.map(({adr}) => adr)) + 1}`;

const isWithin = (value: number, most: number) => Math.abs(value) <= most;

export interface NodeRefusal {
  field: keyof NodeTexts;
  why: string;
}

/**
 * Gives the node, or why it cannot be so. A number ends where something else begins. `before`: the node as its dialog was
 * opened; nothing for a new one.
 */
export function nodeIn(
  texts: NodeTexts,
  nodes: readonly LoraEndNode[],
  before?: LoraEndNode,
): LoraEndNode | NodeRefusal {
  const adr = Number.parseInt(texts.adr, 10);
  const lat = Number.parseFloat(texts.lat);
  const lng = Number.parseFloat(texts.lng);
  const has = (address?: number) => nodes.some((node) => node.adr === address);
  if (Number.isNaN(adr)) return {field: 'adr', why: t('InvalidNodeAddress')};
  if (adr !== before?.adr && has(adr)) return {field: 'adr', why: t('NodeAddressExisted')};
  if (!isWithin(lat, 90)) return {field: 'lat', why: `${t('LatitudeRange')}[-90.00~+90.00]`};
  if (!isWithin(lng, 180)) return {field: 'lng', why: `${t('LongitudeRange')}[-180.00~+180.00]`};
  // Somebody else has removed it meanwhile.
  if (before && !has(before.adr)) return {field: 'adr', why: t('InvalidNodeAddress')};
  return before ? {...before, adr, lat, lng} : {adr, lat, lng, act: 0};
}

export const without = (nodes: readonly LoraEndNode[], gone?: LoraEndNode): LoraEndNode[] =>
  nodes.filter(({adr}) => adr !== gone?.adr);

/** In place of `before`, where there is one. */
export const withNode = (nodes: readonly LoraEndNode[], node: LoraEndNode, before?: LoraEndNode): LoraEndNode[] =>
  [...without(without(nodes, before), node), node].sort((one, other) => one.adr - other.adr);
