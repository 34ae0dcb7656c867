import {useEffect, useRef} from 'react';
import type {LayoutChangeEvent, ScrollView} from 'react-native';

/** Lets a strip show its chosen item, as far as possible in the middle, when it opens and when another one is chosen. */
export function useCentred(chosen: string | undefined, upright = false) {
  const strip = useRef<ScrollView>(null);
  const room = useRef(0);
  const places = useRef(new Map<string, number>());
  const shown = useRef<string>(undefined);
  // Sizes may be told to the handlers of an earlier drawing.
  const latest = useRef(chosen);
  latest.current = chosen;
  const show = () => {
    const key = latest.current;
    const middle = key === undefined ? undefined : places.current.get(key);
    if (middle === undefined || !room.current || shown.current === key) return;
    const at = Math.max(0, middle - room.current / 2);
    strip.current?.scrollTo({...(upright ? {y: at} : {x: at}), animated: shown.current !== undefined});
    shown.current = key;
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: when another one is chosen
  useEffect(show, [chosen]);
  return {
    strip: {
      ref: strip,
      onLayout: ({nativeEvent: {layout}}: LayoutChangeEvent) => {
        room.current = upright ? layout.height : layout.width;
        show();
      },
      onContentSizeChange: show,
    },
    placeOf:
      (key: string) =>
      ({nativeEvent: {layout}}: LayoutChangeEvent) => {
        places.current.set(key, upright ? layout.y + layout.height / 2 : layout.x + layout.width / 2);
        show();
      },
  };
}
