import {type Device, isGone, kindOf} from '../device';
import type {Session} from './session';

const CONNECT_MS = 400;
/** A phone hears of the end of a link only when it has missed the node for so long. */
const SILENT_MS = 5000;

/** The connection to one node, through which the phone reaches all others. */
export function createLink(session: Session) {
  const {building, events} = session;
  let isWanted = false;
  let isConnecting = false;

  const isHeld = (device: Device) =>
    building.isReachable(device) && device.membership?.netKey === session.keys()?.netKey;
  /** Light strings always take a connection, the others only while awake. */
  const isReady = (device: Device) => isHeld(device) && (kindOf(device) === 'lightString' || building.isAwake(device));
  const nearest = () =>
    building.state.devices
      .filter(isReady)
      .reduce<Device | undefined>((best, device) => (best && best.rssi >= device.rssi ? best : device), undefined);

  /** Light strings tell their state by themselves. */
  function reportOnline(devices: Device[]) {
    const strings = devices.filter((device) => kindOf(device) === 'lightString' && device.membership);
    if (!strings.length) return;
    events.emit(
      'notificationOnlineStatus',
      strings.map(({isOn, membership, string}) => ({
        meshAddress: membership?.address ?? 0,
        status: Number(isOn),
        reserve: Number(isOn) | ((string?.scene ?? 0) << 2),
      })),
    );
  }

  function connect() {
    isConnecting = false;
    const device = isWanted && !session.link ? nearest() : undefined;
    if (!device) return;
    isWanted = false;
    if (building.strike('refused', device, 'connect')) {
      events.emit('deviceStatusErrorAndroidN');
      return;
    }
    session.link = device;
    events.emit('deviceStatusLogin', {connectMeshAddress: device.membership?.address ?? 0});
    session.after(CONNECT_MS, () => reportOnline(session.link ? building.state.devices.filter(isHeld) : []));
  }

  function drop() {
    if (!session.link) return;
    session.link = undefined;
    session.after(0, () => events.emit('deviceStatusLogout'));
  }

  /** After each change of the building: is the linked node still there, has the wanted one turned up? */
  function look() {
    const {link} = session;
    const {bluetooth, permission} = building.state.phone;
    if (link && !isHeld(link)) {
      const isSilent = bluetooth && permission && isGone(link);
      session.after(isSilent ? SILENT_MS : 0, () => {
        if (session.link !== link || isHeld(link)) return;
        events.emit('meshOffline');
        drop();
      });
    }
    if (!isWanted || isConnecting || session.link || !session.keys() || !nearest()) return;
    isConnecting = true;
    session.after(CONNECT_MS, connect);
  }

  building.listen(look);
  return {
    drop,
    connect: () => {
      isWanted = true;
      look();
    },
    giveUp: () => {
      isWanted = false;
    },
    reset: () => {
      isWanted = false;
      isConnecting = false;
    },
  };
}
