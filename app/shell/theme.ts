import type {TextStyle, ViewStyle} from 'react-native';
import {edition} from '../configs/editions';
import {device} from '../platform/device';

/** Editions have a light or a dark theme, and a colour of their own for what is on or chosen. */
const isDark = edition.navTextColor === 'white';

const light = {
  /** ground of the pages, of tiles behind pictures, and of small buttons on cards */
  wall: '#E9E7EE',
  surface: '#FFFFFF',
  /** what stands on the ground itself and can be pressed */
  raised: '#FFFFFF',
  /** readouts of what is off or disabled */
  inset: '#F1F0F5',
  /** text and icons, and the ground of what is chosen in a strip */
  ink: '#212121',
  /** what glows lies in it */
  socket: '#212121',
  /** second lines; `barSoft` on the ground itself */
  soft: '#5F5B68',
  barSoft: '#5F5B68',
  hint: '#6E6A78',
  /** borders of fields, and of a switch that is off */
  edge: '#827D8D',
  /** hairlines */
  line: '#E3E1E9',
  /** of what lies over a page without a backdrop */
  menuEdge: '#E3E1E9',
  /** grooves of what is off, and of moving bars */
  groove: '#D3D0DB',
  /** the rest of the groove of a slider that is on */
  grooveOn: '#212121',
  /** main buttons, and what is written on them */
  action: '#474747',
  actionDisabled: '#898989',
  actionText: '#FFFFFF',
  /** names of scenes in a strip */
  program: '#212121',
  off: 'purple',
  disabled: '#A9A6B0',
  disabledRing: '#C0BDC8',
  failureText: '#B3261E',
  okText: '#17702F',
  infoText: '#2A4FB0',
  /** ground of what was picked to be changed */
  picked: '#DDF3E2',
  rowApart: 'rgba(100,100,100,.2)',
  rowMarked: 'rgba(33,150,243,.5)',
  /** ink, cords and floors inside pictures */
  figure: '#212121',
  cord: '#A29DAE',
  floor: '#D3D0DB',
  driftingCircle: 'rgba(255,255,255,.28)',
  backdrop: 'rgba(0,0,0,.4)',
  barGround: 'rgba(255,255,255,.08)',
  barLine: 'rgba(0,0,0,.12)',
};
type Theme = Record<keyof typeof light, string>;

const dark: Theme = {
  wall: '#2C3448',
  surface: '#1B2130',
  raised: '#2C3448',
  inset: '#262D3E',
  ink: '#F1F3F8',
  socket: '#05070F',
  soft: '#B4BBCA',
  barSoft: '#B4BBCA',
  hint: '#9DA5B7',
  edge: '#7F89A0',
  line: '#2F374A',
  menuEdge: '#7F89A0',
  groove: '#65708A',
  grooveOn: '#65708A',
  action: '#E8EBF3',
  actionDisabled: '#69738A',
  actionText: '#14171F',
  program: '#83B5F7',
  off: '#C3A1DD',
  disabled: '#69738A',
  disabledRing: '#69738A',
  failureText: '#FF8F88',
  okText: '#7FD796',
  infoText: '#83B5F7',
  picked: '#1F4130',
  rowApart: '#1B2130',
  rowMarked: '#24406B',
  figure: '#8E97AD',
  cord: '#5B6377',
  floor: '#3A4256',
  driftingCircle: 'rgba(255,255,255,.06)',
  backdrop: 'rgba(0,0,0,.6)',
  barGround: 'rgba(255,255,255,.04)',
  barLine: 'rgba(255,255,255,.12)',
};

export const colors = {
  ...((isDark ? dark : light) as Theme),
  /** text and icons that stand on the ground itself */
  barText: edition.navTextColor,
  /** what is on or chosen; always in a socket */
  on: isDark ? '#83B5F7' : '#35C759',
  /** in a socket, or 19 points bold and up */
  failure: '#FD4744',
  warning: '#F6AF00',
  offline: '#CCCCCC',
  banner: '#474747',
  toastNote: '#6A5ACD',
  toastError: '#FF5050',
  toastBlocking: 'blue',
  /** tints of light over dark things */
  white: '#FFFFFF',
  whiteSoft: '#F2F2F2',
  whiteFaint: 'rgba(255,255,255,.28)',
  backdropSheet: 'rgba(0,0,0,.2)',
  /** short note and busy box */
  note: 'rgba(0,0,0,.8)',
  knob: '#FFFFFF',
  knobText: '#212121',
  tabBar: '#212121',
  tabSelectedText: '#333333',
  drawer: '#204A87',
  drawerTint: '#83B5F7',
} as const;

/** Where a browser puts colours of the user's own in the place of all others, these grounds would vanish. */
export const ownColors = {forcedColorAdjust: 'none'} as ViewStyle;

export const space = {xs: 4, s: 8, m: 12, l: 16, xl: 24, xxl: 32} as const;

/** `page`: left and right of a page; `card`: inside a card; `between`: from card to card. */
export const margin = {page: 12, card: 16, between: 10} as const;

export const radius = {dialog: 32, pill: 24, card: 20, tabBar: 15, row: 14, tile: 12, busy: 5, sheet: 3} as const;

export const size = {
  /** least height and width of whatever a finger can press */
  touch: 44,
  field: 48,
  smallButton: 36,
  deviceRow: 47,
  claimRow: 49,
  titleBar: 44,
  /** left free at the top of a page that lies under the status bar; that is higher around a camera */
  statusBar: Math.max(25, device.facts.statusBarHeight),
  /** what a floating tab bar takes from the end of a list */
  tabBarRoom: 82,
  icon: 24,
  iconSmall: 20,
} as const;

export const shadow = {
  card: '0 1px 2px rgba(33,33,33,.05)',
  toast: '0 2px 8px rgba(33,33,33,.18)',
} as const;

/** ms */
export const motion = {press: 100, knob: 160, dialog: 200, note: 300, cycle: 500, toast: 2000} as const;

const text = (fontSize: number, lineHeight: number, fontWeight: TextStyle['fontWeight'] = '400') =>
  ({fontSize, lineHeight, fontWeight}) as const;

export const type = {
  homeChosen: text(34, 40, '700'),
  home: text(18, 24, '500'),
  message: text(20, 26, '700'),
  bar: text(18, 24, '500'),
  barSide: text(16, 22),
  dialogTitle: text(18, 24, '700'),
  heading: text(16, 22, '700'),
  name: text(17, 22, '500'),
  body: text(16, 22),
  strong: text(16, 22, '500'),
  toast: text(16, 22, '600'),
  small: text(14, 20),
  smallStrong: text(14, 20, '500'),
  second: text(13, 18),
  model: text(12, 16),
  count: text(19, 24, '700'),
  digits: {...text(16, 20, '700'), fontVariant: ['tabular-nums' as const]},
  tab: text(10, 12),
} satisfies Record<string, TextStyle>;

export type TypeName = keyof typeof type;
/** A colour by the name of what it is for. */
export type ColorName = keyof typeof colors;

/** Titles and tab labels grow no further than this; from here on slider and readout stand one below the other. */
export const largeType = 1.3;
/** Words grow no further than this where there is little room, and their ends have to be read. */
export const tightType = 1.5;
