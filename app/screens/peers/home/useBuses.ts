/*
 * Joins the bus commands to the app: it gives them the store's driver and state, and turns what
 * they report into toasts. The function it returns goes through `withDriver`, then hands the
 * command on with a road that the senders read from. Nothing is returned from the sending itself;
 * failures arrive through `refuse` and `notReached`.
 */
import {useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import type {BusRoad} from '../../../cloud/peers/busSender';
import {topicOfHouse} from '../../../cloud/peers/messages';
import type {PeerGateway} from '../../../common/busNodes';
import {t} from '../../../configs/t';
import {withDriver} from '../../../runtime/untilDriver';
import type {RootState} from '../../../store/rootReducer';
import type {BusHomeProps} from './BusHome';
import type {SendCommand} from './busCommands';

interface Buses extends Pick<BusRoad, 'looksFirst'> {
  /** Commands for others are dropped. */
  gateways: readonly PeerGateway[];
  commands: SendCommand;
  setBusy?(isBusy: boolean): void;
  /** Called for each gateway that a press has not reached. */
  missed?(gateway: PeerGateway): void;
}

/** The way to send of a home whose lamps hang on buses. */
export function useBuses({gateways, commands, looksFirst, setBusy, missed}: Buses): BusHomeProps['send'] {
  const actions = useActions();
  // `useStore` does not subscribe, so changes in the store do not render the home again on this
  // account.
  const {getState} = useStore<RootState>();
  return (command, meant) =>
    withDriver(getState, () => {
      const {meshModule: driver, meshOnline: online} = getState().device;
      if (!driver) return actions.toast(t('NotConnect'));
      void commands(command, {
        meant: {...meant, online},
        road: {
          gateways,
          // The getters read the store at each use. A command may wait for a gateway, and the
          // peer, topic or connection can change meanwhile; the driver and `online` stay those of
          // the press.
          get ownPeer() {
            return getState().textile.ipfsPeer;
          },
          get topic() {
            return topicOfHouse(getState());
          },
          get isLinked() {
            return getState().device.connected;
          },
          driver,
          looksFirst,
          setBusy,
          notReached(text, gateway) {
            actions.toast(text);
            if (gateway) missed?.(gateway);
          },
        },
        refuse(reason) {
          actions.toast(t(reason));
          // Without a connection no single gateway is to blame, so each counts as missed. Other
          // reasons are only shown.
          if (missed && reason === 'NotConnect') gateways.forEach(missed);
        },
      });
    });
}
