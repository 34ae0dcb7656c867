/** The one channel of a lamp or group runs at full share: its brightness is the level. */
export const levelsToSend = (hasOneChannel: boolean, levels?: number[]) => (hasOneChannel ? [100] : levels);
