/*
 * Calls the handlers of `useCentred` by hand, without a real strip, to check that those of an
 * earlier drawing follow the latest choice.
 */
import type {LayoutChangeEvent, ScrollView} from 'react-native';
import {expect, test, vi} from 'vitest';
import {drawing} from '../../../tools/drawing';
import {useCentred} from './useCentred';

const sized = (x: number, width: number) => ({nativeEvent: {layout: {x, width}}}) as LayoutChangeEvent;

const drawn: ReturnType<typeof useCentred>[] = [];
const Strip = ({chosen}: {chosen: string}) => {
  drawn.push(useCentred(chosen));
  return null;
};

test('what was chosen since a strip was drawn comes to its middle, when sizes are told to the first drawing', async () => {
  const {draw} = await drawing();
  await draw(<Strip chosen="last" />);
  await draw(<Strip chosen="first" />);
  const [{strip, placeOf}] = drawn;
  const scrollTo = vi.fn();
  strip.ref.current = {scrollTo} as Partial<ScrollView> as ScrollView;
  strip.onLayout(sized(0, 300));
  placeOf('first')(sized(0, 100));
  placeOf('last')(sized(900, 100));
  // The middle of `first` is 50, less half of 300, held at 0. A handler that kept `last` would
  // scroll to 950 − 150 = 800.
  expect(scrollTo.mock.calls).toEqual([[{x: 0, animated: false}]]);
});
