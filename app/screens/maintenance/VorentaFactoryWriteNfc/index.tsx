/*
 * Lets the user choose a model and read a device's code, then shows what is to be written to the
 * tag and whether that was done. The object from `createTagWriting` holds the process and reports
 * through `setState`, while this page only draws and passes input on. The camera hook hands the
 * code it has read to `writing.take`, and the picker hands the model to `setModel`.
 */
import {useEffect, useState} from 'react';
import {ScrollView, StyleSheet, View} from 'react-native';
import {t} from '../../../configs/t';
import {CodeReader} from '../../../shell/CodeReader';
import {margin, space} from '../../../shell/theme';
import {Button, Card, EasyCustomPicker, Screen, Text} from '../../../shell/widgets';
import {useDeviceCode} from '../useDeviceCode';
import {createTagWriting, infoOf, models, type TagWritingState} from './tagWriting';

export interface WriteNfcProps {
  navigation: {goBack(): void};
}

/**
 * Drawn until `writing` first reports. It isn't passed to `createTagWriting`, so the model there
 * has to start as the first one too, or the picker would show a different one. An empty `mac`
 * means that no code has been read.
 */
const unset: TagWritingState = {model: models[0], mac: '', isInfoWrited: false};

export const LayoutComponent = ({navigation}: WriteNfcProps) => {
  const [state, setState] = useState(unset);
  // The function form keeps one object for the life of the page. Calling `createTagWriting`
  // directly here would make another on each render.
  const [writing] = useState(() => createTagWriting(setState));
  // `take`, like `close` below, is passed without its object, so neither may rely on `this`.
  const camera = useDeviceCode(writing.take);
  // The effect does nothing at first; it returns `close` as its cleanup, which runs when the page
  // goes.
  useEffect(() => writing.close, [writing]);
  const {model, mac, isInfoWrited} = state;
  const scan = () => {
    // The earlier device is dropped before the camera opens, so that its data isn't left waiting
    // for a tag while the next code is read. The same button cancels an open camera, and then
    // `forget` isn't called.
    if (!camera.isOpen) writing.forget();
    void camera.toggle();
  };
  // An empty choice from the picker is ignored, so a model is set at all times. The text to write
  // is worked out from `state` on each render and follows a change of model at once. The note of
  // success depends on `isInfoWrited` alone, not on `mac`.
  return (
    <Screen title={t('WriteNfc')} onBack={navigation.goBack}>
      <ScrollView contentContainerStyle={styles.page} keyboardShouldPersistTaps="handled">
        <EasyCustomPicker
          label="Model"
          options={models}
          itemValue={model}
          fieldPlaceholderText="Model"
          onChange={(chosen) => chosen && writing.setModel(chosen)}
        />
        {camera.isOpen && <CodeReader onCode={camera.takeCode} />}
        {!!mac && (
          <>
            <Card style={styles.info}>
              <Text kind="second" color="soft">{`${t('MacAddress')} (${t('LongPressToCopy')})`}</Text>
              <Text kind="strong" selectable>
                {mac}
              </Text>
              <Text kind="second" color="soft" style={styles.second}>
                {t('InfoToWrite')}
              </Text>
              <Text selectable>{infoOf(state)}</Text>
            </Card>
            <Text kind="message" color="barText" align="center">
              {t('PleaseTapTheDeviceToWriteNfc')}
            </Text>
          </>
        )}
        {isInfoWrited && (
          <Text kind="message" color="okText" align="center" aria-live="polite">
            {t('InfoWrited')}
          </Text>
        )}
      </ScrollView>
      <View style={styles.button}>
        <Button wide label={t(camera.isOpen ? 'Cancel' : 'ScanQRCode')} onPress={scan} />
      </View>
    </Screen>
  );
};

const styles = StyleSheet.create({
  page: {gap: space.l, padding: margin.page},
  info: {gap: space.xs},
  second: {marginTop: space.s},
  button: {padding: margin.page, paddingBottom: space.xl},
});
