// Switches the Ethernet of a gateway, and gives it an address of its own or one from the router.

import {useState} from 'react';
import {StyleSheet, View} from 'react-native';
import type {NetInfoEntry} from '../../../common/gatewayRecords';
import {t} from '../../../configs/t';
import {space} from '../../../shell/theme';
import {Card, Field, Row, Switch, Text} from '../../../shell/widgets';
import {say} from '../../../utils/say';
import {GatewayPage} from '../gateway/GatewayPage';
import {useGateway, useNews} from '../gateway/gatewayState';
import {SwitchRow, type UplinkPageProps, useUplink} from '../gateway/useUplink';
import {type AddressField, addressFields, ethernetRequest, refusedField} from './ethernet';

const labelOf = ({label}: AddressField) => (label === 'IP' || label === 'DNS' ? label : t(label));

export const LayoutComponent = (props: UplinkPageProps) => {
  const {navigation} = props;
  const [refused, setRefused] = useState<ReturnType<typeof refusedField>>();
  const uplink = useUplink('ETH', props, {
    switched: (value) => value && uplink.showLink(),
  });
  const {gateway, entry: netInfo, edit, isOn, send, showLink, linkDialog, resetAccess} = uplink;
  const isAutomatic = netInfo.DHCP === 'enable';
  useNews(useGateway(gateway.id).access.ETH, ({Local}) => {
    // What is typed can be mended, a switch cannot.
    if (Local === 'FAIL' && isAutomatic) edit();
  });

  async function saveEth(entry: NetInfoEntry): Promise<boolean> {
    const fault = entry.DHCP === 'disable' ? refusedField(entry) : undefined;
    setRefused(fault);
    if (fault) {
      say(fault.text);
      return false;
    }
    resetAccess();
    const isSent = await send('SetEthCfg', ethernetRequest(entry));
    if (isSent) showLink();
    return isSent;
  }
  async function changeDhcp() {
    const {DHCP} = netInfo;
    const changed = {DHCP: isAutomatic ? 'disable' : 'enable'};
    edit(changed);
    if (!isAutomatic && !(await saveEth({...netInfo, ...changed}))) edit({DHCP});
  }

  // Over an uplink that is off it reaches nobody, whatever its address.
  const save = () => (isOn ? void saveEth(netInfo) : say('EthernetIsOff'));

  const label = t('IpAutomaticAssignment');
  return (
    <GatewayPage
      gateway={gateway}
      navigation={navigation}
      right={netInfo.DHCP === 'disable' ? {text: t('Save'), onPress: save} : undefined}
    >
      <SwitchRow icon="ethernet" label={t('ConfigEth')} uplink={uplink} />
      {isOn && (
        <Card style={styles.card}>
          <Row label={label} minHeight={56} end={<Switch label={label} value={isAutomatic} onChange={changeDhcp} />} />
          {!isAutomatic && (
            <View style={styles.fields}>
              {addressFields.map((field) => (
                <View key={field.name} style={styles.field}>
                  <Text kind="small" color="soft">
                    {labelOf(field)}
                  </Text>
                  <Field
                    label={labelOf(field)}
                    placeholder={t(field.enter)}
                    value={netInfo[field.name] ?? ''}
                    refused={refused?.name === field.name && t(refused.text)}
                    inputMode="decimal"
                    onChangeText={(text) => {
                      edit({[field.name]: text.trim()});
                      setRefused(undefined);
                    }}
                  />
                </View>
              ))}
            </View>
          )}
        </Card>
      )}
      {linkDialog}
    </GatewayPage>
  );
};

const styles = StyleSheet.create({
  card: {padding: 0},
  fields: {gap: space.m, padding: space.l, paddingTop: space.s},
  field: {gap: space.xs},
});
