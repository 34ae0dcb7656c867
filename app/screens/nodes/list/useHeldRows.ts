import {useRef} from 'react';
import type {ListedNode} from './types';

interface Held {
  rows: readonly ListedNode[];
  /** MACs of those that have joined or left in a run */
  done: ReadonlySet<string>;
  /** The order is that of a run: one that joined and was let go again would come back at the end. */
  isOfRun: boolean;
}

const none: ReadonlySet<string> = new Set();

/**
 * While devices join or leave one after the other, no row moves under the finger: those that are done keep their places. They
 * keep them after the run too, when the next ones can be ticked, until the list is `new` or others leave it as well.
 */
export function useHeldRows(nodes: readonly ListedNode[], isRunning: boolean, isNew = false) {
  const held = useRef<Held>({rows: nodes, done: none, isOfRun: false});
  const {rows: before, done, isOfRun} = held.current;
  const now = new Map(nodes.map((node) => [node.m, node]));
  const gone = before.filter(({m}) => !now.has(m));
  if (isRunning || (!isNew && isOfRun && gone.every(({m}) => done.has(m)))) {
    const known = new Set(before.map(({m}) => m));
    const rows = [...before.map((node) => now.get(node.m) ?? node), ...nodes.filter(({m}) => !known.has(m))];
    held.current = {rows, done: new Set(gone.map(({m}) => m)), isOfRun: true};
  } else held.current = {rows: nodes, done: none, isOfRun: false};
  return {rows: held.current.rows, isDone: ({m}: ListedNode) => held.current.done.has(m)};
}
