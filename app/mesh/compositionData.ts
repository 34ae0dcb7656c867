import {MeshSigModel} from './models';
import {type Layout, list, readFields, record, u8, u16, u32, writeFields} from './packets/fields';

const elementLayout = {
  location: u16,
  sigNum: u8,
  vendorNum: u8,
  sigModels: list(u16, {count: 'sigNum', padded: true}),
  /** company id in the low half, model id in the high one */
  vendorModels: list(u32, {count: 'vendorNum', padded: true}),
} satisfies Layout;

const layout = {
  cid: u16,
  pid: u16,
  vid: u16,
  crpl: u16,
  features: u16,
  elements: list(record(elementLayout)),
} satisfies Layout;

const needsDeviceKey = MeshSigModel.useDeviceKeyForEnc;
const hex = (value: number) => `0x${value.toString(16)}`;

export class Element {
  location = 0;
  sigNum = 0;
  vendorNum = 0;
  sigModels: number[] = [];
  vendorModels: number[] = [];

  containModel(modelId: number): boolean {
    return this.sigModels.includes(modelId);
  }
}

/** What a node is and can: page 0 of its composition data. */
export class CompositionData {
  static readonly FEATURE_RELAY = 1;
  static readonly FEATURE_PROXY = 2;
  static readonly FEATURE_FRIEND = 4;
  static readonly FEATURE_LOW_POWER = 8;

  /** company, product and version id; the version holds two characters */
  cid = 0;
  pid = 0;
  vid = 0;
  /** least number of replay protection entries */
  crpl = 0;
  features = 0;
  elements?: Element[];

  static from(bytes: ArrayLike<number>): CompositionData {
    const {elements, ...header} = readFields(layout, bytes);
    return Object.assign(new CompositionData(), header, {
      elements: elements.map((element) => Object.assign(new Element(), element)),
    });
  }

  static toBytes(cps: CompositionData): number[] {
    return writeFields(layout, {...cps, elements: cps.elements ?? []});
  }

  private has(feature: number): boolean {
    return (this.features & feature) !== 0;
  }

  relaySupport(): boolean {
    return this.has(CompositionData.FEATURE_RELAY);
  }

  proxySupport(): boolean {
    return this.has(CompositionData.FEATURE_PROXY);
  }

  friendSupport(): boolean {
    return this.has(CompositionData.FEATURE_FRIEND);
  }

  lowPowerSupport(): boolean {
    return this.has(CompositionData.FEATURE_LOW_POWER);
  }

  getAllModels(excludeDeviceKeyModels: boolean): number[] | null {
    if (!this.elements) return null;
    return this.elements.flatMap(({sigModels, vendorModels}) => [
      ...sigModels.filter((id) => !(excludeDeviceKeyModels && needsDeviceKey(id))),
      ...vendorModels,
    ]);
  }

  /** −1 when no element holds the model */
  getElementOffset(modelId: number): number {
    return (this.elements ?? []).findIndex(
      ({sigModels, vendorModels}) => sigModels.includes(modelId) || vendorModels.includes(modelId),
    );
  }

  toString(): string {
    const header = (['cid', 'pid', 'vid', 'crpl', 'features'] as const).map((key) => `${key}=${hex(this[key])}`);
    const elements = (this.elements ?? []).map(
      ({location, sigModels, vendorModels}, index) =>
        `element ${index} : \nlocation: ${location}\n` +
        `SIG models-${sigModels.length}:${sigModels.map((id) => `${hex(id)} `).join('')}\n` +
        `Vendor models-${vendorModels.length}:${vendorModels.map((id) => `${hex(id)}\t`).join('')}\n`,
    );
    return `CompositionData{${header.join(', ')}, elements=\n${elements.join('')}}`;
  }
}
