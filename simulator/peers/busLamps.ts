// Lamps on the buses of gateways: wired ones read DALI frames, those on radio buses the simpler commands of LoRa lamps.

export interface BusLamp {
  /** DALI: 0 off, 254 full; LoRa: percent */
  level: number;
  /** numbers from 0 */
  groups: number[];
  /** levels by number */
  scenes: number[];
}

export const newLamp = (...groups: number[]): BusLamp => ({level: 0, groups, scenes: [254, 190, 127, 64]});

const FULL = 254;
/** in the address byte, without its lowest bit */
const FIRST_GROUP = 64;
const ALL = 127;
const command = {off: 0, recallMax: 5, scene0: 16, scene15: 31};

/** The first byte names a lamp, a group or all, and tells whether a level or a command follows. */
export function obeyDali(lamps: BusLamp[], [address, data]: readonly number[]): void {
  const target = address >> 1;
  const isMeant = ({groups}: BusLamp, place: number) =>
    target === ALL || target === place || (target >= FIRST_GROUP && groups.includes(target - FIRST_GROUP));
  for (const lamp of lamps.filter(isMeant)) {
    if (!(address & 1)) lamp.level = Math.min(data, FULL);
    else if (data === command.off) lamp.level = 0;
    else if (data === command.recallMax) lamp.level = FULL;
    else if (data >= command.scene0 && data <= command.scene15) {
      lamp.level = lamp.scenes[data - command.scene0] ?? lamp.level;
    }
  }
}

const EVERY_NODE = 0xffff;

type NextLevel = (lamp: BusLamp, value: number) => number;
const power: NextLevel = (_, value) => (value ? 100 : 0);
const brightness: NextLevel = (_, value) => value;
const scene: NextLevel = ({scenes}, value) => Math.round((scenes[value] ?? 0) / 2.54);

const lora: Record<number, {isGroup?: boolean; level: NextLevel} | undefined> = {
  2: {level: power},
  3: {level: brightness},
  4: {isGroup: true, level: power},
  5: {isGroup: true, level: brightness},
  90: {isGroup: true, level: scene},
  165: {level: scene},
};

export function obeyLora(lamps: BusLamp[], to: number, opcode: number, [value]: readonly number[]): void {
  const entry = lora[opcode];
  if (!entry) return;
  for (const [place, lamp] of lamps.entries()) {
    const isMeant = to === EVERY_NODE || (entry.isGroup ? lamp.groups.includes(to) : to === place);
    if (isMeant) lamp.level = entry.level(lamp, value);
  }
}
