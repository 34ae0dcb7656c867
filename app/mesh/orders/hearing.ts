// How well lamps are heard. The more answers are late or lost, the fewer questions are asked, and the longer nobody is
// taken for silent.

import {uptime} from '../../platform/uptime';
import {normalize} from '../../utils/numbers';

/** until a lamp that has not answered is asked again */
const AGAIN_MS = 500;
const LONGEST_MS = 4000;
/** What a lamp usually needs may be more at times. */
const SLACK = 1.5;
/** Where answers of many follow each other slowly, more time passes until it is clear that there is none left. */
const BETWEEN_ANSWERS_MS = 450;
const GAPS = 3;
const LONGEST_GAP_MS = 2000;
/** An answer may be so many times later than usual. */
const OWED_WAITS = 4;
/** Nobody is given up sooner, nor asked much longer. */
const PATIENCE_MS = 2500;
const MOST_PATIENCE_MS = 12_000;
const LEAST_TRIES = 3;
/** of calling a lamp silent that is there */
const RISK = 1e-6;
/** share of questions without an answer, before any was asked; it counts as much as so many questions */
const USUAL_LOSS = 0.1;
const USUAL_COUNT = 10;
/** Older questions say nothing any more. */
const MEMORY = 100;

/** times of questions to a lamp, and of its answers */
interface Talk {
  asked: number[];
  heard: number[];
  /** answers to earlier questions that may still be on their way, and until when */
  owed: number;
  owedUntil: number;
}

export function createHearing() {
  const talks = new Map<number, Talk>();
  /** ms that each lamp takes to answer, and that the last one took that was heard */
  const delays = new Map<number, number>();
  let delay = 0;
  /** when anybody was heard last, and how long after the one before */
  let heardAt = 0;
  let gapMs = 0;
  let lost = USUAL_LOSS;
  let count = USUAL_COUNT;

  /** Late answers come after the talk is over, so it is looked at when the next one begins. */
  function learn(address: number, {asked, heard}: Talk): void {
    // Who never answered may be gone: that says nothing of the air.
    if (!heard.length || !asked.length) return;
    for (let place = 0; place < asked.length; place++) {
      count = Math.min(MEMORY, count + 1);
      lost += (Number(place >= heard.length) - lost) / count;
    }
    const pairs = Math.min(asked.length, heard.length);
    const waits = heard.slice(-pairs).map((at, place) => at - asked[asked.length - pairs + place]);
    const ms = Math.max(0, ...waits);
    const before = delays.get(address) ?? ms;
    delay = Math.max(ms, (before + ms) / 2);
    delays.set(address, delay);
  }

  const waitFor = (address: number) => normalize((delays.get(address) ?? delay) * SLACK, AGAIN_MS, LONGEST_MS);

  function end(address: number): void {
    const talk = talks.get(address);
    if (talk) learn(address, talk);
    talks.delete(address);
  }

  return {
    begin(address: number): void {
      const {asked = [], heard = []} = talks.get(address) ?? {};
      const owed = Math.max(0, asked.length - heard.length);
      const owedUntil = (asked.at(-1) ?? 0) + OWED_WAITS * waitFor(address);
      end(address);
      talks.set(address, {asked: [], heard: [], owed, owedUntil});
    },
    end,
    asked: (address: number): void => void talks.get(address)?.asked.push(uptime()),
    /** Gives whether it may be the answer to an earlier question. */
    heard(address: number): boolean {
      const now = uptime();
      const gap = now - heardAt;
      gapMs = gap < LONGEST_GAP_MS ? gap : 0;
      heardAt = now;
      const talk = talks.get(address);
      if (talk && talk.owed > 0 && now < talk.owedUntil) {
        talk.owed--;
        return true;
      }
      // It has taken at least so long.
      if (talk && !talk.heard.length) delay = Math.max(delay, now - (talk.asked.at(-1) ?? now));
      talk?.heard.push(now);
      return false;
    },
    /** ms after an answer in which the next one of many follows */
    gapMs: () => normalize(gapMs * GAPS, BETWEEN_ANSWERS_MS, LONGEST_GAP_MS),

    /** What went into a dead link tells nothing of the air. */
    forget: (): void => talks.clear(),

    /** ms until it is asked again */
    waitFor,
    /** questions that a lamp may leave unanswered */
    triesFor(address: number): number {
      const ms = waitFor(address);
      const enough = Math.max(Math.log(RISK) / Math.log(lost), PATIENCE_MS / ms);
      return Math.max(LEAST_TRIES, Math.ceil(Math.min(enough, MOST_PATIENCE_MS / ms)));
    },
    /** 1 where all is well; so many times longer one waits with what nobody has asked for */
    strain(): number {
      const slowest = Math.max(AGAIN_MS, delay * SLACK, ...[...delays.keys()].map(waitFor));
      return (slowest / AGAIN_MS) * Math.max(1, lost / USUAL_LOSS);
    },
  };
}
