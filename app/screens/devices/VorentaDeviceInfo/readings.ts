// What the device is asked when its page opens, and what came of it. The answers reach the store by themselves, the
// profile alone belongs to the page.

import {VorentaController} from '../../../cloud/vorenta';
import {knowsChannels} from '../../../cloud/vorenta/channels';
import {type ProfileOwner, requestOf} from '../../../cloud/vorenta/editProfile';
import {goesByCloud} from '../../../cloud/vorenta/roadChoice';
import type {DriverProfile} from '../../../common/driverProfile';
import {headFileOf} from '../../../common/headFile';
import {checkNodeIsFlexModule, getModelIdStringType} from '../../../common/nodeKinds';
import {reasonText} from '../../../mesh/driverFailure';
import {outcome} from '../../../store/outcome';
import {viewOf} from '../../../store/view';
import {deviceOf} from './deviceOf';

/** `identity`: models and versions. */
export type Block = 'identity' | 'telemetry' | 'profile';

/** What is shown without `isNew` was read earlier. */
export interface Reading {
  isRunning?: boolean;
  isNew?: boolean;
  /** why it could not be had */
  failure?: string;
}

interface ReaderContext extends Omit<ProfileOwner, 'node'> {
  mac: string;
  told(block: Block, reading: Reading): void;
  gotProfile(profile: DriverProfile): void;
}

const whyUnread = (failure: unknown) =>
  reasonText(failure, {timeout: 'InquireDeviceOnServerTimeout', other: 'NetworkLinkError'}, 'RefressFail');

export function createReader({mac, told, gotProfile, ...owner}: ReaderContext) {
  let profile: DriverProfile = {};
  const failed = new Set<Block>();

  /** As it stands when the question goes out. */
  function request() {
    const node = deviceOf(viewOf(owner.getState()), mac);
    return {...requestOf({...owner, node}), fwHeadFile: headFileOf(node, profile.driverType)};
  }

  const tell = (blocks: readonly Block[], reading: Reading) => {
    for (const block of blocks) {
      if (reading.failure) failed.add(block);
      else failed.delete(block);
      told(block, reading);
    }
  };

  async function read(blocks: readonly Block[], work: () => Promise<unknown>): Promise<void> {
    tell(blocks, {isRunning: true});
    await work().then(
      () => tell(blocks, {isNew: true}),
      (failure) => tell(blocks, {failure: whyUnread(failure)}),
    );
  }

  const readProfile = () =>
    read(['profile'], async () => {
      const asked = request();
      const {profileCfg} = await VorentaController.getNodeProfileCfg(asked);
      profile = profileCfg;
      gotProfile(profile);
      const now = request();
      if (!knowsChannels(now.node) && profile.channel) {
        await VorentaController.saveProfile2NodeAndGroup({...now, profileCfg});
      }
    });

  const readTelemetry = () => read(['telemetry'], () => outcome(VorentaController.getNodeDynamicInfo, request()));
  const readIdentity = () => read(['identity'], () => outcome(VorentaController.getNodeStaticInfo, request()));

  const hasProfile = () => ['light', 'flexModule'].includes(getModelIdStringType(request()));

  return {
    readIdentity,

    /** There is no link yet; all is read as soon as there is. */
    wait: () => tell(['identity', 'telemetry', ...(hasProfile() ? ['profile' as const] : [])], {isRunning: true}),

    async getAllDeviceInfo(): Promise<void> {
      const asked = request();
      const isByCloud = goesByCloud(asked, asked.node);
      // Over the mesh a flexible module tells its profile alone.
      const others: Block[] = isByCloud || !checkNodeIsFlexModule(asked) ? ['telemetry', 'identity'] : [];
      tell(others, {isRunning: true});
      if (hasProfile()) await readProfile();
      if (isByCloud) {
        await read(others, () => outcome(VorentaController.getNodeDynamicInfo, {...request(), isOneApiCall: true}));
      } else if (others.length) await Promise.all([readTelemetry(), readIdentity()]);
    },

    /** And whatever else has failed: the cause is often the same, and readings may be unreadable without the profile. */
    async readAgain(block: Block): Promise<void> {
      const blocks = new Set([block, ...failed]);
      tell([...blocks], {isRunning: true});
      if (blocks.has('profile')) await readProfile();
      await Promise.all([blocks.has('telemetry') && readTelemetry(), blocks.has('identity') && readIdentity()]);
    },
  };
}
