/*
 * Turns finger movements on a map into calls on a scene and into the owner's callbacks. The pan
 * responder is made once and keeps one hold from the first touch to its end, while refs give it
 * the newest props and the place of the view in the window. Moves drag an item, turn the camera or
 * zoom; the end of the touch reports where an item was dropped or what was tapped. The returned
 * ref, onLayout and handlers must go to the same view, since touch points are reckoned from its
 * measured frame.
 */
import {useRef, useState} from 'react';
import {type GestureResponderEvent, PanResponder, type View} from 'react-native';
import type {Point3d} from '../../../common/locationMap';
import type {MapScene, ViewPoint} from './scene';

/** Less than this is a finger that presses, and trembles; points. */
const LEAST = 8;
/** radians a point */
const TURN = 0.006;

interface MapTouch {
  scene: MapScene | undefined;
  /** Then items are dragged; else, and beside them, the camera turns. */
  isEditing: boolean;
  onPick(picked: number | 'floor'): void;
  onMoved(key: number, to: Point3d): void;
}

interface Hold {
  from: ViewPoint;
  at: {x: number; y: number};
  /** between two fingers */
  spread?: number;
  hasMoved: boolean;
  key?: number;
  drag?: (to: ViewPoint) => Point3d | undefined;
  last?: Point3d;
}

/** One finger picks, drags and turns, two come nearer and go away. */
export function useMapTouch(props: MapTouch) {
  const latest = useRef(props);
  // Renewed on each render, because the handlers below are created once and would otherwise keep
  // the first props.
  latest.current = props;
  const view = useRef<View>(null);
  // Width and height start at 1, so that a touch before the first measurement does not divide by
  // zero.
  const frame = useRef({x: 0, y: 0, width: 1, height: 1});
  const [{panHandlers}] = useState(() => {
    let hold: Hold | undefined;
    const pointOf = ({nativeEvent}: GestureResponderEvent): ViewPoint => {
      const {x, y, width, height} = frame.current;
      // Both axes run from -1 to 1, with y upwards: in a view 300 wide at x 0, pageX 150 gives 0
      // and pageX 300 gives 1.
      return {x: (2 * (nativeEvent.pageX - x)) / width - 1, y: 1 - (2 * (nativeEvent.pageY - y)) / height};
    };
    const spreadOf = ({nativeEvent}: GestureResponderEvent) => {
      const [one, other] = nativeEvent.touches;
      // Undefined with a single finger.
      return other && Math.hypot(one.pageX - other.pageX, one.pageY - other.pageY);
    };
    function finish(): void {
      const {onPick, onMoved, scene} = latest.current;
      const ended = hold;
      hold = undefined;
      if (!ended) return;
      // Also when a second finger has ended the drag: the item lies there now.
      if (ended.key !== undefined && ended.last) onMoved(ended.key, ended.last);
      // Picks where the finger went down, not where it was lifted. Item 0 is a valid pick, hence
      // the comparison with undefined.
      const picked = ended.hasMoved || ended.spread ? undefined : scene?.pick(ended.from);
      if (picked !== undefined) onPick(picked);
    }
    return PanResponder.create({
      onStartShouldSetPanResponder: () => true,
      onPanResponderGrant(event) {
        const {scene, isEditing} = latest.current;
        const from = pointOf(event);
        const picked = isEditing ? scene?.pick(from) : undefined;
        const key = typeof picked === 'number' ? picked : undefined;
        const drag = key === undefined ? undefined : scene?.drag(key, from);
        hold = {from, at: {x: 0, y: 0}, hasMoved: false, key, drag};
      },
      onPanResponderMove(event, {dx, dy}) {
        const {scene} = latest.current;
        if (!hold || !scene) return;
        const spread = spreadOf(event);
        if (spread) {
          // The first move with two fingers only records their distance. From then on each step is
          // relative: 100 and then 150 points apart zooms by 1.5.
          if (hold.spread) scene.zoom(spread / hold.spread);
          Object.assign(hold, {spread, drag: undefined});
          return;
        }
        // Once two fingers were down, the one that stays does nothing until the touch ends, so the
        // camera does not jump.
        if (hold.spread) return;
        if (!hold.hasMoved && Math.hypot(dx, dy) < LEAST) return;
        hold.hasMoved = true;
        if (hold.drag) hold.last = hold.drag(pointOf(event));
        else scene.turn((dx - hold.at.x) * TURN, (hold.at.y - dy) * TURN);
        // dx and dy count from the start of the touch, while turn takes steps: at dx 10 and then
        // 15, the second call gets 5 * 0.006 = 0.03.
        hold.at = {x: dx, y: dy};
      },
      onPanResponderRelease: finish,
      onPanResponderTerminate: finish,
      onPanResponderTerminationRequest: () => false,
    });
  });
  return {
    ref: view,
    onLayout: () =>
      view.current?.measureInWindow((x, y, width, height) => {
        frame.current = {x, y, width, height};
      }),
    ...panHandlers,
  };
}
