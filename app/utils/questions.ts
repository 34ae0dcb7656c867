// Over a radio link an answer may come late, twice, from another device, or never. Whoever asks listens first, sends
// then and starts the clock last; every question ends.

type Code = number | string;

/** What an answer says of itself. */
interface Origin {
  opcode?: Code;
  /** address or id of who answers */
  from?: Code;
}

/** How a question ends. Only the first call counts. */
interface Asker<A> {
  answer(answer: A): void;
  fail(error: unknown): void;
}

/** Without an opcode only `send` itself ends the question; without a sender anybody may answer. */
export interface Question<A> extends Origin {
  /** absent: waits until `end` */
  timeoutMs?: number;
  timeoutText?: string;
  /** A transport that brings question and answer together by itself tells the asker. */
  send(asker: Asker<A>): void;
}

export class Questions {
  private readonly open = new Set<Origin & Asker<unknown>>();

  ask<A>({opcode, from, timeoutMs, timeoutText, send}: Question<A>): Promise<A> {
    return new Promise<A>((resolve, reject) => {
      let timer: ReturnType<typeof setTimeout> | undefined;
      const once =
        <V>(settle: (value: V) => void) =>
        (value: V) => {
          if (!this.open.delete(asker)) return;
          clearTimeout(timer);
          settle(value);
        };
      const asker = {opcode, from, answer: once(resolve), fail: once(reject)} as Origin & Asker<unknown>;
      this.open.add(asker);
      try {
        send(asker);
      } catch (error) {
        asker.fail(error);
      }
      if (timeoutMs !== undefined && this.open.has(asker)) {
        timer = setTimeout(() => asker.fail(new Error(timeoutText)), timeoutMs);
      }
    });
  }

  /** Who has waited longest for such an answer; nobody when it comes late or unasked. */
  asker<A>({opcode, from}: Required<Origin>): Asker<A> | undefined {
    for (const asker of this.open) {
      if (asker.opcode === opcode && (asker.from ?? from) === from) return asker as Asker<A>;
    }
    return undefined;
  }

  /** Fails whatever is still open. */
  end(error: Error): void {
    for (const asker of this.open) asker.fail(error);
  }
}
