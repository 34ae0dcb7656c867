import {useRef} from 'react';
import type {ListedNode} from './types';

/**
 * While devices join or leave one after the other, no row moves under the finger: those that are done keep their places
 * until the run is over.
 */
export function useHeldRows(nodes: readonly ListedNode[], isRunning: boolean) {
  const shown = useRef(nodes);
  if (!isRunning) {
    shown.current = nodes;
    return {rows: nodes, isDone: () => false};
  }
  const now = new Map(nodes.map((node) => [node.m, node]));
  const before = new Set(shown.current.map(({m}) => m));
  const rows = [...shown.current.map((node) => now.get(node.m) ?? node), ...nodes.filter(({m}) => !before.has(m))];
  shown.current = rows;
  return {rows, isDone: ({m}: ListedNode) => !now.has(m)};
}
