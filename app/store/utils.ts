import {Dimensions} from 'react-native';
import {settings} from '../configs/settings';
import type {DebugPrintEntry} from '../utils/debugPrints';
import {asList, asRecord} from './device/input';
import {serverFailure} from './serverFailure';
import {type CaseContext, slice} from './slice';

export interface StoreToast {
  text: string | null;
  /** ms */
  timeout?: number;
  /** a new one shows the toast again */
  id: number | null;
}

/** Access to the object storage, and the settings of the text-to-image service. */
export interface AppBaseCfg {
  ossAccesskeyId: string;
  ossAccesskeySecret: string;
  ossEndPoint: string;
  aiText2ImageUrl: string;
}

interface UtilsState {
  toast: StoreToast;
  /** time of the server's last answer 403, ms */
  forbidden403: number | null;
  /** The server takes it no longer. */
  isLoginExpired: boolean;
  width: number;
  height: number;
  is18x9: boolean;
  isPortrait: boolean;
  fontNames: string[];
  appBaseCfg: AppBaseCfg;
  /** lines that devices print for their developers */
  debugFwPrintLogs: DebugPrintEntry[];
}

export type WindowShape = ReturnType<typeof windowShape>;

export function windowShape() {
  const {width, height} = Dimensions.get('window');
  return {
    width,
    height,
    is18x9: Math.max(width, height) / Math.min(width, height) > 17 / 9,
    isPortrait: width < height,
  };
}

const builtInBaseCfg: AppBaseCfg = {
  ossAccesskeyId: settings.ossAccesskeyId,
  ossAccesskeySecret: settings.ossAccesskeySecret,
  ossEndPoint: settings.ossEndPoint,
  aiText2ImageUrl: '',
};

const defaults = (): UtilsState => ({
  toast: {text: null, timeout: 2000, id: null},
  forbidden403: null,
  isLoginExpired: false,
  ...windowShape(),
  fontNames: [],
  appBaseCfg: builtInBaseCfg,
  debugFwPrintLogs: [],
});

type Ending = {phase: CaseContext<never>['phase']; payload?: unknown};

/** Whoever is logged in may read the networks; of other requests a server may forbid some for good. */
function readNetworks(state: UtilsState, {phase, payload}: Ending): UtilsState {
  if (phase === 'start' || (phase === 'failure' && serverFailure(payload).status !== 403)) return state;
  return {...state, isLoginExpired: phase === 'failure'};
}

const anotherLogin = (state: UtilsState, {phase}: Pick<CaseContext<never>, 'phase'>): UtilsState =>
  phase === 'result' ? {...state, isLoginExpired: false} : state;

export const utilsReducer = slice<UtilsState>(defaults, {
  TOAST: (state, {payload}) => ({...state, toast: {...state.toast, ...asRecord(payload)}}),
  FORBIDDEN403: (state, {payload = null}) => ({...state, forbidden403: payload}),
  UPDATE_DEVICES: readNetworks,
  GET_DEVICES_CONFIG: readNetworks,
  LOGIN: anotherLogin,
  LOGIN_CODE: anotherLogin,
  SAVE_LOGIN: anotherLogin,
  LOGOUT: anotherLogin,
  LAYOUT: (state, {data}) => ({...state, ...data}),
  SAVE_FONT_NAMES: (state, {data}) => ({...state, fontNames: asList(data) ?? []}),
  SAVE_APP_BASE_CFG: (state, {data}) => ({...state, appBaseCfg: {...builtInBaseCfg, ...data}}),
  APPEND_DEBUG_FW_PRINT: (state, {data}) => ({...state, debugFwPrintLogs: state.debugFwPrintLogs.concat(data ?? [])}),
  CLEAR_DEBUG_FW_PRINT_LOGS: (state) => ({...state, debugFwPrintLogs: []}),
});
