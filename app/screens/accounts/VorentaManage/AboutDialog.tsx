/*
 * Shows the product name with its version and, if the caller passes a handler for it, a button for
 * deleting the account. It keeps no state: whether it is open, and what a press on the version
 * leads to, is up to the caller.
 */
import {StyleSheet, View} from 'react-native';
import {appIdentity, config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {Button, Dialog, Press, Text} from '../../../shell/widgets';

interface AboutDialogProps {
  visible: boolean;
  onClose: () => void;
  /** of the server */
  sysName: string;
  onVersion: () => void;
  /** only with an account */
  onDelete?: () => void;
}

export const AboutDialog = ({visible, onClose, sysName, onVersion, onDelete}: AboutDialogProps) => {
  // The name comes from the server and the number from the app's own package: 'Cloud' and 1.2.3
  // give 'Cloud V1.2.3'.
  const version = `${sysName} V${config.package.version}`;
  return (
    <Dialog visible={visible} size="narrow" height={240} title={t('About')} onClose={onClose}>
      <View style={styles.inside}>
        <Press label={version} onPress={onVersion}>
          <Text kind="name" align="center">
            {version}
          </Text>
        </Press>
        <Text kind="second" color="soft" align="center">
          {`© ${appIdentity.displayName}`}
        </Text>
        {onDelete && <Button kind="small" label={t('DeleteYourAccount')} onPress={onDelete} />}
      </View>
    </Dialog>
  );
};

const styles = StyleSheet.create({inside: {alignItems: 'center', gap: 12}});
