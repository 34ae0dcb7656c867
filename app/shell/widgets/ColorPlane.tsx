/*
 * Draws a colour picker from two draggable areas, one for hue and saturation and one for value.
 * Both are the same slider component over different SVG gradients. Drags, keys and screen reader
 * actions all end in `onChange` with a complete new colour, in which the parts not touched are
 * carried over. The colour itself lives with the owner, so a knob moves only when the new colour
 * comes back as a prop.
 */
import {memo, type ReactNode, useId, useState} from 'react';
import {type AccessibilityActionInfo, StyleSheet, View, type ViewProps} from 'react-native';
import {SvgXml} from 'react-native-svg';
import {t} from '../../configs/t';
import {hsv2Rgb, rgbToColor} from '../../utils/colors';
import {normalize} from '../../utils/numbers';
import {colors, radius, size, space} from '../theme';
import {dragStyle, useDrag} from './useDrag';

/** Hue in degrees, saturation and value from 0 to 1. */
export interface Hsv {
  /**
   * Kept even where `s` or `v` is 0. A grey or black RGB value could not give the hue back.
   */
  h: number;
  s: number;
  v: number;
}

const PLANE = 220;
const KNOB = 32;
/**
 * Between multiples of 60 degrees only one RGB channel changes, and evenly, so plain gradients
 * between these stops give the true hues. 360 repeats the red of 0 at the right edge.
 */
const HUES = [0, 60, 120, 180, 240, 300, 360];

export const colorOf = ({h, s, v}: Hsv) => rgbToColor(hsv2Rgb(h, s, v));

/**
 * Offsets are parts of the width: 120 degrees lies at 120 / 360, a third of the way.
 */
const hues = HUES.map((h) => `<stop offset="${h / 360}" stop-color="${colorOf({h, s: 1, v: 1})}"/>`).join('');

/** A browser looks gradients up in the whole document, so each drawing names its own. */
const ground = (fills: Record<string, string>) =>
  `<svg viewBox="0 0 1 1" preserveAspectRatio="none"><defs>${Object.values(fills).join('')}</defs>${Object.keys(fills)
    .map((id) => `<path d="M0 0h1v1H0z" fill="url(#${id})"/>`)
    .join('')}</svg>`;

/**
 * The white layer has to come second, as the fills are painted in the order of their keys. Mixing
 * in white lowers the saturation: a quarter of the way up, the white is 75% opaque, which is a
 * saturation of 0.25.
 */
const planeGround = (id: string) =>
  ground({
    [`${id}h`]: `<linearGradient id="${id}h" x1="0" y1="0" x2="1" y2="0">${hues}</linearGradient>`,
    [`${id}s`]: `<linearGradient id="${id}s" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#fff" stop-opacity="0"/><stop offset="1" stop-color="#fff"/></linearGradient>`,
  });

const barGround = (id: string, color: string) =>
  ground({
    [`${id}v`]: `<linearGradient id="${id}v" x1="0" y1="0" x2="1" y2="0"><stop offset="0" stop-color="#000"/><stop offset="1" stop-color="${color}"/></linearGradient>`,
  });

/**
 * The same xml string is not drawn again, so the plane's ground stays as it is during a drag, and
 * the bar's changes only with hue or saturation.
 */
const Ground = memo(({xml}: {xml: string}) => <SvgXml xml={xml} width="100%" height="100%" aria-hidden />);

interface AreaProps {
  label: string;
  /** its value in words */
  text: string;
  /** parts of the way to the right, and up */
  at: {x: number; y?: number};
  height: number;
  /** under the knob */
  color: string;
  onMove(x: number, y: number): void;
  /** by the names of keys and of a screen reader's actions */
  steps: Record<string, () => void>;
  /**
   * Offered besides increment and decrement. Each name needs its entry in `steps`, or the action
   * does nothing.
   */
  actions?: readonly AccessibilityActionInfo[];
  children: ReactNode;
}

