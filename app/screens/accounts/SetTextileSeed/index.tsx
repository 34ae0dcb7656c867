import {useState} from 'react';
import {ScrollView, StyleSheet} from 'react-native';
import type {Actions} from '../../../cloud/actions';
import {enteredSeed, enterSeed} from '../../../cloud/peers/repository';
import {t} from '../../../configs/t';
import type {TextKey} from '../../../i18n';
import {askForCamera, CodeReader, codeInPhoto} from '../../../shell/CodeReader';
import {margin, size, space} from '../../../shell/theme';
import {Button, Field} from '../../../shell/widgets';

const SEED_LENGTH = 48;

/** Gets the seed of the user's account among peers, by camera, from a picture or by hand. The service of the peers takes it. */
export const SetTextileSeed = ({actions}: {actions: Pick<Actions, 'toast'>}) => {
  const [seed, setSeed] = useState('');
  const [isRefused, setRefused] = useState(false);
  const [isCameraOpen, setCameraOpen] = useState(false);

  const change = (text: string) => {
    setSeed(text.trim());
    setRefused(false);
  };
  const toast = (key: TextKey) => actions.toast(t(key));
  /** Tells whether the text can be a seed. */
  const take = (text: string): boolean => {
    const isSeed = text.trim().length === SEED_LENGTH;
    if (isSeed) change(text);
    else toast('InvalidQRCode');
    return isSeed;
  };

  const toggleCamera = async () => setCameraOpen(!isCameraOpen && (await askForCamera()));
  const pick = async () => {
    const text = await codeInPhoto();
    if (text) take(text);
  };
  const enter = () => {
    // A second press finds the field empty while the account is on its way.
    if (!seed && enteredSeed()) return toast('Loading');
    // A toast would lie over the field.
    if (seed.length !== SEED_LENGTH) return setRefused(true);
    enterSeed(seed);
    setSeed('');
    toast('Loading');
  };

  return (
    <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.page}>
      {isCameraOpen && <CodeReader onCode={take} />}
      <Button kind="smallOnWall" label={t('GetAccountByQRCodeInCamera')} onPress={toggleCamera} wide />
      <Button kind="smallOnWall" label={t('GetAccountByQRCodeInAlbum')} onPress={pick} wide />
      <Field
        label={t('InputAccountByHand')}
        value={seed}
        refused={isRefused && t('InvalidAccount')}
        onChangeText={change}
        maxLength={SEED_LENGTH}
        autoCapitalize="none"
        autoCorrect={false}
      />
      <Button label={t('EnterAccount')} onPress={enter} wide />
    </ScrollView>
  );
};

const styles = StyleSheet.create({
  page: {flexGrow: 1, justifyContent: 'flex-end', gap: space.m, padding: margin.page, paddingBottom: size.tabBarRoom},
});
