// Devices are ticked in a list and claimed, or reset and claimed one by one by their codes, or claimed by their tags.

import {useRef, useState} from 'react';
import {refusesEdits} from '../../../common/readOnlyMesh';
import {t} from '../../../configs/t';
import {refusalTexts} from '../../../runtime/claims/refusals';
import {askForCamera, CodeReader} from '../../../shell/CodeReader';
import type {ScreenProps} from '../../../shell/routeTable';
import {useHiddenTabBar} from '../../../shell/useHiddenTabBar';
import {useTaps} from '../../../shell/useTaps';
import {BluetoothOff, Dialog, Screen, Text} from '../../../shell/widgets';
import {say} from '../../../utils/say';
import {VorentaGattReset} from '../../maintenance';
import {ClaimPanel} from '../claimPages/ClaimPanel';
import {meaningOf} from '../claimPages/codeRules';
import {NfcDialog} from '../claimPages/NfcDialog';
import {useClaimPage} from '../claimPages/useClaimPage';
import {useTagDialog} from '../claimPages/useTagDialog';
import type {MeshNodeListInstance} from '../list/types';

/**
 * A scanned code passes through two dialogs: the camera fills mac, and mac opens the reset. The
 * list and the tag dialog claim independently of that.
 */
export const LayoutComponent = ({navigation}: Pick<ScreenProps, 'navigation'>) => {
  const {context, isReady, isBluetoothOn} = useClaimPage(navigation);
  const [hasRssi, setRssi] = useState(false);
  const [hasCamera, setCamera] = useState(false);
  // Set while the second dialog is open, undefined otherwise. It is both the switch for that
  // dialog and the address the reset works on.
  const [mac, setMac] = useState<string>();
  // Handed over by ClaimPanel, which is drawn only once the page is ready. Until then the refresh
  // button does nothing.
  const list = useRef<MeshNodeListInstance>(undefined);
  const onTitle = useTaps(() => setRssi(true));
  const tags = useTagDialog(context, {
    prompt: 'LetYourPhoneTapTheDeviceToClaim',
    way: {isQuiet: true, leavesSignal: true, forgetsOlder: true},
    // The text goes first and whatever else came with it is passed on as the look of the message.
    tell: ({text, ...look}) => say(text, look),
  });
  useHiddenTabBar(navigation);

  // Gives false only for an invalid code, and then leaves the camera dialog open. Any other code
  // closes it, whether or not a reset follows.
  const takeCode = (code: string): boolean => {
    const {device, mesh, isCloudLogin} = context.view();
    // Happens before the code is judged, so the driver drops its connection for invalid codes too.
    device.meshModule?.idleMode({disconnect: true, newcomer: ''});
    const meaning = meaningOf(code, context);
    if (meaning.kind === 'invalid') {
      say('InvalidQRCode');
      return false;
    }
    // The two dialogs hang on separate states. Closing this one before mac can be set keeps them
    // from standing open together.
    setCamera(false);
    // Only a code that is neither owned nor in need of a login gets as far as the mesh's own
    // refusal. Where refusesEdits says no, mac stays unset and no reset opens, yet the code counts
    // as taken.
    if (meaning.kind === 'owned') say(meaning.key, {ms: 3000});
    else if (meaning.kind === 'needsLogin') say('ClaimDeviceInCurrentMeshNeedLoginFirst', {ms: 3000});
    else if (!refusesEdits(mesh, isCloudLogin)) setMac(meaning.mac);
    return true;
  };
  // Clearing mac also takes VorentaGattReset off the page, as it is drawn only for a non-empty
  // address.
  const closeReset = () => setMac(undefined);
  // Makes a handler for one reason: refuse('tooManyGateways') does nothing yet, and the function
  // it gives closes the reset, then tells why. The text is looked up only at that moment.
  const refuse = (reason: keyof typeof refusalTexts) => () => {
    closeReset();
    say(refusalTexts[reason]());
  };

  // Comes after all hooks, because an earlier return would change their number between renders
  // when Bluetooth is switched.
  if (!isBluetoothOn) return <BluetoothOff title={t('DeviceClaim')} onBack={navigation.goBack} />;
  return (
    <Screen
      title={t('DeviceClaim')}
      onTitle={onTitle}
      onBack={navigation.goBack}
      right={{image: 'refresh', label: t('Refresh'), onPress: () => void list.current?.refreshMeshNodes()}}
    >
      {isReady && (
        <ClaimPanel
          onWall
          navigation={navigation}
          textRssi={hasRssi}
          refThis={(made) => {
            list.current = made;
          }}
          onQrCode={async () => setCamera(await askForCamera())}
          onNfc={tags.open}
        />
      )}
      <Dialog visible={hasCamera} title={`${t('QrCode')} (1/2)`} onClose={() => setCamera(false)}>
        <CodeReader onCode={takeCode} />
        <Text align="center">{t('ScanDevicesQrCode')}</Text>
      </Dialog>
      <Dialog visible={mac !== undefined} title={`${t('QRCode')} (2/2)`} onClose={closeReset}>
        {mac && (
          <VorentaGattReset
            mac={mac}
            btMac={mac}
            autoGatewaySetServerDomain
            onWantInstallGatewayButNotLogin={refuse('gatewayNeedsLogin')}
            onClaimTooManyGateways={refuse('tooManyGateways')}
            onWantClaimFlexModuleButNoGateway={refuse('flexModuleNeedsGateway')}
          />
        )}
      </Dialog>
      <NfcDialog visible={tags.isOpen} text="LetYourPhoneTapTheDeviceToClaim" onClose={tags.close} />
    </Screen>
  );
};
