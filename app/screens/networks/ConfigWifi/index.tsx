// Switches the Wi-Fi of a gateway, and has it join a network.

import {useEffect, useRef, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import type {NetInfoEntry, WifiScanEntry} from '../../../common/gatewayRecords';
import {t} from '../../../configs/t';
import {colors, space} from '../../../shell/theme';
import {Card, CardRows, Icon, IconButton, MovingBar, Row, Text} from '../../../shell/widgets';
import {say} from '../../../utils/say';
import {GatewayPage} from '../gateway/GatewayPage';
import {SWITCHED_ON_MS} from '../gateway/gatewaySettings';
import {gatewayOf, useGateway, useNews} from '../gateway/gatewayState';
import {SwitchRow, type UplinkPageProps, useUplink} from '../gateway/useUplink';
import {signalBars} from './scan';
import {useWifiScan} from './useWifiScan';
import {WifiDialog} from './WifiDialog';

/** after the report that shows it on */
const SCAN_DELAY_MS = 100;

const Signal = ({rssi}: {rssi?: number}) => (
  <View aria-hidden style={styles.signal}>
    {[1, 2, 3].map((bar) => (
      <View key={bar} style={[styles.bar, {height: 5 * bar}, signalBars(rssi) < bar && styles.weak]} />
    ))}
  </View>
);

const Signs = ({isLocked, rssi}: {isLocked: boolean; rssi?: number}) => (
  <View style={styles.signs}>
    {isLocked && <Icon name="lock" size={20} />}
    <Signal rssi={rssi} />
  </View>
);

const usedBy = ({State, IP, SSID = '', Passwd}: NetInfoEntry) => ({
  ssid: State === 'on' && IP ? SSID : '',
  isLocked: Passwd !== '',
});

export const LayoutComponent = (props: UplinkPageProps) => {
  const {navigation, route} = props;
  const gatewayId = route.params.peripheralData?.id ?? '';
  const state = useGateway(gatewayId);
  const using = usedBy(state.uplinks.WIFI);
  const [editing, setEditing] = useState({isOpen: false, ssid: '', isManuallySsid: false, hasPassword: true});
  /** belongs to the network that it was typed for */
  const [secret, setSecret] = useState({ssid: '', password: '', isRefused: false});
  const needScanWifi = useRef(false);
  /** The gateway was sent what the dialog holds. */
  const isSent = useRef(false);

  const uplink = useUplink('WIFI', props, {
    reported(entry) {
      const isOn = entry.State === 'on';
      if (!isOn) networks.clear();
      else if (needScanWifi.current) {
        needScanWifi.current = false;
        networks.scanIn(SWITCHED_ON_MS + SCAN_DELAY_MS);
      } else if (!uplink.isOn) {
        // The page has opened before the gateway has told that it is on.
        networks.scan();
      }
      return undefined;
    },
    switched(isOn) {
      needScanWifi.current = isOn;
    },
  });
  const {gateway, isOn, send, showLink, linkDialog, resetAccess, clearMeshNodesOnline} = uplink;

  const edit = (ssid: string, hasPassword = true) => {
    isSent.current = false;
    // Hidden networks do not tell their name.
    setEditing({isOpen: true, ssid, isManuallySsid: !ssid, hasPassword});
    if (!ssid || ssid !== secret.ssid) setSecret({ssid, password: '', isRefused: false});
  };
  const dismiss = () => setEditing((before) => ({...before, isOpen: false}));
  const networks = useWifiScan(state.networks, {
    send: () => send('GetWifiScan', {}),
    empty: navigation.goBack,
    silent: () => editing.isOpen || edit(''),
  });
  const {wifiList, isScanning, scan, clear, stop} = networks;

  // biome-ignore lint/correctness/useExhaustiveDependencies: once, as the page opens
  useEffect(() => {
    if (isOn) scan();
  }, []);
  useNews(state.link, (link) => {
    if (link !== 'linked') return;
    stop();
    if (isOn && !wifiList.length) scan();
  });
  useNews(state.wifiCfg, ({StatusDesc}) => setSecret((before) => ({...before, isRefused: StatusDesc === 'PASSWDERR'})));
  useNews(state.access.WIFI, ({Local}) => {
    if (Local === 'OK' && isSent.current) dismiss();
  });

  async function join(SSID: string, Passwd: string) {
    gatewayOf(gatewayId).set({wifiCfg: {}});
    resetAccess();
    if (!(await send('SetWifiCfg', {SSID, Passwd}))) return;
    isSent.current = true;
    clearMeshNodesOnline();
    showLink();
  }
  const choose = ({SSID = '', Encryption}: WifiScanEntry) => {
    const hasPassword = !Encryption || Encryption === 'yes';
    if (hasPassword || !SSID) edit(SSID, hasPassword);
    else void join(SSID, '');
  };
  const save = () => {
    // Blanks inside belong to them, those around have slipped in.
    const [ssid, password] = [editing.ssid.trim(), secret.password.trim()];
    if (!ssid) return say('SsidNotEmpty');
    if (!password && editing.hasPassword) return say('PasswordNotEmpty');
    void join(ssid, password);
  };
  const refresh = () => {
    if (!isOn) return;
    clear();
    scan();
  };

  const available = wifiList.filter(({SSID}) => !using.ssid || SSID !== using.ssid);
  return (
    <GatewayPage gateway={gateway} navigation={navigation} onRefresh={refresh} refreshing={isScanning}>
      <SwitchRow icon="wifi" label={t('ConfigWifi')} uplink={uplink} />
      {!!using.ssid && (
        <Card style={styles.card}>
          <Row label={`${t('Connected')}: ${using.ssid}`} sign={<Signs isLocked={using.isLocked} rssi={0} />} />
        </Card>
      )}
      {isOn && (
        <View style={styles.heading}>
          <Text kind="heading" color="barText" role="heading" style={styles.title}>
            {t('AvailableNetwork')}
          </Text>
          {isScanning ? (
            <MovingBar label={t('Scanning')} />
          ) : (
            <IconButton icon="refresh" color="barText" label={t('Refresh')} onPress={refresh} />
          )}
        </View>
      )}
      {isOn && available.length > 0 && (
        <CardRows>
          {available.map((entry, index) => (
            <Row
              // biome-ignore lint/suspicious/noArrayIndexKey: two access points may be alike in everything
              key={`${entry.SSID}${entry.RSSI}${index}`}
              label={entry.SSID || t('HiddenNetwork')}
              state={`${entry.Encryption === 'yes' ? `${t('Password')}, ` : ''}${entry.RSSI ?? '?'} dBm`}
              sign={<Signs isLocked={entry.Encryption === 'yes'} rssi={entry.RSSI} />}
              onPress={() => choose(entry)}
            />
          ))}
        </CardRows>
      )}
      <WifiDialog
        visible={editing.isOpen}
        ssid={editing.ssid}
        isManuallySsid={editing.isManuallySsid}
        hasPassword={editing.hasPassword}
        password={secret.password}
        isRefused={secret.isRefused}
        onSsid={(ssid) => setEditing({...editing, ssid})}
        onPassword={(password) => {
          isSent.current = false;
          setSecret({...secret, password, isRefused: false});
        }}
        onSave={save}
        onClose={dismiss}
      />
      {linkDialog}
    </GatewayPage>
  );
};

const styles = StyleSheet.create({
  card: {padding: 0},
  heading: {flexDirection: 'row', alignItems: 'center', minHeight: 44, paddingHorizontal: space.s},
  title: {flex: 1},
  signs: {flexDirection: 'row', alignItems: 'center', gap: space.s},
  signal: {flexDirection: 'row', alignItems: 'flex-end', gap: 2, height: 15},
  bar: {width: 4, borderRadius: 1, backgroundColor: colors.ink},
  weak: {backgroundColor: colors.groove},
});
