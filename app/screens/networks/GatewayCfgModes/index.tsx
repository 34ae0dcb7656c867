// What a gateway reports to, and over which ways. It stays open beneath the pages of those ways.

import {useEffect, useRef, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {readMesh} from '../../../cloud/networks/openMesh';
import type {NetAccess, NetInfoEntry, Uplink} from '../../../common/gatewayRecords';
import {t} from '../../../configs/t';
import {margin, space} from '../../../shell/theme';
import {Button, Card, EasyCustomPicker, type IconName, Press, Row, StatusDot, Text, Tile} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import {LOG} from '../../../utils/log';
import {GatewayPage, type LinkedGateway} from '../gateway/GatewayPage';
import {createGatewaySettings} from '../gateway/gatewaySettings';
import {useGateway} from '../gateway/gatewayState';
import {LinkNetWorkDialog} from '../gateway/LinkNetWorkDialog';
import {useServerDomains} from '../gateway/serverDomains';

export interface GatewayCfgModesProps {
  navigation: {goBack(): void; navigate(route: string, parameters: object): void};
  route: {params: {peripheralData?: LinkedGateway}};
}

interface UplinkRowProps {
  icon: IconName;
  label: string;
  entry: NetInfoEntry;
  access: NetAccess;
  busy?: string;
  onPress(): void;
  onFault(): void;
}

const UplinkRow = ({
  icon,
  label,
  entry: {State, IP},
  access: {Local, Server},
  busy,
  onPress,
  onFault,
}: UplinkRowProps) => {
  const isLinked = State === 'on' && !!IP && Local === 'OK';
  return (
    <Card style={styles.card}>
      <Row
        start={<Tile icon={icon} />}
        label={label}
        labelKind="name"
        note={isLinked ? `${IP} ${t('Connected')}` : undefined}
        noteColor="okText"
        busy={busy}
        minHeight={64}
        onPress={onPress}
        end={
          isLinked && Server === 'FAIL' ? (
            <Press label={`${label}, ${t('Server')}: ${t('Fail')}`} onPress={onFault} style={styles.fault}>
              <StatusDot status="failed" />
            </Press>
          ) : undefined
        }
      />
    </Card>
  );
};

/** A gateway that has reached the server counts as online there; the phone learns of it when the page closes. */
function useServersView(hasReached: boolean): void {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const latest = useRef(hasReached);
  latest.current ||= hasReached;
  useEffect(
    () => () => {
      const {mesh, isCloudLogin} = viewOf(getState());
      if (!latest.current || !isCloudLogin || !mesh?.cloudId) return;
      readMesh({actions, getState}, mesh.cloudId).catch((failure) =>
        LOG.extend('GATEWAY').warn('Not read again:', failure),
      );
    },
    [actions, getState],
  );
}

export const LayoutComponent = ({navigation, route}: GatewayCfgModesProps) => {
  const {peripheralData = {id: ''}} = route.params;
  const {id} = peripheralData;
  const {appDomain, optionsDomains} = useServerDomains();
  const [settings, setSettings] = useState<ReturnType<typeof createGatewaySettings>>();
  /** A domain that was refused leaves the field. */
  const [refusals, setRefusals] = useState(0);
  const [explained, setExplained] = useState<{iface: Uplink; isOpen: boolean}>({iface: 'WIFI', isOpen: false});

  // biome-ignore lint/correctness/useExhaustiveDependencies: the server of the app stays while this page is open
  useEffect(() => {
    const made = createGatewaySettings({id, appDomain});
    setSettings(made);
    void made.start();
    return made.close;
  }, [id]);

  const {link, url, uplinks, access, isRead, isSilent} = useGateway(id);
  useServersView(Object.values(access).some(({Server}) => Server === 'OK'));
  const busy = isRead || isSilent ? undefined : t('Waiting');
  const open = (page: string) => () => navigation.navigate(page, {peripheralData});
  const explain = (iface: Uplink) => () => setExplained({iface, isOpen: true});
  const choose = async (domain?: string) => {
    if (!(await settings?.setServerDomain({url: domain}))) setRefusals((count) => count + 1);
  };

  return (
    <GatewayPage gateway={peripheralData} navigation={navigation}>
      {isSilent && link === 'linked' && (
        <Card style={styles.silent}>
          <Text color="failureText" style={styles.choice}>
            {t('TimeoutPleaseTryAgain')}
          </Text>
          <Button kind="small" label={t('Refresh')} onPress={() => settings?.getNetInfo()} />
        </Card>
      )}
      <UplinkRow
        icon="wifi"
        label={t('ConfigWifi')}
        entry={uplinks.WIFI}
        access={access.WIFI}
        busy={busy}
        onPress={open('ConfigWifi')}
        onFault={explain('WIFI')}
      />
      <UplinkRow
        icon="ethernet"
        label={t('ConfigEth')}
        entry={uplinks.ETH}
        access={access.ETH}
        busy={busy}
        onPress={open('ConfigEth')}
        onFault={explain('ETH')}
      />
      <Card style={styles.domain}>
        <Tile icon="earth" />
        <View style={styles.choice}>
          <EasyCustomPicker
            key={refusals}
            label={t('ServerDomain')}
            options={optionsDomains}
            itemValue={url}
            fieldPlaceholderText={t('PleaseSelectServerDomain')}
            onChange={(option) => void choose(option?.value)}
          />
        </View>
      </Card>
      {!!url && url !== appDomain && (
        <Text kind="strong" color="failureText" style={styles.maybe}>
          {t('Maybe')}: {appDomain} ?
        </Text>
      )}
      <LinkNetWorkDialog
        gatewayId={id}
        iface={explained.iface}
        visible={explained.isOpen}
        onClose={() => setExplained({...explained, isOpen: false})}
      />
    </GatewayPage>
  );
};

const styles = StyleSheet.create({
  card: {padding: 0},
  fault: {alignItems: 'center'},
  silent: {flexDirection: 'row', alignItems: 'center', gap: space.m},
  domain: {flexDirection: 'row', alignItems: 'center', gap: space.m, paddingVertical: 10, paddingRight: space.m},
  choice: {flex: 1, minWidth: 0},
  maybe: {paddingHorizontal: margin.card},
});
