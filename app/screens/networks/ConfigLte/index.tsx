// Switches the mobile network of a gateway, and sets its access point and the PIN of the SIM card.

import {useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {t} from '../../../configs/t';
import {space} from '../../../shell/theme';
import {Card, Field, Text} from '../../../shell/widgets';
import {say} from '../../../utils/say';
import {GatewayPage} from '../gateway/GatewayPage';
import {useGateway} from '../gateway/gatewayState';
import {SwitchRow, type UplinkPageProps, useUplink} from '../gateway/useUplink';

const fields = [
  {name: 'APN', enter: 'EnterApn', isSecret: false},
  {name: 'PIN', enter: 'EnterPin', isSecret: true},
] as const;

export const LayoutComponent = (props: UplinkPageProps) => {
  const {navigation, route} = props;
  const {APN = '', PIN = ''} = useGateway(route.params.peripheralData?.id ?? '').uplinks.LTE;
  const [values, setValues] = useState({APN, PIN});
  const uplink = useUplink('LTE', props, {
    reported({State, SimPlug, APN = '', PIN = ''}) {
      if (State === 'on' && SimPlug === 'removed') {
        say('SimCardIsNotInserted', {ms: 3000});
        return false;
      }
      setValues({APN, PIN});
      return true;
    },
    switched: (value) => (value ? uplink.showLink() : say('ReopenLteRemind', {ms: 5000})),
  });
  const {gateway, isOn, send, linkDialog, resetAccess} = uplink;

  /** The settings page beneath tells how it ended. */
  const saveLte = () => {
    const missing = fields.find(({name}) => !values[name]);
    if (missing) return say(missing.enter);
    resetAccess();
    void send('SetLteCfg', values);
  };

  return (
    <GatewayPage
      gateway={gateway}
      navigation={navigation}
      right={isOn ? {text: t('Save'), onPress: saveLte} : undefined}
    >
      <SwitchRow icon="radio-tower" label={t('ConfigLte')} uplink={uplink} />
      <Card style={styles.fields}>
        {fields.map(({name, enter, isSecret}) => (
          <View key={name} style={styles.field}>
            <Text kind="small" color="soft">
              {name}
            </Text>
            <Field
              label={name}
              placeholder={t(enter)}
              value={values[name]}
              secureTextEntry={isSecret}
              autoCapitalize="none"
              autoCorrect={false}
              onChangeText={(text) => setValues({...values, [name]: text.trim()})}
            />
          </View>
        ))}
      </Card>
      {linkDialog}
    </GatewayPage>
  );
};

const styles = StyleSheet.create({fields: {gap: space.m}, field: {gap: space.xs}});
