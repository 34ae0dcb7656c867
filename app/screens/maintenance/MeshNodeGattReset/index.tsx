// Resets the devices that the user ticks. A gateway that is being installed learns its server and joins the current mesh.

import {StyleSheet, View} from 'react-native';
import {t} from '../../../configs/t';
import {margin, space} from '../../../shell/theme';
import {useHiddenTabBar} from '../../../shell/useHiddenTabBar';
import {BluetoothOff, Card, Screen} from '../../../shell/widgets';
import {FoundDevices} from '../FoundDevices';
import {StatusLine} from '../firmware/StatusLine';
import {useResetAndClaim} from '../useResetAndClaim';

export interface MeshNodeGattResetProps {
  navigation: Parameters<typeof useHiddenTabBar>[0] & {
    goBack(): void;
    pop(count: number): void;
    navigate(route: 'GatewayConfiguration', parameters: {gatewayMac?: string}): void;
  };
  /**
   * `btMac` decides what the page is: with it the texts speak of adding a device, without it of
   * resetting one.
   */
  route: {
    params?: {
      mac?: string;
      /** the same, for a gateway that shall join the mesh */
      btMac?: string;
      /** reserved for it */
      meshAddress?: number;
      noEnableGattOfDevice?: boolean;
      autoGatewaySetServerDomain?: boolean;
    };
  };
}

export const LayoutComponent = ({navigation, route}: MeshNodeGattResetProps) => {
  // `meshAddress` is taken out because the hook wants it inside `byHand`; the other params go to
  // it as they are. The page may be opened with no params at all.
  const {meshAddress, ...target} = route.params ?? {};
  const {mac, btMac} = target;
  const {isBluetoothOn, link, status, refresh, toggleSelected, run} = useResetAndClaim({
    ...target,
    byHand: {meshAddress},
    cbAfterClaimed({needConfigGateway}) {
      // A plain reset goes back one page. With `btMac` two pages are dropped, and this has to come
      // before `navigate`: the other way round, `pop(2)` would take away the configuration page
      // just opened. If no configuration is needed, the user ends on the page below those two.
      if (!btMac) return navigation.goBack();
      // The page that has read the code goes too.
      navigation.pop(2);
      if (needConfigGateway) navigation.navigate('GatewayConfiguration', {gatewayMac: btMac});
    },
  });
  // Has to stay above the early return, so that the hooks run in the same order whether Bluetooth
  // is on or off.
  useHiddenTabBar(navigation);
  if (!isBluetoothOn) return <BluetoothOff title={t(btMac ? 'DeviceAdd' : 'DeviceReset')} onBack={navigation.goBack} />;

  // `progress` is a fraction: 0.426 is shown as 43 percent. Text that remains when nothing is
  // running is drawn as a failure, so `text` must be empty before the first run.
  const {isRunning, progress, text} = status;
  // False during a run and while nothing is ticked. The button in the title bar is then left out,
  // not just disabled, so a second run can't be started from here.
  const canRun = !isRunning && link.peripherals.some(({isSelected}) => isSelected);
  return (
    <Screen
      title={t(btMac ? 'DeviceAdd' : 'DeviceReset')}
      onBack={navigation.goBack}
      right={canRun ? {text: t(btMac ? 'Add' : 'Reset'), onPress: () => void run()} : undefined}
    >
      <FoundDevices link={link} isTargeted={!!mac} isBusy={isRunning} onToggle={toggleSelected} onRefresh={refresh} />
      {!!text && (
        <View style={styles.run}>
          <Card>
            <StatusLine text={text} {...(isRunning ? {percent: Math.round(progress * 100)} : {end: 'failed'})} />
          </Card>
        </View>
      )}
    </Screen>
  );
};

const styles = StyleSheet.create({
  run: {padding: margin.page, paddingBottom: space.xl},
});
