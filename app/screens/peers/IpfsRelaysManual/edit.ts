/** The last row is always blank, and no other one is. */
export const withBlankRow = (peers: readonly string[]): string[] => (peers.at(-1) === '' ? [...peers] : [...peers, '']);

export function changeRow(rows: readonly string[], index: number, typed: string): string[] {
  const peer = typed.trim();
  if (peer) return withBlankRow(rows.map((row, place) => (place === index ? peer : row)));
  return index < rows.length - 1 ? rows.filter((_, place) => place !== index) : [...rows];
}

export const peersOf = (relays: readonly {peer: string}[]): string[] => relays.map(({peer}) => peer);
