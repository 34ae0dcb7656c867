import {join} from './bytes';

/** What a PDU between phone and device carries. */
export const kinds = {network: 0, beacon: 1, configuration: 2, provisioning: 3};

const WHOLE = 0;
const FIRST = 1;
const MIDDLE = 2;
const LAST = 3;
/** octets of a packet that the link takes for itself, and the one that heads ours */
const OVERHEAD = 4;

/** Cuts a PDU into packets for a link of this MTU. */
export function cut(kind: number, pdu: Uint8Array, mtu: number): Uint8Array[] {
  const size = mtu - OVERHEAD;
  const count = Math.max(1, Math.ceil(pdu.length / size));
  const placeOf = (index: number) => {
    if (count === 1) return WHOLE;
    if (index === 0) return FIRST;
    return index === count - 1 ? LAST : MIDDLE;
  };
  return Array.from({length: count}, (_, index) =>
    join([(placeOf(index) << 6) | kind], pdu.subarray(index * size, (index + 1) * size)),
  );
}

/** Puts the packets of one link together again. A piece that does not belong to what came before ends that. */
export function createJoiner(received: (kind: number, pdu: Uint8Array) => void) {
  let kept: {kind: number; pdu: Uint8Array} | undefined;
  return (packet: Uint8Array) => {
    if (!packet.length) return;
    const place = packet[0] >> 6;
    const kind = packet[0] & 0x3f;
    const isNew = place === WHOLE || place === FIRST;
    if (!isNew && kept?.kind !== kind) {
      kept = undefined;
      return;
    }
    const pdu = join(isNew ? [] : (kept?.pdu ?? []), packet.subarray(1));
    const isComplete = place === WHOLE || place === LAST;
    kept = isComplete ? undefined : {kind, pdu};
    if (isComplete) received(kind, pdu);
  };
}
