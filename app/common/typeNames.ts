import type {TextKey} from '../i18n';

export type NodeType = number | string;

/** What a product calls its node types: by type, or for light strings a list of the agents that it knows. */
export type TypeNames = Readonly<Record<NodeType, TextKey | undefined>> | readonly number[];

export type NameOfType = (type: NodeType, names?: TypeNames) => TextKey | undefined;

const isAgents = (names: TypeNames): names is readonly number[] => Array.isArray(names);

export const type2NameByObj: NameOfType = (type, names) =>
  names && !isAgents(names) && Object.hasOwn(names, type) ? names[type] : undefined;

const plainTypes: Readonly<Record<number, TextKey | undefined>> = {
  0: 'Light',
  1: 'LightCW',
  4: 'LightRGB',
  7: 'PanelRemote',
};

/** Bits 8 to 12 of a light string's type name its agent, the low byte its number of bulbs. */
export const type2DcByAgentMask: NameOfType = (type, agents) => {
  if (!agents || !isAgents(agents) || typeof type !== 'number') return undefined;
  const plain = plainTypes[type];
  if (plain) return plain;
  if (!agents.includes((type >> 8) & 0x1f)) return undefined;
  return type & 0xff ? 'DC' : 'LongDC';
};
