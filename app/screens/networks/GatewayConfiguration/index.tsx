/*
 * Shows the gateways found around the phone, lets the user link to one, and leads on to its
 * settings. An effect makes the gateway list, which owns the link and pushes each new state into
 * React; presses go back to it through a reference. Leaving the page, or a change of the wanted
 * mac, closes that list and its link.
 */
import {useEffect, useRef, useState} from 'react';
import {useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {t} from '../../../configs/t';
import type {FoundDevice, LinkState} from '../../../mesh/deviceLink/linkState';
import {BluetoothOff, Screen} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import {FoundDevices} from '../../maintenance';
import {createGatewayList} from './gatewayList';

export interface GatewayConfigurationProps {
  navigation: {goBack(): void; isFocused(): boolean; navigate(route: string, parameters: object): void};
  /** `gatewayMac`: the one gateway that is looked for */
  route: {params: {gatewayMac?: string}};
}

const unseen: LinkState = {mode: 'scan', isScanning: true, refreshing: true, peripherals: [], connectedId: ''};

export const LayoutComponent = ({navigation, route}: GatewayConfigurationProps) => {
  const {gatewayMac: mac} = route.params;
  const isBluetoothOn = useSelector(({device}: RootState) => device.bluetoothEnabled);
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const [state, setState] = useState(unseen);
  const gateways = useRef<ReturnType<typeof createGatewayList>>(undefined);
  // The effect does not run again when navigation changes, so its callback reads the latest one
  // here instead of keeping that of an old render.
  const page = useRef(navigation);
  page.current = navigation;
  const openSettings = (peripheralData: FoundDevice) => page.current.navigate('GatewayCfgModes', {peripheralData});

  // biome-ignore lint/correctness/useExhaustiveDependencies: the page is reached through its reference
  useEffect(() => {
    // The result tells the link's holder whether the settings were opened: while another page
    // covers this one, nothing is navigated and it gets false.
    const open = (gateway: FoundDevice) => {
      const isFocused = page.current.isFocused();
      if (isFocused) openSettings(gateway);
      return isFocused;
    };
    const made = createGatewayList({mac, view: () => viewOf(getState()), actions, open, changed: setState});
    gateways.current = made;
    // close is handed over detached from its object, which works only as long as it does not use
    // this.
    return made.close;
  }, [mac, getState, actions]);

  // This return has to stay below the hooks, since React needs the same hooks in each render, with
  // Bluetooth on or off.
  if (!isBluetoothOn) return <BluetoothOff title={t('Gateway2Server')} onBack={navigation.goBack} />;
  const connected = state.peripherals.find(({id}) => id === state.connectedId);
  return (
    <Screen
      title={t('Gateway2Server')}
      onBack={navigation.goBack}
      right={connected && {text: t('Next'), onPress: () => openSettings(connected)}}
    >
      <FoundDevices
        link={state}
        isTargeted={!!mac}
        hasNoBoxes
        onToggle={(id) => void gateways.current?.toggle(id)}
        onRefresh={() => gateways.current?.scan()}
      />
    </Screen>
  );
};
