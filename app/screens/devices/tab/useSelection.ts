import {useState} from 'react';
import type {MeshNode} from '../../../common/records';

const none: ReadonlySet<string> = new Set();

/** The devices of the mesh that are ticked, by their MACs; nothing while none can be ticked. */
export function useSelection(network: string | undefined) {
  const [macs, setMacs] = useState<ReadonlySet<string>>();
  const [chosenIn, setChosenIn] = useState(network);
  if (chosenIn !== network) {
    setChosenIn(network);
    setMacs(undefined);
  }
  const [actions] = useState(() => ({
    toggle: () => setMacs((before) => (before ? undefined : none)),
    end: () => setMacs(undefined),
    tick: ({m}: MeshNode) =>
      setMacs((before) => before && new Set(before.has(m) ? [...before].filter((mac) => mac !== m) : [...before, m])),
    /** Who has gone is ticked no more; with the last one the selection has served. */
    follow(devices: readonly MeshNode[]): void {
      const there = new Set(devices.map(({m}) => m));
      setMacs((before) => {
        const left = before && [...before].filter((mac) => there.has(mac));
        if (!before || !left || left.length === before.size) return before;
        return left.length ? new Set(left) : undefined;
      });
    },
    set: (devices: readonly MeshNode[]) => setMacs(new Set(devices.map(({m}) => m))),
  }));
  return {macs, ...actions};
}
