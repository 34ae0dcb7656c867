import type {MeshNode} from './records';

/** The part of a node's run-time record that is asked for here. */
export interface OnlineEntry {
  macAddress?: string;
  isOnline?: boolean;
  isOn?: boolean;
  isFailure?: boolean;
}

interface Nodes {
  nodes: readonly MeshNode[] | null | undefined;
  nodesOnline: readonly OnlineEntry[] | null | undefined;
}

function nodesWith({nodes, nodesOnline}: Nodes, counts: (entry: OnlineEntry) => unknown): MeshNode[] {
  const macs = new Set((nodesOnline ?? []).filter(counts).map(({macAddress}) => macAddress));
  return (nodes ?? []).filter(({m}) => macs.has(m));
}

/** Right after a start nobody has told anything yet, which does not make a node offline. */
export const isKnownOffline = (entry: OnlineEntry | undefined): boolean => entry?.isOnline === false;

/** What the lamp has told, or told last before this start; nothing where nobody knows. */
export const isKnownOn = (node: MeshNode | undefined, entry: OnlineEntry | undefined): boolean | undefined =>
  entry?.isOn ?? node?.wasOn;

export const getNodesOnline = (lists: Nodes) => nodesWith(lists, ({isOnline}) => isOnline);
export const getNodesOn = (lists: Nodes) => nodesWith(lists, ({isOnline, isOn}) => isOnline && isOn);
export const getNodesOnlineCount = (lists: Nodes) => getNodesOnline(lists).length;
/** A faulty node counts whether it is online or not. */
export const getNodesFailureCount = (lists: Nodes) => nodesWith(lists, ({isFailure}) => isFailure).length;

/** Keeps the nodes that are online or offline as `lightStatus` says, and all without one. */
export function byLightStatus(
  lightStatus: string | null | undefined,
  nodesOnline: Nodes['nodesOnline'],
): (node: MeshNode) => boolean {
  if (!lightStatus) return () => true;
  const online = new Map<string | undefined, boolean>();
  for (const {macAddress, isOnline} of nodesOnline ?? []) {
    if (!online.has(macAddress)) online.set(macAddress, !!isOnline);
  }
  const wanted = lightStatus === 'online';
  return ({m}) => (online.get(m) ?? false) === wanted;
}
