import {useIsFocused} from '@react-navigation/native';
import {useEffect, useRef, useState} from 'react';
import {t} from '../../configs/t';
import {useHiddenTabBar} from '../../shell/useHiddenTabBar';
import {Dialog} from '../../shell/widgets';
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
  const [mode, setMode] = useState<FinderMode>('scan');
  const isOnTop = useIsFocused();
  const page = useRef(navigation);
  page.current = navigation;
  useHiddenTabBar(navigation);
  useEffect(() => {
    const open = (peripheralData: object) => {
      const isFocused = page.current.isFocused();
      if (isFocused) page.current.navigate('GatewayCfgModes', {peripheralData});
      return isFocused;
    };
    return findGateway({mac, open, changed: setMode});
  }, [mac]);
  return (
    <Dialog
      visible={isOnTop && mode !== 'connected'}
      size="narrow"
      height={270}
      title={t('GatewaySetting')}
      onClose={onClose}
    >
      <ScanFace hasFailed={mode === 'scanError'} />
    </Dialog>
  );
};
