/*
 * Frames the device list in a titled screen whose right-hand button opens the QRCodes route with
 * isConnectDevice set. The same navigation object is handed on to the list, so it has to serve
 * both.
 */
import {t} from '../../../configs/t';
import {Screen} from '../../../shell/widgets';
import {DeviceList, type DeviceListProps} from './DeviceList';

interface ConnectDeviceProps {
  navigation: DeviceListProps['navigation'] & {
    goBack: () => void;
    navigate: (route: 'QRCodes', parameters: {isConnectDevice: true}) => void;
  };
}

export const LayoutComponent = ({navigation}: ConnectDeviceProps) => (
  <Screen
    title={t('DeviceConnecting')}
    onBack={navigation.goBack}
    right={{image: 'qrcode-scan', onPress: () => navigation.navigate('QRCodes', {isConnectDevice: true})}}
  >
    <DeviceList navigation={navigation} />
  </Screen>
);
