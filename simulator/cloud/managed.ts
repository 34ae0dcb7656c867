// What apps without networks on the server ask for: devices that a user has registered one by one, to pass on or to share.

import {accountWith, mailCode, takeCode} from './accounts';
import {type Cloud, groupOf, lightsIn, nodesOf} from './cloud';
import {anyText, optional, serial, text} from './fields';
import {pageOf, pages} from './groups';
import {found, refuse, refuseWith} from './refusal';
import {type LoggedIn, type Routes, route, whole} from './route';
import {newId} from './state';

const ID2 = /^[\w-]{1,64}$/;

const devicesIn = ({state}: Cloud) => {
  state.devices ??= [];
  return state.devices;
};

const ownDevice = ({cloud, account, place}: LoggedIn) =>
  found(
    devicesIn(cloud).find(({id, accountId}) => String(id) === place && accountId === account.id),
    'device',
  );

export const managedRoutes: Routes = {
  registerDevPOST: route({id2: anyText, sign: anyText, key: anyText}, ({id2, key}, {cloud, account}) => {
    if (!key) refuseWith('registerDevPOST_1', 'key');
    if (!ID2.test(id2)) refuseWith('registerDevPOST_2', 'id2');
    const known = devicesIn(cloud).find((device) => device.id2 === id2);
    if (known) refuseWith(known.accountId === account.id ? 'registerDevPOST_4' : 'registerDevPOST_3', 'id2');
    const device = {id: newId(cloud.state), id2, accountId: account.id};
    devicesIn(cloud).push(device);
    cloud.changed();
    return {id: device.id};
  }),
  destroyDevDELETE: route({}, (_, call) => {
    const gone = ownDevice(call);
    call.cloud.state.devices = devicesIn(call.cloud).filter((device) => device !== gone);
    call.cloud.changed();
  }),

  userChangeDevOwnerVerificationPUT: route({}, (_, {cloud, place}) => {
    if (!accountWith(cloud.state, place)) refuse('There is no such user.');
    mailCode(cloud, 'owner', place.toLowerCase());
  }),
  /** The code was sent to the next owner, who has to agree. */
  changeDeviceOwnerPUT: route({phone: text, code: anyText}, ({phone, code}, call) => {
    const device = ownDevice(call);
    const next = accountWith(call.cloud.state, phone);
    if (!next || !takeCode(call.cloud, 'owner', phone.toLowerCase(), code)) return refuse('The code is wrong.');
    device.accountId = next.id;
    call.cloud.changed();
  }),
  devOwnerPunitPUT: route({}, (_, call) => void ownDevice(call)),

  dispGroupsScreensGET: whole(
    route({perpage: pages.pageSize, page: pages.page}, ({perpage, page}, {cloud, account, place}) => {
      const lights = lightsIn(cloud, groupOf(cloud, account, Number(place)));
      return {count: lights.length, screens: pageOf(lights, page, perpage).map(({id, name}) => ({id, name}))};
    }),
  ),
  /** Gateways enter with their network; one of another user does not. */
  gatewayCreateRequest: route({gatewaySN: serial, name: optional(text)}, ({gatewaySN}, {cloud, account}) => {
    const known = cloud.state.nodes.find(({type, sn}) => type === 'gateway' && sn === gatewaySN);
    if (known && !nodesOf(cloud, account).includes(known)) refuse('This device belongs to another user.');
  }),
};
