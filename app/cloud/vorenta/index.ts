// Everything that the screens ask of lamps, sensors and gateways, over the server or over the mesh. Each topic has a file
// of its own.

import {profileCfg2Ascii} from '../../common/driverProfile';
import {failureModeTxt} from '../../common/readings';
import {currentTxt, dynamicInfo2ReduxParam, voltageTxt} from '../telemetry';
import {getNewMeshAddress} from './addresses';
import {changeAreaBrightness, changeAreaPower} from './areas';
import {blink, getCommandMaxRetry, reboot, sendCommand} from './blinkAndReboot';
import {getDriveModel, getOssStuffToMatchServerAddress} from './converters';
import {getNodeDynamicInfo, getNodeGenCfg, getNodeStaticInfo} from './deviceInfo';
import {changeGroupBrightness, changeGroupPower} from './groups';
import {laserEnsureStart, laserRawDataTransArray, laserTwo} from './laser';
import {getAreaList, getAreaMapList, getLightList, getLightListInGroup, light2Node} from './lightLists';
import {asyncCtrlLight, changeNodeBrightness, changeNodePower} from './lights';
import {
  asyncGetFlexModuleChannel,
  getNodeProfileCfg,
  saveProfile2NodeAndGroup,
  setNodeProfileCfg,
  tryChangeNodeCIfNeeded,
} from './profiles';
import {delMeshNodes, unclaimMeshNode} from './removal';
import {getRplInfo, setRplInfo} from './replayProtection';
import {parseVendorResponse} from './replies';
import {requests} from './requests';
import {changeBrightness, changePower, NO_DEVICE_IN_THIS_GROUP} from './selection';
import {fetchSno, fetchSnos} from './sequenceNumbers';
import {staticInfo2ReduxParam} from './staticInfo';
import {createOrUpdateOneGroup} from './uploadGroup';

export const VorentaController = {
  ...requests,
  NO_DEVICE_IN_THIS_GROUP,
  asyncCtrlLight,
  asyncGetFlexModuleChannel,
  blink,
  changeAreaBrightness,
  changeAreaPower,
  changeBrightness,
  changeGroupBrightness,
  changeGroupPower,
  changeNodeBrightness,
  changeNodePower,
  changePower,
  createOrUpdateOneGroup,
  currentTxt,
  delMeshNodes,
  dynamicInfo2ReduxParam,
  failureModeTxt,
  fetchSno,
  fetchSnos,
  getAreaList,
  getAreaMapList,
  getCommandMaxRetry,
  getDriveModel,
  getLightList,
  getLightListInGroup,
  getNewMeshAddress,
  getNodeDynamicInfo,
  getNodeGenCfg,
  getNodeProfileCfg,
  getNodeStaticInfo,
  getOssStuffToMatchServerAddress,
  getRplInfo,
  laserEnsureStart,
  laserRawDataTransArray,
  laserTwo,
  light2Node,
  parseVendorResponse,
  profileCfg2Ascii,
  reboot,
  saveProfile2NodeAndGroup,
  sendCommand,
  setNodeProfileCfg,
  setRplInfo,
  staticInfo2ReduxParam,
  tryChangeNodeCIfNeeded,
  unclaimMeshNode,
  voltageTxt,
};
