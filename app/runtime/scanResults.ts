// Devices that a scan hears: which are of this edition, and what kind each is.

import type {DriverDevice} from '../cloud/actions';
import {particularAppNameLightString} from '../common/lightStringAttributes';
import {typeIndicateOldGateway, typeIndicateOldLight} from '../common/models';
import {gatewaysOf, isValid, nodesOf} from '../common/nodeStatus';
import {devAttrParams} from '../common/products';
import type {MeshConfig, NodeParticular} from '../common/records';
import {appIdentity, config} from '../configs/config';
import {isVorenta} from '../configs/project';
import {t} from '../configs/t';
import type {StackScan} from '../platform/meshStack/types';
import {BatchProcessor} from '../utils/batchProcessor';
import {byteArray2HexString} from '../utils/hex';
import type {Context} from './context';

const BATCH_SIZE = 300;
const BATCH_MS = 500;

/** Firmware that names no model in the advertised name. */
const oldGateways = /^BLE-(GATEWAY|BRIDGE)|^ESP-BLE-MESH$/;

/** A name ends with two hex digits of the model and six of the MAC. Gives nothing for a foreign device. */
function typeInName(deviceName: string): number | undefined {
  const name = deviceName.toUpperCase();
  const model = Array.from({length: 2}, (_, i) => name.charAt(name.length - 8 + i)).join('');
  const last = name.charAt(name.length - 7);
  if (last === '-' || last === 'L') return oldGateways.test(name) ? typeIndicateOldGateway : typeIndicateOldLight;
  if (!name.startsWith('BLE-')) return undefined;
  return /^[\dA-F]{2}$/.test(model) ? Number.parseInt(model, 16) : 0;
}

/** Light strings say whose app they are for. */
function isOfThisApp(app: number): boolean {
  const name = particularAppNameLightString[app];
  return !!name && [appIdentity.name, config.strings.alsoLists].includes(name);
}

interface Heard {
  found: DriverDevice;
  /** the current mesh, as it was then */
  mesh: MeshConfig | undefined;
}

const isMember = (mesh: MeshConfig | undefined, {macAddress}: DriverDevice) =>
  [...nodesOf(mesh), ...gatewaysOf(mesh)].some((node) => node.m === macAddress && isValid(node));

export function createScanResults({view, actions}: Context) {
  /**
   * A member that is heard outside has left the mesh, and its record goes. One that has joined since it was heard has not
   * left: its key is in that record alone.
   */
  function tell(heard: readonly Heard[]): void {
    const {mesh: now} = view();
    const hasJoined = ({found, mesh}: Heard) => mesh !== now && isMember(now, found) && !isMember(mesh, found);
    actions.addMeshNodesUnclaimedBatch(heard.filter((each) => !hasJoined(each)).map(({found}) => found));
  }
  const unclaimed = new BatchProcessor(tell, BATCH_SIZE, BATCH_MS);

  function identify(scan: StackScan): DriverDevice | undefined {
    const {deviceName, version, productUUID, meshUUID, dhmKey} = scan;
    const {mesh, device} = view();
    const product = devAttrParams.qrCodes[mesh?.c_client_attribute.fpga_id ?? ''];
    const typeId = productUUID ?? scan.macAddress;
    let type = (device.meshModule?.getTypeFromUuid?.(typeId) ?? 0) as number;
    const particular: NodeParticular = {
      ...('meshUUID' in scan && {d: meshUUID as string}),
      ...product?.parseParticular?.(scan as {rsvUser?: number[]}),
    };
    const typeName = product?.type(type, product.type2NameByParam);
    // Where the phone tells no product, the name alone says what a device is.
    const isNamed = isVorenta() && productUUID === undefined;
    const isAdmitted = particular.n ? isOfThisApp(particular.n) : !!typeName || isNamed;
    if (!isAdmitted && !config.alwaysAllowScan4Marketing) return undefined;

    if (isVorenta()) {
      const found = typeInName(deviceName);
      if (found === undefined) return undefined;
      type = found;
    }
    const macAddress = scan.macAddress.toUpperCase();
    return {
      ...(scan as object),
      macAddress,
      name: config.macAddressAsName ? macAddress : t((typeName ?? '') as string),
      type,
      ...(dhmKey && {dhmKey: byteArray2HexString(dhmKey)}),
      ...(version && {versionString: String.fromCharCode(version[0], version[1])}),
      // Light strings tell a category there.
      particular: {t: type, ...particular},
    };
  }

  return {
    onLeScan(scan: StackScan): void {
      if (!scan?.macAddress || (isVorenta() && !scan.deviceName)) return;
      const found = identify(scan);
      if (!found) return;
      const {mesh} = view();
      const ownName = mesh?.c_client_config.user_mesh_name;
      if (found.meshName && found.meshName === ownName) actions.addMeshNodesClaimed(found);
      else void unclaimed.add({found, mesh});
    },
  };
}
