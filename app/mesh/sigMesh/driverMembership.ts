/*
 * Claims devices, releases them and changes their groups by asking the stack, with questions.ask
 * ending each wait in an answer, a failure or a timeout. Keys and node info are hex texts on the
 * app's side and bytes on the stack's, and are converted here. Claims share a counter and the
 * bearer mode put aside, so that one runs at a time and a late end cannot disturb the next. A
 * group change needs the device in driver.devices, which a claim does not fill.
 */
import type {ClaimPayload, MeshModule, MeshModuleDevice} from '../../common/meshModule';
import {byteArray2HexString, hexString2ByteArray} from '../../utils/hex';
import {claimTimes} from '../claimTimes';
import {CompositionData} from '../compositionData';
import {BasicPrivateDevice} from '../deviceCompositions';
import {MeshSigModel} from '../models';
import {NodeInfo} from '../nodeInfo';
import type {Core} from './core';
import {toStackDevice} from './lifecycle';

type ConfigRequest = Parameters<MeshModule['configNode']>[0];
type GroupRequest = Parameters<MeshModule['setNodeGroupAddr']>[0];
type ClaimAllRequest = Parameters<NonNullable<MeshModule['claimAllAtOnce']>>[0];

const GROUP_TIMEOUT_MS = 10_000;

const countElements = (composition: number[]) =>
  composition.length ? (CompositionData.from(composition).elements?.length ?? 0) : 0;

/** All devices in reach, where the stack can do that. */
export const batchClaim = ({stack, questions}: Pick<Core, 'stack' | 'questions'>): MeshModule['claimAllAtOnce'] =>
  stack.claimAllAtOnce &&
  (({meshAddress, privateDeviceList = Object.values(BasicPrivateDevice.allList)}: ClaimAllRequest) =>
    questions.ask({
      send: ({answer, fail}) => {
        const kinds = privateDeviceList.map(({pid, cpsData}) => ({pid, eleCnt: countElements(cpsData)}));
        stack.claimAllAtOnce?.(meshAddress, kinds).then(answer, fail);
      },
    }));

/** Takes devices in, lets them go, and puts them into groups. */
export function membership({driver, stack, questions}: Core) {
  let current = 0;
  /** mode to go back to after a claim */
  let bearerMode: number | undefined;

  /** Claims need the radio for themselves. */
  function beginClaim(): number {
    driver.isClaiming = true;
    // With NONE already set, the mode put aside stays as it is. Example: claim 1 puts GATT_ADV
    // aside, a scan cuts it short, and claim 2 finds NONE; had it stored that, GATT_ADV would be
    // lost.
    if (driver.extendBearerMode !== driver.EXTEND_BEARER_MODE.NONE) {
      bearerMode = driver.extendBearerMode;
      driver.resetExtendBearerMode(driver.EXTEND_BEARER_MODE.NONE);
    }
    return ++current;
  }

  /** A claim that a scan has cut short says nothing about the one after it. */
  function endClaim(claim: number) {
    if (claim !== current) return;
    driver.isClaiming = false;
    if (bearerMode !== undefined) driver.resetExtendBearerMode(bearerMode);
    // Forgotten once restored, or a later claim that starts from NONE would end in this old mode.
    bearerMode = undefined;
  }

  const configure = ({node, cpsData = [], isToClaim}: ConfigRequest) =>
    questions.ask<Awaited<ReturnType<typeof stack.configNode>>>({
      // A release waits for the end of the claim before it.
      timeoutMs: claimTimes.driver + (isToClaim ? 0 : claimTimes.release),
      timeoutText: `configNode time out ${claimTimes.driver}ms`,
      send: (asker) => {
        const {dhmKey} = node;
        // The stack gets a copy, so the caller's node keeps its key as text.
        const stackNode = typeof dhmKey === 'string' ? {...node, dhmKey: hexString2ByteArray(dhmKey)} : {...node};
        stack.configNode(stackNode, cpsData, countElements(cpsData), isToClaim).then(asker.answer, asker.fail);
      },
    });

  async function claim(request: ConfigRequest): Promise<ClaimPayload> {
    // No await lies between this check and beginClaim, so of two claims in the same turn the
    // second is refused.
    if (driver.isClaiming) throw new Error('Association already in progress. Parallel association disabled');
    const own = beginClaim();
    // A refusal or a timeout must free the radio too; without the finally, later claims would be
    // turned away as parallel.
    try {
      const answer = await configure(request);
      return {
        ...answer,
        dhmKey: byteArray2HexString(answer.dhmKey),
        nodeInfo: byteArray2HexString(answer.nodeInfo),
      };
    } finally {
      endClaim(own);
    }
  }

  async function release(request: ConfigRequest) {
    const answer = await configure(request);
    // Reached only after the stack has answered: a release that fails keeps the device in the
    // driver.
    driver.removeDeviceByMesh(Number(request.node.meshAddress));
    return answer as unknown as Partial<ClaimPayload>;
  }

  return {
    configNode: (request: ConfigRequest): Promise<Partial<ClaimPayload>> =>
      request.isToClaim ? claim(request) : release(request),

    stopClaim: () => stack.stopClaim?.(),
    // The device leaves the driver first, even where the stack has no keepKey or fails in it.
    async keepKey({node, isToLeave}: {node: MeshModuleDevice; isToLeave: boolean}): Promise<void> {
      driver.removeDeviceByMesh(node.meshAddress);
      await stack.keepKey?.(toStackDevice(node), isToLeave);
    },

    async setNodeGroupAddr({
      toDel,
      meshAddress,
      groupAddress,
      modelSubList = MeshSigModel.getDefaultSubList(),
    }: GroupRequest): Promise<void> {
      const device = driver.devices.find((each) => each.meshAddress === meshAddress);
      if (!device) throw new Error('setNodeGroupAddr device null');
      const nodeInfo = NodeInfo.from(hexString2ByteArray(device.nodeInfo));
      // Models with a negative element address are dropped, while address 0 is kept. What is left
      // may be empty and is still sent.
      const models = modelSubList
        .map(({modelId, isSig}) => ({elementAddr: nodeInfo.getTargetEleAdr(modelId), modelId, isSig: isSig === true}))
        .filter(({elementAddr}) => elementAddr >= 0);
      await questions.ask({
        timeoutMs: GROUP_TIMEOUT_MS,
        timeoutText: 'setNodeGroupAddr time out',
        send: ({answer, fail}) =>
          void stack.setNodeGroupAddr(toDel, meshAddress, groupAddress, models).then(answer, fail),
      });
    },

    getTotalOfGroupIndex: () => undefined,
  };
}
