/** How many letters users may give to a name. A longer one, from a server, stays as it is. */
export const nameLetters = {device: 50, group: 20, scene: 17, network: 16} as const;
