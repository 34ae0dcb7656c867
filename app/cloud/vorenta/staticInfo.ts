/*
 * Flattens the nested description of a device into one record, splitting its list of versions into
 * a base part and a proxy part.
 */
import type {StaticInfo, VersionInfo} from '../../mesh/packets/staticInfo';
import {asRecord, asRecords} from '../../store/device/input';
import type {NodeReport} from '../actions/changes';

/** What a device is, as the entry of its node keeps it; a missing value is an empty text or 0. */
export function staticInfo2ReduxParam(staticInfo: unknown): NodeReport {
  const info = asRecord<StaticInfo>(staticInfo);
  const parts = asRecords<VersionInfo>(info.version);
  const base = parts.find(({type}) => type === 'BASE');
  // The order of these names decides, not that of the device's list: with PROFILE listed before
  // PROXY, PROXY is still taken. Without any of them the proxy fields stay empty.
  const proxy = ['PROXY', 'COMPONENT', 'PROFILE']
    .map((wanted) => parts.find(({type}) => type === wanted))
    .find(Boolean);
  return {
    sn: info.lightSn ?? '',
    baseModelName: base?.model ?? '',
    swvr: base?.swvr ?? '',
    hwvr: base?.hwvr ?? '',
    proxyModelName: proxy?.model ?? '',
    proxySwvr: proxy?.swvr ?? '',
    proxyHwvr: proxy?.hwvr ?? '',
    series: info.series ?? '',
    model: info.model ?? '',
    maxPower: info.maxPower ?? 0,
    maxVoltage: info.maxVoltage ?? 0,
    channel: info.channel ?? 0,
    commType: info.commType ?? '',
    manuDate: info.manuDate ?? 0,
  };
}
