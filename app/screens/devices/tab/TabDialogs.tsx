/*
 * Draws the dialog that the tab's state asks for, or nothing. The kind picks the component and
 * narrows the type, so that mac can be read only where it exists. Results go back through onClose
 * and the tab's actions.
 */
import {t} from '../../../configs/t';
import {refusalTexts} from '../../../runtime/claims/refusals';
import {Dialog} from '../../../shell/widgets';
import {say} from '../../../utils/say';
import {GatewaySettingDialog, type GatewaySettingDialogProps, VorentaGattReset} from '../../maintenance';
import {ClaimPanel} from '../../nodes';
import type {TabActions, TabDialog} from './createTab';

export interface TabDialogsProps {
  dialog?: TabDialog;
  tab: TabActions;
  navigation: GatewaySettingDialogProps['navigation'];
  onClose(): void;
}

export const TabDialogs = ({dialog, tab, navigation, onClose}: TabDialogsProps) => {
  // Makes a handler for each reason. It closes the dialog before the message appears, and looks up
  // the text only when called.
  const refuse = (reason: keyof typeof refusalTexts) => () => {
    onClose();
    say(refusalTexts[reason]());
  };
  switch (dialog?.kind) {
    case 'claim':
      return (
        <Dialog visible isList goesOn size="tall" title={t('ClaimDevice')} onClose={onClose}>
          <ClaimPanel onQrCode={tab.claimToQrCode} onNfc={tab.claimToNfc} />
        </Dialog>
      );
    case 'qrClaim':
      return (
        <Dialog visible title={t('ClaimDevice')} onClose={onClose}>
          <VorentaGattReset
            mac={dialog.mac}
            btMac={dialog.mac}
            autoGatewaySetServerDomain
            onWantInstallGatewayButNotLogin={refuse('gatewayNeedsLogin')}
            onClaimTooManyGateways={refuse('tooManyGateways')}
            onWantClaimFlexModuleButNoGateway={refuse('flexModuleNeedsGateway')}
            cbAfterClaimed={({needConfigGateway, mac}) => {
              // Closing comes first, because toGatewayConfiguration may open the gateway dialog in
              // the same place, and a close after it would take that one away.
              onClose();
              if (needConfigGateway && mac) tab.toGatewayConfiguration(mac);
            }}
          />
        </Dialog>
      );
    case 'gateway':
      return <GatewaySettingDialog mac={dialog.mac} navigation={navigation} onClose={onClose} />;
    default:
      return null;
  }
};
