// Shows how far a gateway came over the uplink that was changed.

import {StyleSheet, View} from 'react-native';
import type {Uplink} from '../../../common/gatewayRecords';
import {t} from '../../../configs/t';
import {colors, space} from '../../../shell/theme';
import {Dialog, Icon, type IconName, MovingBar, Text} from '../../../shell/widgets';
import {useGateway} from './gatewayState';
import {type LinkBar, linkBars} from './linkBars';

const titles = {WIFI: 'LinkWifi', ETH: 'LinkEth', LTE: 'LinkLte'} as const;

const Station = ({icon, label}: {icon: IconName; label: string}) => (
  <View style={styles.station}>
    <Icon name={icon} size={32} />
    <Text kind="second" align="center">
      {label}
    </Text>
  </View>
);

/**
 * There is no word for 'moving', as Hop gives that state to MovingBar before it looks here. Every
 * other state needs a key of the same name both here and in the styles below.
 */
const spoken = {full: 'Connected', failed: 'Fail', empty: 'Disconnected'} as const;

const Hop = ({bar, label}: {bar: LinkBar; label: string}) => (
  <View style={styles.hop}>
    {bar === 'moving' ? (
      <MovingBar label={label} />
    ) : (
      <View accessible role="img" aria-label={`${label}: ${t(spoken[bar])}`} style={[styles.bar, styles[bar]]} />
    )}
    {bar === 'failed' && <Icon name="alert-circle" size={20} color="failureText" />}
  </View>
);

interface LinkNetWorkDialogProps {
  gatewayId: string;
  /** about which it tells; the last one while it closes */
  iface: Uplink;
  visible: boolean;
  onClose(): void;
}

/**
 * It asks the gateway for nothing itself: the bars and the text follow the noted state of the
 * gateway for as long as the dialog is shown.
 */
export const LinkNetWorkDialog = ({gatewayId, iface, visible, onClose}: LinkNetWorkDialogProps) => {
  const {link, access, ...told} = useGateway(gatewayId);
  const isLost = link === 'failed';
  // Only Wi-Fi settings leave an answer in wifiCfg. For the other uplinks it is left empty, so
  // that an old Wi-Fi error is not shown under them; their only text is the one for a lost link.
  const wifiCfg = iface === 'WIFI' ? told.wifiCfg : {};
  // The first bar is the way from the gateway to the router or mobile network, the second the way
  // on to the server.
  const [near, far] = linkBars(wifiCfg, access[iface], isLost);
  const middle = iface === 'LTE' ? '4G' : t('Router');
  // An example: with 'OK' and a first bar that still moves there is no text; once that bar is
  // full, the success text comes in green. After 'PASSWDERR' the reason shows at once.
  const hasTaken = wifiCfg.StatusDesc === 'OK';
  // The gateway has only taken name and password yet. It is connected when it has reached the router.
  const status = isLost ? 'Disconnected' : hasTaken && near !== 'full' ? undefined : wifiCfg.StatusDescFull;
  return (
    <Dialog
      visible={visible}
      ignoresBack
      size="narrow"
      title={t(titles[iface])}
      onClose={onClose}
      button={{label: t('OK'), onPress: onClose}}
    >
      <View style={styles.chain}>
        <Station icon="router-wireless" label={t('Gateway')} />
        <Hop bar={near} label={middle} />
        <Station icon={iface === 'LTE' ? 'radio-tower' : 'router'} label={middle} />
        <Hop bar={far} label={t('Server')} />
        <Station icon="server" label={t('Server')} />
      </View>
      <View aria-live="polite" style={styles.status}>
        {!!status && (
          <Text kind="strong" align="center" color={hasTaken && !isLost ? 'okText' : 'failureText'}>
            {t(status)}
          </Text>
        )}
      </View>
    </Dialog>
  );
};

/**
 * The top padding of a hop sets its bar level with the middle of the icons: 13 and half of the
 * bar's 6 make 16, half of an icon's 32.
 */
const styles = StyleSheet.create({
  chain: {flexDirection: 'row', justifyContent: 'space-between'},
  station: {alignItems: 'center', gap: space.xs, width: 64},
  hop: {alignItems: 'center', gap: space.s, width: 50, paddingTop: 13},
  bar: {width: 50, height: 6, borderRadius: 3},
  full: {backgroundColor: 'rgba(0,255,0,1)', boxShadow: `0 0 0 1px ${colors.okText}`},
  failed: {boxShadow: 'inset 0 0 0 2px rgba(255,0,0,1)'},
  empty: {boxShadow: `inset 0 0 0 1px ${colors.soft}`},
  status: {minHeight: 24, justifyContent: 'center'},
});
