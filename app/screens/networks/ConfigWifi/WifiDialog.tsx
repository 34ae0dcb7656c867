import {t} from '../../../configs/t';
import {Dialog, Field, Text} from '../../../shell/widgets';

interface WifiDialogProps {
  visible: boolean;
  ssid: string;
  /** The name of the network is typed too. */
  isManuallySsid: boolean;
  hasPassword: boolean;
  password: string;
  /** The gateway could not join with it. */
  isRefused: boolean;
  onSsid(ssid: string): void;
  onPassword(password: string): void;
  onSave(): void;
  onClose(): void;
}

/** The same word in every language. */
const SSID = 'Ssid';

export const WifiDialog = (props: WifiDialogProps) => {
  const {visible, ssid, isManuallySsid, hasPassword, password, isRefused, onSsid, onPassword, onSave, onClose} = props;
  const plain = {autoCapitalize: 'none', autoCorrect: false} as const;
  return (
    <Dialog visible={visible} size="narrow" title="WiFi" onClose={onClose} button={{label: t('Save'), onPress: onSave}}>
      {isManuallySsid ? (
        <Field {...plain} label={SSID} value={ssid} onChangeText={onSsid} />
      ) : (
        <Text kind="name" align="center">
          {ssid}
        </Text>
      )}
      {hasPassword && (
        <Field
          {...plain}
          secureTextEntry
          label={t('Password')}
          value={password}
          refused={isRefused}
          onChangeText={onPassword}
          onSubmitEditing={onSave}
        />
      )}
    </Dialog>
  );
};
