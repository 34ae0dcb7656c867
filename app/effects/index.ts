// Effects of light strings. Each topic has a file of its own.

import {addNodes2MeshModuleDevices} from '../common/driverDevices';
import {deGenBulbsShapeV2, genBulbsShapeV1, genBulbsShapeV2} from './bulbsShape';
import {alertForceSwitchOffCascade, cascadeSwitch} from './cascade';
import {genDebugFileData} from './chunks';
import {regenerateData} from './customRuns';
import {editScene8SendCommand, editScene8SendCommandVanilla, STOP_CALLER} from './editScene';
import {MAX_DATA} from './effectCommand';
import {sendCommand} from './fanOut';
import {
  genNextFileVersion,
  getDirectoryPath,
  getFileNameOnPhone,
  getSceneIdByFileType,
  getSubSceneByFwFileName,
} from './fileKinds';
import {changeSceneDatasLostChunks} from './lostChunks';
import {
  NO_DEVICE_IN_THIS_GROUP,
  readScene8SendCommand,
  readScene8SendCommandVanilla,
  SOME_DEVICE_OFFLINE,
} from './playScene';
import {saveScreensScenes, screenScenes2ParData} from './screenFiles';
import {
  genNewSubScene,
  genNewSubSceneId,
  genUniqueSubSceneName,
  isNeedBurnFile,
  particular2Wh,
  subScene2ImageSource,
} from './subScenes';
import {getNodeByBulbsNumber, isNextNodeWithHigherFwVersion, preferredInfo} from './targets';
import {changeSceneDataLoop, changeSceneDatasCancellable, changeSceneDatasLoop, pace, saveFile2Node} from './transfer';

/**
 * Gathers the functions of the topic files under one name. The object holds no progress of its
 * own: rounds of help, receivers and the times at which files were kept live in the modules, so
 * whoever uses it shares them. The modules call each other directly, so replacing a member here
 * does not change what they do among themselves. `maxDataDuration` is copied once when this module
 * loads, and a later change in `pace` would not show here.
 */
export const OrvikController = {
  NO_DEVICE_IN_THIS_GROUP,
  SOME_DEVICE_OFFLINE,
  STOP_CALLER,
  maxData: MAX_DATA,
  maxDataDuration: pace.maxDataDuration,
  /** of files that only serve a test */
  debugFileVersion: 255,
  /** Its `cancel` ends the transfer that `changeSceneDatasLoop` is at. */
  get chunksTimer() {
    // Read anew at each access, because the timer belongs to the transfer that is running. A
    // caller that keeps the value may cancel an old one, and without a transfer there may be none,
    // so call it with `?.`.
    return pace.chunksTimer;
  },
  addNodes2MeshModuleDevices,
  alertForceSwitchOffCascade,
  cascadeSwitch,
  changeSceneDataLoop,
  changeSceneDatasCancellable,
  changeSceneDatasLoop,
  changeSceneDatasLostChunks,
  deGenBulbsShapeV2,
  editScene8SendCommand,
  editScene8SendCommandVanilla,
  genBulbsShapeV1,
  genBulbsShapeV2,
  genDebugFileData,
  genNewSubScene,
  genNewSubSceneId,
  genNextFileVersion,
  genUniqueSubSceneName,
  getDirectoryPath,
  getFileNameOnPhone,
  getNodeByBulbsNumber,
  getSceneIdByFileType,
  getSubSceneByFwFileName,
  isNeedBurnFile,
  isNextNodeWithHigherFwVersion,
  particular2Wh,
  preferredInfo,
  readScene8SendCommand,
  readScene8SendCommandVanilla,
  regenerateData,
  saveFile2Node,
  saveScreensScenes,
  screenScenes2ParData,
  sendCommand,
  subScene2ImageSource,
};