/** A ground of colours with a knob that goes where the finger is. */
const Area = ({label, text, at: {x, y}, height, color, onMove, steps, actions = [], children}: AreaProps) => {
  // Until the first layout the width is 0: no knob is drawn, and drags are ignored, which also
  // avoids a division by zero.
  const [width, setWidth] = useState(0);
  // Screen y grows downwards and the value upwards, hence the `1 -`: a finger at 55 of 220 gives
  // 0.75.
  const touches = useDrag({
    onMove: (drag) => width && onMove(normalize(drag.x / width), normalize(1 - drag.y / height)),
  });
  // Tells whether the name was known, so that only keys with a step lose their default action and
  // Tab still moves the focus.
  const run = (name: string) => {
    steps[name]?.();
    return name in steps;
  };
  const keys = {
    onKeyDown: (event: {key: string; preventDefault(): void}) => run(event.key) && event.preventDefault(),
  } as ViewProps;
  // It stays inside the rounded corners, except where the finger itself is.
  const inside = (part: number, whole: number) =>
    normalize(part * whole, KNOB / 2 + 2, whole - KNOB / 2 - 2) - KNOB / 2;
  // In a width of 300 the knob's centre is held between 18 and 282, so its left edge runs from 2
  // to 266. Without `y` it sits halfway up.
  return (
    <View
      role="slider"
      aria-label={label}
      aria-valuetext={text}
      accessible
      focusable
      tabIndex={0}
      accessibilityActions={[{name: 'increment'}, {name: 'decrement'}, ...actions]}
      onAccessibilityAction={({nativeEvent}) => run(nativeEvent.actionName)}
      onLayout={({nativeEvent}) => setWidth(nativeEvent.layout.width)}
      style={[styles.area, dragStyle, {height}]}
      {...keys}
      {...touches}
    >
      <View style={styles.ground}>{children}</View>
      {width > 0 && (
        <View
          style={[
            styles.knob,
            {
              left: inside(x, width),
              top: y === undefined ? (height - KNOB) / 2 : inside(1 - y, height),
              backgroundColor: color,
            },
          ]}
        >
          <View style={styles.innerLine} />
        </View>
      )}
    </View>
  );
};

export interface ColorPlaneProps {
  color: Hsv;
  /** each colour that the finger passes */
  onChange(color: Hsv): void;
}

/** Hue to the right, saturation upwards, and the value in a bar below it. */
export const ColorPlane = ({color, onChange}: ColorPlaneProps) => {
  const {h, s, v} = color;
  // The id ends up inside `url(#…)`, so everything but letters, digits and underscores is taken
  // out.
  const id = useId().replace(/\W/g, '');
  // The plane shows no value, so its knob and the right end of the bar use the colour at full
  // value.
  const full = colorOf({h, s, v: 1});
  // These three build handlers that start from the colour of this render. Arrow keys take half the
  // step of a screen reader action: 5 degrees against 10, 0.05 against 0.1.
  const turn = (by: number) => () => onChange({h: normalize(h + by, 0, 360), s, v});
  const saturate = (by: number) => () => onChange({h, s: normalize(s + by), v});
  const brighten = (by: number) => () => onChange({h, s, v: normalize(v + by)});
  return (
    <View style={styles.plane}>
      <Area
        label={t('Color')}
        text={`${Math.round(h)}°, ${Math.round(s * 100)}%`}
        at={{x: h / 360, y: s}}
        height={PLANE}
        color={full}
        onMove={(x, y) => onChange({h: x * 360, s: y, v})}
        actions={[
          {name: 'more', label: `${t('Saturation')} +`},
          {name: 'less', label: `${t('Saturation')} −`},
        ]}
        steps={{
          increment: turn(10),
          decrement: turn(-10),
          more: saturate(0.1),
          less: saturate(-0.1),
          ArrowRight: turn(5),
          ArrowLeft: turn(-5),
          ArrowUp: saturate(0.05),
          ArrowDown: saturate(-0.05),
        }}
      >
        <Ground xml={planeGround(id)} />
      </Area>
      <Area
        label={t('Brightness')}
        text={`${Math.round(v * 100)}%`}
        at={{x: v}}
        height={size.touch}
        color={colorOf(color)}
        onMove={(x) => onChange({h, s, v: x})}
        steps={{
          increment: brighten(0.1),
          decrement: brighten(-0.1),
          ArrowRight: brighten(0.05),
          ArrowUp: brighten(0.05),
          ArrowLeft: brighten(-0.05),
          ArrowDown: brighten(-0.05),
        }}
      >
        <Ground xml={barGround(id, full)} />
      </Area>
    </View>
  );
};

/**
 * Dark lines on both sides of the knob's white ring keep it visible on pale and dark colours
 * alike.
 */
const INK = '#212121';

/**
 * Ground and knob take no pointer events, so touches land on the area that holds the drag
 * handlers.
 */
const styles = StyleSheet.create({
  plane: {gap: space.l},
  area: {borderRadius: radius.card},
  ground: {
    ...StyleSheet.absoluteFill,
    borderRadius: radius.card,
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: colors.edge,
    overflow: 'hidden',
    pointerEvents: 'none',
  },
  knob: {
    position: 'absolute',
    width: KNOB,
    height: KNOB,
    borderRadius: KNOB / 2,
    borderWidth: 4,
    borderColor: colors.white,
    boxShadow: `0 0 0 1.5px ${INK}`,
    pointerEvents: 'none',
  },
  innerLine: {flex: 1, borderRadius: KNOB / 2, borderWidth: 1, borderColor: INK},
});
