// Which lamps are asked next, and whether one by one or together.

import type {MeshModule} from '../../common/meshModule';
import {meshOpcodes} from '../opcodes';
import type {createLamps, Lamp} from './lamps';

/** Everybody who hears a question answers it: it pays when so large a part of them is meant. */
const WORTHWHILE = 1 / 3;
/** The answers of more lamps than this would fill the air for seconds. */
const CROWD = 100;

interface Parts {
  driver: MeshModule;
  lamps: ReturnType<typeof createLamps>;
  missed(addresses: readonly number[]): void;
}

export function createQuestions({driver, lamps, missed}: Parts) {
  /** The next question goes to everybody. */
  let isForAll = false;

  /** Of whom to ask the same, and where the question goes. */
  function choose(due: Lamp[]): [Lamp[], number] {
    const {defaultAllGroupAddress: all = 0, devices = []} = driver;
    if (isForAll) return [due.filter(({said}) => !said.isOn), all];
    const [first] = due;
    const alike = due.filter(({said}) => said.isOn === first.said.isOn);
    const members = alike.filter(({group}) => group === first.group);
    const isWorthwhile = ({length}: Lamp[], of: number) => length > 1 && length >= of * WORTHWHILE;
    // Of those that somebody has pressed, whoever stays silent is asked alone: more answers would only hold up his.
    if (first.order && first.asks) return [[first], first.address];
    if (first.group !== all && isWorthwhile(members, first.company)) return [members, first.group];
    return devices.length <= CROWD && isWorthwhile(alike, devices.length) ? [alike, all] : [[first], first.address];
  }

  return {
    askAll(): void {
      isForAll = true;
    },
    areDue: () => isForAll,
    drop(): void {
      isForAll = false;
    },

    /** The question for this turn, if anybody is to be asked. */
    next(): (() => unknown) | undefined {
      const due = lamps.due(missed);
      if (!due.length && !isForAll) return undefined;
      const [asked, meshAddress] = choose(due);
      isForAll = false;
      if (meshAddress !== asked[0]?.address) lamps.askedMany();
      lamps.asked(asked);
      const opcode = asked[0]?.said.isOn ? meshOpcodes.G_LEVEL_GET : meshOpcodes.G_ONOFF_GET;
      return () => driver.sendCommand({opcode, meshAddress, valueArray: []});
    },
  };
}
