import {StyleSheet, View} from 'react-native';
import {t} from '../../../configs/t';
import type {TextKey} from '../../../i18n';
import {space} from '../../../shell/theme';
import {Button, Dialog, Icon, Text} from '../../../shell/widgets';

export interface NfcDialogProps {
  visible: boolean;
  /** "NFC" unless told otherwise */
  title?: string;
  text: TextKey;
  onClose(): void;
}

/** Stands while the phone looks for a tag. */
export const NfcDialog = ({visible, title = 'NFC', text, onClose}: NfcDialogProps) => (
  <Dialog visible={visible} size="narrow" title={title} onClose={onClose}>
    <View style={styles.inside}>
      <Icon name="nfc-variant" size={56} />
      <Text align="center">{t(text)}</Text>
      <Button kind="plain" label={t('Cancel')} onPress={onClose} />
    </View>
  </Dialog>
);

const styles = StyleSheet.create({
  inside: {alignItems: 'center', gap: space.l, paddingBottom: space.s},
});
