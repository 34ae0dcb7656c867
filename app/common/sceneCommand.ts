import type {CustomDataRun} from './effectRecords';

/** An effect for the driver to show, or a step in the transfer of a file to light strings. */
export interface SceneCommand {
  meshAddress: number;
  /** nodes that are meant, where one message to all carries them */
  meshAddresses?: number[];
  relayTimes?: number;
  retryCnt?: number;
  /** node that is to report what is shown */
  sceneSyncMeshAddress?: number;
  scene: number;
  sceneMode?: number;
  sceneModeOpt?: number;
  sceneRotate?: number;
  sceneMirror?: number;
  sceneDisplayRange?: number;
  sceneImageResizeMode?: number;
  fileVersion?: number;
  /** subtitle, or name of a file */
  text?: string;
  /** foreground where `color` is absent: degrees and percent */
  hue?: number;
  saturation?: number;
  value?: number;
  /** white level of the foreground */
  reserve?: number;
  color?: string;
  reserveBg?: number;
  colorBg?: string;
  /** white levels of `colors` */
  reserves?: number[];
  colors?: string[];
  colorsLength?: number;
  data?: CustomDataRun[];
  /** preview of `data` while it is edited */
  isEditingCustom?: boolean;
  /** fit the colours to what the bulbs can show */
  needPostProcessColor?: boolean;
  speed?: number;
  /** duration */
  ms?: number;
  /** step: 0 transfer, 1 save, 2 show, 4 delete, 5 list */
  bigDataAction?: number;
  bigDataType?: number;
  /** sends once more what got lost */
  bigDataLostRetry?: boolean;
  datasIndex?: number;
  datasCount?: number;
  chunksIndex?: number;
  chunksCount?: number;
  chunk?: ArrayLike<number>;
  /** A part of a file that goes to many is said so often in a row; once where absent. */
  times?: number;
  maxChunkLength?: number;
  type?: number;
  parVer?: number;
  immediate?: boolean;

  // For drivers that take one colour a call.
  colorSequence?: number;
  colorIds?: number[];
  colorBgId?: number;
  colorId?: number;
  productCategory?: number;
}
