// Switches the mobile network of a gateway, and sets its access point and the PIN of the SIM card.

import {StyleSheet, View} from 'react-native';
import {t} from '../../../configs/t';
import {space} from '../../../shell/theme';
import {Card, Field, Text} from '../../../shell/widgets';
import {say} from '../../../utils/say';
import {GatewayPage} from '../gateway/GatewayPage';
import {SwitchRow, type UplinkPageProps, useUplink} from '../gateway/useUplink';

const fields = [
  {name: 'APN', enter: 'EnterApn', isSecret: false},
  {name: 'PIN', enter: 'EnterPin', isSecret: true},
] as const;

export const LayoutComponent = (props: UplinkPageProps) => {
  const {navigation} = props;
  const uplink = useUplink('LTE', props, {
    reported({State, SimPlug}) {
      const hasNoCard = State === 'on' && SimPlug === 'removed';
      if (hasNoCard) say('SimCardIsNotInserted', {ms: 3000});
      return !hasNoCard;
    },
    switched: (value) => (value ? uplink.showLink() : say('ReopenLteRemind', {ms: 5000})),
  });
  const {gateway, entry, edit, isOn, send, linkDialog, resetAccess} = uplink;
  const {APN = '', PIN = ''} = entry;
  const values = {APN, PIN};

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
              onChangeText={(text) => edit({[name]: text.trim()})}
            />
          </View>
        ))}
      </Card>
      {linkDialog}
    </GatewayPage>
  );
};

const styles = StyleSheet.create({fields: {gap: space.m}, field: {gap: space.xs}});
