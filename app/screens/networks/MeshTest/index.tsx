// Sends one message of the mesh as it is typed. The page is for those who develop devices, and speaks English alone.

import {useState} from 'react';
import {ScrollView, StyleSheet, View} from 'react-native';
import {useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {margin, space} from '../../../shell/theme';
import {Button, Field, Screen, Text} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';

/**
 * The order is that of the fields on the page, and also that of the checks: with opcode and value
 * both empty, the toast names opcode.
 */
const names = ['opcode', 'address', 'value'] as const;
/**
 * "0xEE" and "ee" pass. "0x" alone fails, as at least one digit must follow.
 */
const isHex = (text: string) => /^(?:0x)?[\da-f]+$/i.test(text);

export const LayoutComponent = ({navigation}: {navigation: {goBack(): void}}) => {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  // The store is read once, for the first render. Later changes there do not overwrite what is
  // being typed, and an empty stored text gives way to the default.
  const [texts, setTexts] = useState(() => {
    const {meshTestOpcode, meshTestAddress, meshTestValue} = getState().device;
    return {opcode: meshTestOpcode || '0xEE', address: meshTestAddress || '0x01', value: meshTestValue || '0xA5A5'};
  });

  // Each check stops at the first field that fails, and empty fields are told before malformed
  // ones.
  const send = () => {
    const missing = names.find((name) => !texts[name]);
    if (missing) return actions.toast(`${missing} is empty!`);
    // "0x" may stand in the middle of a value, where it is left out.
    const wrong = names.find((name) => !isHex(name === 'value' ? texts.value.replace(/0x/i, '') : texts[name]));
    // Only the tested copy of value loses its first "0x": "A10x02" is tested as "A102" and passes,
    // but is sent on as it was typed.
    if (wrong) return actions.toast(`${wrong} is not hexadecimal!`);
    // The module is read at the press, so it is the current one. Without it no message is sent.
    const {meshModule: module} = getState().device;
    if (module) actions.testMeshOpcode({module, ...texts});
  };

  return (
    <Screen title="Mesh Test" onBack={navigation.goBack}>
      <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.page}>
        {names.map((name) => (
          <View key={name} style={styles.field}>
            <Text kind="second" color="barSoft" aria-hidden>
              {name}
            </Text>
            <Field
              label={name}
              value={texts[name]}
              onChangeText={(text) => setTexts({...texts, [name]: text.trim()})}
              autoCapitalize="none"
              autoCorrect={false}
            />
          </View>
        ))}
        <Button label="Test" onPress={send} />
      </ScrollView>
    </Screen>
  );
};

const styles = StyleSheet.create({
  page: {gap: space.l, padding: margin.page, paddingTop: space.xl},
  field: {gap: space.xs},
});
