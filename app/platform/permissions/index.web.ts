/*
 * Answers questions about permissions with what a browser knows. Those without an entry in `asked`
 * count as granted; camera and microphone are requested by opening a stream of that kind and
 * closing it again.
 */
import {door} from '../backing';
import type {Permission} from './types';

/** What browsers ask the user for; everything else does not exist here. */
const asked: Partial<Record<Permission, MediaStreamConstraints>> = {camera: {video: true}, microphone: {audio: true}};

async function request(permission: Permission): Promise<boolean> {
  const media = asked[permission];
  if (!media) return true;
  try {
    const stream = await navigator.mediaDevices.getUserMedia(media);
    // Only the answer was wanted; a running track would keep the device in use.
    for (const track of stream.getTracks()) track.stop();
    return true;
  } catch {
    return false;
  }
}

export const permissions = door('permissions', {
  async check(permission) {
    if (!asked[permission]) return true;
    // Some browsers do not tell; then the request does.
    const status = await navigator.permissions?.query({name: permission as PermissionName}).catch(() => undefined);
    // A state of 'prompt' gives false, and so does a browser that does not tell.
    return status?.state === 'granted';
  },
  request,
  async requestMultiple(permissions) {
    const answers: Partial<Record<Permission, boolean>> = {};
    for (const permission of permissions) answers[permission] = await request(permission);
    return answers;
  },
  openSettings: async () => undefined,
});
