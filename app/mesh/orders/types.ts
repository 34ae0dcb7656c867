/** What a light string shall do; it keeps what is absent. */
export interface StringWish {
  isOn?: boolean;
  /** up to 255 */
  level?: number;
  /** An effect switches it on. */
  effect?: {scene: number; hue: number; saturation: number; value: number};
}

/** What one lamp shall be. */
export interface LampOrder {
  address: number;
  /** absent: as it is */
  isOn?: boolean;
  /** percent, of the brightest channel; absent where no level is told */
  level?: number;
  /** Its channels differ. */
  isMixed?: boolean;
  /** The lamp has several channels, and tells only the level of the brightest. */
  hasChannels?: boolean;
  /** No lamp answers to such a message: what it does not tell of itself, it may have missed. */
  isUnanswered?: boolean;
  /** The lamp was told several times, and no answer tells whether it obeyed. It has missed the command only if it was away. */
  isBlind?: boolean;
  /** of a light string, which cannot tell whether it has heard all of that */
  wish?: StringWish;
  /** The lamp stays as it is but for its level. */
  isDimming?: boolean;
  /**
   * Tells these lamps the same once more, where lamps answer to the command itself and need not be asked. It is one function for
   * all lamps of an order that shall do the same.
   */
  again?(addresses: readonly number[]): unknown;
  /** ms that the change takes */
  transitionMs?: number | null;
  /** Tells this lamp alone. */
  send(): unknown;
}

export interface Order {
  /** of the lamp, of its group, or of everybody */
  address: number;
  lamps: readonly LampOrder[];
  /** Each takes a turn of the air. */
  messages: readonly (() => unknown)[];
  /** For lamps that the group may have, though the phone does not know them as its members: said when nobody else is to be told. */
  forUnknown?: readonly (() => unknown)[];
  /** What has become of those that nobody waited for; the others count as obeyed. */
  later?(outcomes: Outcome[]): void;
}

/**
 * How an order ends for a lamp. refused: it answers, and is not as it shall be. silent: it does not answer. unlinked: the
 * phone has lost the mesh, or has another one open. overtaken: a newer order has taken its place. open: most of the others
 * have obeyed, and what became of this one shows by itself.
 */
export type Outcome = 'obeyed' | 'refused' | 'silent' | 'unlinked' | 'overtaken' | 'open';

/** What a lamp says of itself. */
export interface State {
  isOn?: boolean;
  /** percent */
  level?: number;
}
