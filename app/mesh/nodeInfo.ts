import {CompositionData} from './compositionData';
import {bytes, type Layout, readFields, u8, u16, writeFields} from './packets/fields';

const KEY_LENGTH = 16;
/** No message of a mesh holds more, whatever length a record tells. */
const LONGEST_COMPOSITION = 380;

const layout = {
  nodeAdr: u16,
  elementCnt: u8,
  rsv: u8,
  deviceKey: bytes(KEY_LENGTH),
  cpsDataLen: u16,
  composition: bytes(),
} satisfies Layout;

/** What a mesh knows of a member; node records keep its bytes as hex text. */
export class NodeInfo {
  /** unicast address of the first element */
  nodeAdr = 0;
  elementCnt = 0;
  rsv = 0;
  deviceKey: number[] = [];
  cpsDataLen = 0;
  cpsData = new CompositionData();

  /** Bytes behind the composition are ignored, those missing count as 0. */
  static from(data: ArrayLike<number>): NodeInfo {
    const {composition, ...head} = readFields(layout, data);
    const pad = (list: number[], length: number) => Array.from({length}, (_, index) => list[index] ?? 0);
    return Object.assign(new NodeInfo(), head, {
      deviceKey: pad(head.deviceKey, KEY_LENGTH),
      cpsData: CompositionData.from(pad(composition, Math.min(head.cpsDataLen, LONGEST_COMPOSITION))),
    });
  }

  /** What is noted down about a device that has just got its address and its key. */
  static of(composition: number[], nodeAdr: number, deviceKey: number[]): NodeInfo {
    const cpsData = CompositionData.from(composition);
    const elementCnt = cpsData.elements?.length ?? 0;
    return Object.assign(new NodeInfo(), {nodeAdr, elementCnt, deviceKey, cpsDataLen: composition.length, cpsData});
  }

  toVCNodeInfo(): number[] {
    const composition = CompositionData.toBytes(this.cpsData);
    const deviceKey = Array.from({length: KEY_LENGTH}, (_, index) => this.deviceKey[index] ?? 0xff);
    return writeFields(layout, {...this, deviceKey, cpsDataLen: composition.length, composition});
  }

  /** Address of the first element that holds the model, −1 when none does. */
  getTargetEleAdr(modelId: number): number {
    const offset = this.cpsData.getElementOffset(modelId);
    return offset < 0 ? -1 : this.nodeAdr + offset;
  }
}
