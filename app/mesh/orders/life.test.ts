/*
 * Runs each list of happenings through `whatFollows`, starting at 'waiting', and compares the
 * outcome, or the stage reached if the order has not ended, with the expected word.
 */
import {expect, test} from 'vitest';
import {type Happening, isStage, type Stage, whatFollows} from './life';

test.each<[string, Happening[]]>([
  ['obeyed', ['goes out', 'question goes out', 'lamp is as it shall be']],
  ['obeyed', ['goes out', 'question goes out', 'lamp shines', 'question goes out', 'lamp is as it shall be']],
  ['obeyed', ['goes out unasked']],
  [
    'refused',
    [
      'goes out',
      'question goes out',
      'lamp may have missed it',
      'goes out',
      'question goes out',
      'lamp does otherwise',
    ],
  ],
  ['silent', ['goes out', 'question goes out', 'new link', 'question goes out', 'lamp stays silent']],
  ['overtaken', ['goes out', 'newer order']],
  ['unlinked', ['no link']],
  // What a lamp said before it was told or asked counts for nothing.
  ['waiting', ['lamp is as it shall be', 'lamp does otherwise']],
  ['told', ['goes out', 'lamp is as it shall be', 'lamp stays silent']],
])('an order is %s when it %j', (end, happenings) => {
  let stage: Stage = 'waiting';
  let outcome: string | undefined;
  for (const happening of happenings) {
    // An outcome must come from the last happening of a list; one more after it fails here.
    expect(outcome, 'nothing follows the end').toBeUndefined();
    const next = whatFollows(stage, happening);
    // A happening without a row for this stage gives undefined: the stage stays, `outcome` remains
    // unset and the loop goes on.
    if (next && isStage(next)) stage = next;
    else outcome = next;
  }
  expect(outcome ?? stage).toBe(end);
});
