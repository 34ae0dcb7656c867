// Gives the driver of a mesh's product everything that it needs to work in that mesh.

import {parseVendorResponse} from '../cloud/vorenta/replies';
import {toMeshModuleDevice} from '../common/driverDevices';
import {fillDriver, membersOf} from '../common/meshHandOver';
import type {MeshModule, MeshModuleDevice} from '../common/meshModule';
import {fwVersionPreferred} from '../common/models';
import {devAttrParams} from '../common/products';
import type {MeshConfig, MeshNode} from '../common/records';
import {config} from '../configs/config';
import {isVorenta} from '../configs/project';
import {externalTcpDali} from '../mesh/externalTcpDali';
import {meshModuleTable} from '../mesh/meshModuleTable';
import {type Context, log} from './context';

/** Such a device key belongs to early firmware, which tells no version. */
const EARLY_KEY = /0{20}$/;

/** Sleeping lamps tell nothing by themselves, and speak messages of their own. */
const forSleepers: Partial<MeshModule> = {
  hasOnlineStatusNotify: false,
  useAddressesInsteadOfGroup: false,
  parseVendorResponse,
};

export function createDriverChoice({view, actions}: Pick<Context, 'view' | 'actions'>) {
  function toDevice(driver: MeshModule, node: MeshNode) {
    const device = toMeshModuleDevice(node);
    if (EARLY_KEY.test(node.k ?? '')) {
      device.nodeInfo = driver.getNodeInfoWithNewFwVer({nodeInfo: node.i ?? '', newFwVer: fwVersionPreferred});
      if (device.nodeInfo !== node.i) {
        actions.updateMeshNodeInfo({macAddress: node.m, nodeInfo: device.nodeInfo});
      }
    }
    return device;
  }

  function noteVersions(driver: MeshModule, devices: readonly MeshModuleDevice[]): void {
    const versions = devices.map(({meshAddress, nodeInfo = ''}) => ({
      meshAddress,
      version: driver.getFwVerInNodeInfo({nodeInfo}),
    }));
    // Node info that ends before the version gives zeros.
    actions.addMeshNodesOta(versions.filter(({version}) => /[^\0]/.test(version)));
  }

  function configure(driver: MeshModule, mesh: MeshConfig): void {
    const {strings} = config;
    const {passthroughMode, color, colorTemp, scene, remote, opcode, opdata} =
      devAttrParams.qrCodes[mesh.c_client_attribute.fpga_id] ?? {};
    // What the product lacks, the driver must not keep of another.
    Object.assign(driver, {passthroughMode, color, colorTemp, scene, remote, opcode, opdata});
    const devices = driver.devices && membersOf(mesh).map((node) => toDevice(driver, node));
    if (devices) noteVersions(driver, devices);
    fillDriver(driver, {
      netKey: mesh.c_client_config.user_mesh_pwd,
      appKey: mesh.c_client_config.user_mesh_name,
      meshAddressOfApp: mesh.meshAddressOfApp,
      provisionerSno: mesh.meshSnoOfApp,
      provisionerIvIndex: mesh.ivIndex,
      devices,
      extendBearerMode: strings.takesAdvertisements ? driver.EXTEND_BEARER_MODE?.GATT_ADV : undefined,
      ...externalTcpDali,
    });
    Object.assign(
      driver,
      isVorenta() && forSleepers,
      !strings.syncsEffects && {needSceneSync: false},
      strings.lowestLevel && {BRIGHTNESS_MIN: strings.lowestLevel},
    );
  }

  /** Publishes the driver of the current mesh. */
  return function chooseDriver(): void {
    const {mesh} = view();
    if (!mesh) return;
    const productId = mesh.c_client_attribute?.fpga_id;
    const driver = meshModuleTable[devAttrParams.qrCodes[productId]?.meshModule ?? ''];
    if (!driver) {
      log.error(`There is no driver for the product ${productId}.`);
      return;
    }
    configure(driver, mesh);
    actions.setMeshModule(driver);
  };
}
