// Devices are ticked in a list, by hand or by their codes, and claimed; or they are claimed by their tags. What a scan does
// not find must be reset first.

import {useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {t} from '../../../configs/t';
import {askForCamera, CodeReader} from '../../../shell/CodeReader';
import {MeshWaiting} from '../../../shell/MeshWaiting';
import type {ScreenProps} from '../../../shell/routeTable';
import {margin, size, space} from '../../../shell/theme';
import {WToast} from '../../../shell/toasts/WToast';
import {useTaps} from '../../../shell/useTaps';
import {BluetoothOff, Button, ListFrame, Screen} from '../../../shell/widgets';
import {meaningOf, tickByCode} from '../claimPages/codeRules';
import {NfcDialog} from '../claimPages/NfcDialog';
import {useClaimPage} from '../claimPages/useClaimPage';
import {useTagDialog} from '../claimPages/useTagDialog';
import {useUnclaimedList} from '../claimPages/useUnclaimedList';
import {MeshNodeList} from '../list/MeshNodeList';

const PROMPT = 'LetYourPhoneTapTheDeviceToAdd';

export const LayoutComponent = ({navigation}: Pick<ScreenProps, 'navigation'>) => {
  const {context, isReady, isBluetoothOn} = useClaimPage(navigation);
  const {hasDriver, list, isClaiming, refresh, claim, refThis} = useUnclaimedList();
  // Nothing sets this back to false: once the taps on the title have switched the signal strengths
  // on, they stay until the page is left.
  const [hasRssi, setRssi] = useState(false);
  const [hasCamera, setCamera] = useState(false);
  const onTitle = useTaps(() => setRssi(true));
  // The dialog for tags works beside the list: it has its own open state in tags.isOpen, and its
  // button is disabled while a claim from the list is running.
  const tags = useTagDialog(context, {
    prompt: PROMPT,
    way: {isQuiet: true, isUnlimited: true, leavesSignal: true, forgetsOlder: true, readsBack: true},
    // WToast names the text data and the time duration, so both are renamed here.
    tell: ({text, ms}) => WToast.show({data: text, duration: ms}),
  });

  // Gives false only for a code that cannot be read as a device; each other outcome counts as
  // taken, even when it ends in nothing but a message.
  const takeCode = (code: string): boolean => {
    const {actions, view} = context;
    // Comes before the code is judged, so an invalid one also takes the driver out of its
    // connection. Without a driver nothing happens.
    view().device.meshModule?.idleMode({disconnect: true, newcomer: ''});
    const meaning = meaningOf(code, context);
    if (meaning.kind === 'invalid') {
      // The camera state is left alone here, so the reader stays on the page after an invalid
      // code.
      actions.toast(t('InvalidQRCode'));
      return false;
    }
    // From here on the code is settled, and the reader goes away before a claim starts or another
    // page opens.
    setCamera(false);
    // The list is asked first, and its answer outranks the meaning: a device that can be ticked is
    // claimed at once, even if its code would otherwise count as owned or as needing a login. Only
    // when there is no list, or the tick fails, do the branches below explain why.
    if (list && tickByCode(list, code)) claim();
    else if (meaning.kind === 'owned') actions.toast(`${meaning.meshName} ${t(meaning.key)}`, 3000);
    else if (meaning.kind === 'needsLogin') actions.toast(t('ResetDeviceNeedLoginFirst'), 3000);
    else {
      // What remains is a device that is neither listed, owned nor waiting for a login. The
      // address from its code goes along to the reset page, so it need not be scanned again there.
      actions.toast(t('PleaseResetThisDeviceFirst'), 3000);
      navigation.navigate('MeshNodeGattReset', {mac: meaning.mac});
    }
    return true;
  };

  // Stands below the hooks, since React needs the same hooks in the same order at each render,
  // whether Bluetooth is on or off.
  if (!isBluetoothOn) return <BluetoothOff title={t('DeviceClaim')} onBack={navigation.goBack} />;
  return (
    <Screen
      title={t('DeviceClaim')}
      onTitle={onTitle}
      onBack={navigation.goBack}
      right={{image: 'refresh', label: t('Refresh'), onPress: refresh}}
    >
      <ListFrame
        foot={
          <>
            {hasCamera && <CodeReader onCode={takeCode} />}
            <View style={styles.buttons}>
              <Button
                kind="smallOnWall"
                icon="qrcode-scan"
                label={t('QrCodeToAddOrReset')}
                disabled={isClaiming}
                onPress={async () => setCamera(!hasCamera && (await askForCamera()))}
              />
              <Button kind="smallOnWall" icon="nfc-variant" label="NFC" disabled={isClaiming} onPress={tags.open} />
              <Button
                label={t('ManuallySelectToAdd')}
                disabled={isClaiming}
                onPress={() => (hasCamera ? setCamera(false) : claim())}
              />
            </View>
          </>
        }
      >
        {isReady && hasDriver ? (
          <MeshNodeList
            refThis={refThis}
            navigation={navigation}
            isHeaderRefreshable={false}
            textRssi={hasRssi}
            pullToRefresh={refresh}
          />
        ) : (
          <MeshWaiting />
        )}
      </ListFrame>
      <NfcDialog visible={tags.isOpen} title="Nfc" text={PROMPT} onClose={tags.close} />
    </Screen>
  );
};

const styles = StyleSheet.create({
  buttons: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'center',
    gap: space.s,
    padding: margin.page,
    // above the floating tab bar
    paddingBottom: size.tabBarRoom,
  },
});
