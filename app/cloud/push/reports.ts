// What the server reports without being asked.

import {soundAnswer} from '../../common/serverFields';
import {healthOf, isOnlineStatus} from '../../common/serverHealth';
import {asInteger, asRecord, asRecords, asText} from '../../store/device/input';
import {BatchProcessor} from '../../utils/batchProcessor';
import {eventEmitter} from '../../utils/eventEmitter';
import {macOfSerial} from '../../utils/hex';
import {isNum} from '../../utils/validators';
import type {Actions, GroupControlChange, NodeReport} from '../actions';
import {dynamicInfo2ReduxParam, readingsOf} from '../telemetry';

/** A device or light in a report. */
interface StatusItem {
  macAddress: string;
  sn: string;
  status: string;
  onOff: boolean;
  level: number | string;
  levels: (number | undefined)[];
  failureMode: unknown[];
  dynamicInfo: unknown;
}

/** The fields of all kinds of reports. */
interface Report extends Pick<GroupControlChange, 'groupId' | 'onOff' | 'level' | 'levels' | 'transitionTime'> {
  type: string;
  macAddress: string;
  status: string;
  deviceList: unknown;
  lightList: unknown;
  activeLink: unknown;
  onlineCnt: number;
  offlineCnt: number;
  faultyCnt: number;
}

type ReportActions = Pick<Actions, 'addMeshNodesOnline' | 'clearMeshNodesOnline' | 'fakeCtrlGroupScreen'>;

/**
 * A large site reports hundreds of lights at once; the store gets them by the hundred. Whoever presses means what he sees,
 * so nothing waits for long.
 */
const BATCH = 100;
const BATCH_MS = 200;

function nodeReport(item: Partial<StatusItem>): NodeReport | undefined {
  const macAddress = item.macAddress || macOfSerial(asText(item.sn));
  if (!macAddress) return undefined;
  const {voltage} = readingsOf(item.dynamicInfo);
  const {levels} = item;
  return {
    ...dynamicInfo2ReduxParam({dynamicInfo: item.dynamicInfo}),
    macAddress,
    ...healthOf(item),
    isOn: item.onOff,
    // A report without a level says nothing of it.
    ...(isNum(item.level) && {level: asInteger(item.level)}),
    // The voltages tell how many channels there are.
    ...(Array.isArray(levels) && Array.isArray(voltage) && {levels: voltage.map((_, channel) => levels[channel])}),
  };
}

/** Takes the messages of the channel, for as long as `isWanted` says so. */
export function reportReader(actions: ReportActions, isWanted: () => boolean): (message: unknown) => void {
  const batch = new BatchProcessor<NodeReport>(
    (reports) => void (isWanted() && actions.addMeshNodesOnline(reports)),
    BATCH,
    BATCH_MS,
  );
  const takeItems = (items: unknown) => {
    for (const item of asRecords<StatusItem>(items)) {
      const report = nodeReport(item);
      if (report) void batch.add(report);
    }
  };

  const readers: Record<string, (report: Partial<Report>) => void> = {
    gatewayStatus({macAddress, status}) {
      if (!macAddress) return;
      if (isOnlineStatus(status)) actions.addMeshNodesOnline([{macAddress, isOnline: true, isConfiged: true}]);
      else {
        // What waits is older than this, and would bring back lights that are out of reach now.
        void batch.flush();
        actions.clearMeshNodesOnline({gatewayMac: macAddress});
      }
      // Which lights can be reached now, and how many there are in all, only the lists of the server tell.
      eventEmitter.emit('ReportsMissed', {toleratedMs: 0});
    },
    deviceStatus: ({deviceList}) => takeItems(deviceList),
    lightStatus: ({lightList}) => takeItems(lightList),
    groupStatus: ({groupId, onOff, level, levels, transitionTime, activeLink}) =>
      actions.fakeCtrlGroupScreen({groupId, onOff, level, levels, hasActiveLink: !!activeLink, transitionTime}),
    groupDeviceCount: ({groupId, onlineCnt = 0, offlineCnt = 0, faultyCnt}) =>
      actions.fakeCtrlGroupScreen({groupId, totalCnt: onlineCnt + offlineCnt, onlineCnt, faultyCnt}),
    groupGatewayCount: ({groupId, onlineCnt, offlineCnt}) =>
      actions.fakeCtrlGroupScreen({groupId, gatewayOnlineCnt: onlineCnt, gatewayOfflineCnt: offlineCnt}),
    areaGatewayCount: (report) => eventEmitter.emit('WebSocketAreaGatewayCount', report as never),
    areaStatus: (report) => eventEmitter.emit('WebSocketAreaStatus', report as never),
  };

  return (message) => {
    const {cmd, payload} = asRecord<{cmd: string; payload: unknown}>(soundAnswer(message));
    const report = asRecord<Report>(payload);
    const type = asText(report.type);
    if (cmd === 'REPORT' && Object.hasOwn(readers, type) && isWanted()) readers[type](report);
  };
}
