import type {EffectScene} from '../../common/effectRecords';
import {genDefaultMeshSetting, genDefaultRegisterBody} from '../../common/newMesh';
import {migrateNode} from '../../common/newNode';
import {devAttrParams} from '../../common/products';
import type {MeshConfig} from '../../common/records';
import {lightStringMscenes, msceneIdSelected, msceneIdsFavorite} from '../../common/scenes/defaults';
import {resetScenesIfNeeded} from '../../common/scenes/reset';
import {config} from '../../configs/config';
import {LOG} from '../../utils/log';
import {asRecord, asRecords} from '../device/input';
import type {DeviceState, MeshAlarm} from '../device/state';
import type {Storage} from '../storage/createStorage';
import type {UserState} from '../user';

const log = LOG.extend('STORAGE');

/** The steps change the record in place and tell whether what they changed has to be stored. */
type Step = (device: Partial<DeviceState>) => boolean;

const upgradeNodes: Step = ({ndata}) =>
  // Every node must be seen, whatever the ones before it needed.
  asRecords<MeshConfig>(ndata)
    .flatMap((mesh) => asRecords(mesh.b_virtual_screens) as MeshConfig['b_virtual_screens'])
    .filter(migrateNode).length > 0;

const provideLocalMesh: Step = (device) => {
  const ndata = asRecords<MeshConfig>(device.ndata) as MeshConfig[];
  const local = ndata.find(({id}) => id === 0);
  if (!local) {
    const mesh = genDefaultMeshSetting({config, body: genDefaultRegisterBody({config, devAttrParams})});
    device.current = ndata.length ? (device.current ?? 0) + 1 : 0;
    device.ndata = [mesh, ...ndata];
    return true;
  }
  if (!local.meshAddressOfApp) {
    const src = config.meshAddressMinApp;
    Object.assign(local, {meshAddressOfApp: src, meshSnoOfApp: 0, snos: [{sno: 0, src}], ivIndex: 0});
  }
  return false;
};

const OLDER_THAN_STANDARD = 'kq4m0001';

/** The first networks for light strings were of a product that has no driver, so that nothing could join them. */
const replaceProduct: Step = ({ndata}) => {
  const old = (asRecords<MeshConfig>(ndata) as MeshConfig[]).filter(
    ({c_client_attribute: attribute}) => attribute?.fpga_id === OLDER_THAN_STANDARD,
  );
  for (const {c_client_attribute: attribute} of old) attribute.fpga_id = config.productId;
  return old.length > 0;
};

/** Alarms without a day were never set on a device. */
const dropEmptyAlarms: Step = (device) => {
  const alarms = asRecords<MeshAlarm>(device.meshAlarm) as MeshAlarm[];
  const kept = alarms.filter(({week, month, year}) => week !== 0 || month !== 0 || year !== 0);
  if (kept.length === alarms.length) return false;
  device.meshAlarm = kept;
  return true;
};

/** A category whose effects this version knows otherwise goes back to its defaults, except for the user's pictures. */
const resetOldEffects: Step = (device) => {
  const mscenes = asRecord<DeviceState['mscenes']>(device.mscenes);
  const categories = (Object.keys(lightStringMscenes) as (keyof typeof lightStringMscenes)[]).filter((category) => {
    if (!Object.hasOwn(mscenes, category)) return false;
    const stored = asRecords<EffectScene>(mscenes[category]) as EffectScene[];
    const reset = resetScenesIfNeeded(stored, lightStringMscenes[category]);
    if (reset) mscenes[category] = reset.resetedScenes;
    return !!reset;
  });
  for (const category of categories) {
    device.msceneIdsFavorite = {...device.msceneIdsFavorite, [category]: msceneIdsFavorite[category]};
    device.msceneIdSelected = {...device.msceneIdSelected, [category]: msceneIdSelected[category]};
  }
  return categories.length > 0;
};

/** One that fails must not keep the others from their work. */
const changes = (device: Partial<DeviceState>) => (step: Step) => {
  try {
    return step(device);
  } catch (error) {
    log.warn('A step of the migration failed:', error);
    return false;
  }
};

const steps = [upgradeNodes, provideLocalMesh, replaceProduct, dropEmptyAlarms, resetOldEffects];

/** A login without any mesh cannot go on where it was: it starts anew. */
async function endLoginWithoutMeshes(storage: Storage): Promise<boolean> {
  const user = asRecord<UserState>(await storage.getItem('user'));
  if (!user.secret) return false;
  await storage.setItem('user', {...user, secret: null});
  await storage.removeItem('device');
  return true;
}

/** Brings stored meshes to the present form. Whatever goes wrong, the app starts, and what is stored stays. */
export async function upgradeDataFromPreVersion(storage: Storage): Promise<void> {
  await storage.takeBackLogin().catch((error) => log.warn('The former login was not taken back:', error));
  try {
    const stored = await storage.readDevice();
    if (!stored) return;
    const device = stored.record as Partial<DeviceState>;
    const isEmpty = !stored.isIncomplete && !asRecords(device.ndata).length;
    if (isEmpty && config.project === 'TemberVorenta' && (await endLoginWithoutMeshes(storage))) return;
    const changed = steps.map(changes(device)).includes(true);
    if (changed || stored.isOneEntry) await storage.setItem('device', device);
  } catch (error) {
    log.warn('Stored data was not brought to the present form:', error);
  }
}
