import type {ReactNode} from 'react';
import {ScrollView, StyleSheet, View} from 'react-native';
import {useSelector} from 'react-redux';
import {t} from '../../../configs/t';
import {RefreshControl} from '../../../platform/refreshControl';
import {margin, space} from '../../../shell/theme';
import {BluetoothOff, Button, Card, MovingBar, type NavSlot, Screen, Text} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {eventEmitter} from '../../../utils/eventEmitter';
import {gatewayOf, useGateway} from './gatewayState';

/** The gateway that another page holds the link to. */
export interface LinkedGateway {
  id: string;
  name?: string;
}

interface GatewayPageProps {
  gateway: LinkedGateway;
  navigation: {goBack(): void};
  right?: NavSlot;
  /** where the page can be pulled down */
  onRefresh?: () => void;
  refreshing?: boolean;
  children: ReactNode;
}

/**
 * Says that the link was lost, and offers another try when the gateway was not found again. It comes and goes below all else:
 * a press on a Wi-Fi network would meet another one, and the gateway joins an open one at once.
 */
const LostLink = ({gateway: {id, name}}: Pick<GatewayPageProps, 'gateway'>) => {
  const {link} = useGateway(id);
  if (link === 'linked') return null;
  const tryAgain = () => {
    gatewayOf(id).set({link: 'lost'});
    eventEmitter.emit('ReconnectPeripheral', id);
  };
  return (
    <Card style={styles.lost}>
      <View aria-live="polite" style={styles.words}>
        <Text kind="strong" color={link === 'failed' ? 'failureText' : 'ink'}>
          {t(link === 'failed' ? 'Disconnected' : 'Reconnecting')}
        </Text>
        <Text kind="second" color="soft">
          {name}
        </Text>
      </View>
      {link === 'failed' ? <Button kind="small" label={t('Connect')} onPress={tryAgain} /> : <MovingBar />}
    </Card>
  );
};

export const GatewayPage = (props: GatewayPageProps) => {
  const isBluetoothOn = useSelector(({device}: RootState) => device.bluetoothEnabled);
  const {gateway, navigation, right, onRefresh, refreshing = false, children} = props;
  return (
    <>
      {/* What is typed and heard meanwhile stays. */}
      <View style={isBluetoothOn ? styles.page : styles.hidden}>
        <Screen title={t('GatewaySetting')} onBack={navigation.goBack} right={right}>
          <ScrollView
            keyboardShouldPersistTaps="handled"
            contentContainerStyle={styles.inside}
            refreshControl={onRefresh && <RefreshControl refreshing={refreshing} onRefresh={onRefresh} />}
          >
            {children}
          </ScrollView>
          <LostLink gateway={gateway} />
        </Screen>
      </View>
      {!isBluetoothOn && <BluetoothOff title={t('GatewaySetting')} onBack={navigation.goBack} />}
    </>
  );
};

const styles = StyleSheet.create({
  page: {flex: 1},
  hidden: {display: 'none'},
  inside: {padding: margin.page, gap: margin.between},
  lost: {flexDirection: 'row', alignItems: 'center', gap: space.m, margin: margin.page, marginTop: 0},
  words: {flex: 1},
});
