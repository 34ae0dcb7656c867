// What a node is told of keys, models and groups; only who holds its own key may do that.

import {CompositionData} from '../compositionData';
import {MeshSigModel} from '../models';
import {meshOpcodes} from '../opcodes';
import {bytes, type Layout, readFields, u16, u24be, u32, writeFields} from '../packets/fields';
import type {AccessKey} from './derive';
import type {Session} from './session';

/** A node may take its time, above all for what it has to write down. */
const TRY_MS = 4000;
const statusNames: Record<number, string | undefined> = {
  1: 'invalid address',
  2: 'invalid model',
  3: 'invalid application key',
  4: 'invalid network key',
  5: 'out of room',
  6: 'key is there already',
  7: 'invalid publication',
  8: 'not a subscription model',
  9: 'storage failure',
  13: 'cannot bind',
};

const NO_SUCH_KEY = 3;

/** It does not have the key of the application, or not any more. */
export class KeyForgotten extends Error {}

interface Model {
  element: number;
  modelId: number;
  isSig: boolean;
}

/** `status` is the first octet of every answer but a few. */
const modelLayout = (isSig: boolean) => ({element: u16, value: u16, model: isSig ? u16 : u32});

/** Every model that is for the application. */
function modelsOf(composition: number[], address: number): Model[] {
  const {elements = []} = CompositionData.from(composition);
  return elements.flatMap(({sigModels, vendorModels}, index) => [
    ...sigModels
      .filter((id) => !MeshSigModel.useDeviceKeyForEnc(id))
      .map((modelId) => ({element: address + index, modelId, isSig: true})),
    ...vendorModels.map((modelId) => ({element: address + index, modelId, isSig: false})),
  ]);
}

export function createConfiguration(session: Session, {address, key}: {address: number; key: AccessKey}) {
  const ask = async (
    opcode: number,
    params: number[],
    answerOpcode: number,
    isAnswer?: (told: number[]) => boolean,
    retries?: number,
  ) => {
    const answer = await session.ask({
      to: address,
      opcode,
      params,
      answerOpcode,
      key,
      isAnswer,
      retries,
      tryMs: TRY_MS,
    });
    return answer.params;
  };
  const check = ([status]: number[], refused?: (status: number) => boolean) => {
    if (!status || refused?.(status)) return;
    const text = `The node refuses: ${statusNames[status] ?? status}.`;
    throw status === NO_SUCH_KEY ? new KeyForgotten(text) : new Error(text);
  };

  async function tellModel(opcode: number, answerOpcode: number, {element, modelId, isSig}: Model, value: number) {
    const layout = modelLayout(isSig);
    const params = writeFields(layout, {element, value, model: modelId});
    // Status, then what was asked: an answer to an earlier question is none to this one.
    return ask(opcode, params, answerOpcode, (told) => {
      const {model, ...rest} = readFields(layout, told.slice(1));
      return model === modelId && rest.element === element;
    });
  }

  return {
    async composition(): Promise<number[]> {
      const isFirstPage = ([page]: number[]) => page === 0;
      const {COMPOSITION_DATA_GET, COMPOSITION_DATA_STATUS} = meshOpcodes;
      const [, ...data] = await ask(COMPOSITION_DATA_GET, [0], COMPOSITION_DATA_STATUS, isFirstPage);
      return data;
    },

    async addApplicationKey(appKey: Uint8Array): Promise<void> {
      const layout = {indexes: u24be, key: bytes(appKey.length)} satisfies Layout;
      const params = writeFields(layout, {indexes: 0, key: [...appKey]});
      check(await ask(meshOpcodes.APPKEY_ADD, params, meshOpcodes.APPKEY_STATUS));
    },

    /** Gives its models the key of the application: one question each. */
    bindings(composition: number[]): (() => Promise<void>)[] {
      return modelsOf(composition, address).map((model) => async () => {
        const answer = await tellModel(meshOpcodes.MODE_APP_BIND, meshOpcodes.MODE_APP_STATUS, model, 0);
        // Models that only ask, as a client does, may decline.
        check(answer, (status) => status === 13);
      });
    },

    /** Whether it still has the key of the application, and the model that was bound last knows it. Asked once. */
    async hasKeys(composition: number[]): Promise<boolean> {
      const [, , , ...keys] = await ask(meshOpcodes.APPKEY_GET, [0, 0], meshOpcodes.APPKEY_LIST, undefined, 0);
      if (!keys.length) return false;
      // Models that only ask may have declined it.
      const {modelId: onOff} = MeshSigModel.allList.SIG_MD_G_ONOFF_S;
      const last = modelsOf(composition, address)
        .filter(({modelId, isSig}) => !isSig || modelId === onOff)
        .at(-1);
      if (!last) return true;
      const {element, modelId: model, isSig} = last;
      const {SIG_MODEL_APP_GET, SIG_MODEL_APP_LIST, VENDOR_MODEL_APP_GET, VENDOR_MODEL_APP_LIST} = meshOpcodes;
      const [question, answer] = isSig
        ? [SIG_MODEL_APP_GET, SIG_MODEL_APP_LIST]
        : [VENDOR_MODEL_APP_GET, VENDOR_MODEL_APP_LIST];
      const asked = writeFields({element: u16, model: isSig ? u16 : u32}, {element, model});
      const [status, ...told] = await ask(question, asked, answer);
      return status !== 0 || told.length > asked.length;
    },

    async subscribe(model: Model, group: number, isRemoved: boolean): Promise<void> {
      const opcode = isRemoved ? meshOpcodes.CFG_MODEL_SUB_DEL : meshOpcodes.CFG_MODEL_SUB_ADD;
      check(await tellModel(opcode, meshOpcodes.CFG_MODEL_SUB_STATUS, model, group));
    },

    /** Asked once: a node that has left answers no more. */
    reset: () => ask(meshOpcodes.NODE_RESET, [], meshOpcodes.NODE_RESET_STATUS, undefined, 0),
  };
}
