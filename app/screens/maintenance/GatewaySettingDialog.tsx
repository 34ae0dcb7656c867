/*
 * Looks for a gateway by its `mac` and opens its settings page once it is found, showing the
 * progress in a dialog. The work is in the finder, which lives as long as this component and
 * reports its mode back for drawing. When connected, the dialog hides but stays mounted, because
 * unmounting closes the finder.
 */
import {useIsFocused} from '@react-navigation/native';
import {useEffect, useRef, useState} from 'react';
import {useSelector, useStore} from 'react-redux';
import {useActions} from '../../cloud/actions';
import {t} from '../../configs/t';
import {colors} from '../../shell/theme';
import {useHiddenTabBar} from '../../shell/useHiddenTabBar';
import {Dialog, OpenBlueTooth} from '../../shell/widgets';
import type {RootState} from '../../store/rootReducer';
import {viewOf} from '../../store/view';
import {type FinderMode, findGateway} from './gatewayFinder';
import {ScanFace} from './ScanFace';

export interface GatewaySettingDialogProps {
  /** of the gateway */
  mac: string;
  navigation: Parameters<typeof useHiddenTabBar>[0] & {
    navigate(route: string, parameters?: object): void;
    isFocused(): boolean;
  };
  onClose(): void;
}

/**
 * Leads to the settings of a gateway. It keeps the link for those pages, so its owner leaves it open beneath them, out of
 * sight.
 */
export const GatewaySettingDialog = ({mac, navigation, onClose}: GatewaySettingDialogProps) => {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const [mode, setMode] = useState<FinderMode>('scan');
  const isOnTop = useIsFocused();
  const isBluetoothOn = useSelector(({device}: RootState) => device.bluetoothEnabled);
  const finder = useRef<ReturnType<typeof findGateway>>(undefined);
  // Holds the latest `navigation` for the callback. As a dependency of the effect, a new object
  // would close the finder in the middle of its work.
  const page = useRef(navigation);
  page.current = navigation;
  useHiddenTabBar(navigation);
  useEffect(() => {
    // Tells the finder whether the page was really opened: nothing opens if the user has meanwhile
    // gone elsewhere.
    const open = (peripheralData: object) => {
      const isFocused = page.current.isFocused();
      if (isFocused) page.current.navigate('GatewayCfgModes', {peripheralData});
      return isFocused;
    };
    finder.current = findGateway({mac, view: () => viewOf(getState()), actions, open, changed: setMode});
    // Runs on unmounting and also before a search for another `mac`, so two finders are not left
    // open side by side.
    return finder.current.close;
  }, [mac, getState, actions]);
  // Hidden both while another page is on top and once connected. For that last mode `ScanFace` is
  // given 'scan'.
  return (
    <Dialog
      visible={isOnTop && mode !== 'connected'}
      size="narrow"
      height={270}
      title={t('GatewaySetting')}
      onClose={onClose}
    >
      {isBluetoothOn ? (
        <ScanFace mode={mode === 'connected' ? 'scan' : mode} onRetry={() => finder.current?.tryAgain()} />
      ) : (
        <OpenBlueTooth color={colors.soft} />
      )}
    </Dialog>
  );
};
