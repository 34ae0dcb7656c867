/*
 * Shows a picture and a line of text in a narrow dialog for as long as its owner keeps it visible.
 * It holds no state and does not touch the reader itself.
 */
import {StyleSheet, View} from 'react-native';
import {t} from '../../../configs/t';
import type {TextKey} from '../../../i18n';
import {colors, radius, space} from '../../../shell/theme';
import {Button, Dialog, Picture, Text} from '../../../shell/widgets';

interface NfcDialogProps {
  visible: boolean;
  /** "NFC" unless told otherwise */
  title?: string;
  /**
   * A key that is translated here, whereas the title is shown as it is given.
   */
  text: TextKey;
  /**
   * Called by the Cancel button as well as by the dialog's own way to close, so the owner ends its
   * search in one place.
   */
  onClose(): void;
}

/** Stands while the phone looks for a tag. */
export const NfcDialog = ({visible, title = 'NFC', text, onClose}: NfcDialogProps) => (
  <Dialog visible={visible} size="narrow" title={title} onClose={onClose}>
    <View style={styles.inside}>
      <View style={styles.picture}>
        <Picture name="nfc-tip" width={240} height={200} />
      </View>
      <Text align="center">{t(text)}</Text>
      <Button kind="plain" label={t('Cancel')} onPress={onClose} />
    </View>
  </Dialog>
);

const styles = StyleSheet.create({
  inside: {alignItems: 'center', gap: space.m},
  // Its light is white, as the dialog is.
  picture: {alignSelf: 'stretch', alignItems: 'center', borderRadius: radius.card, backgroundColor: colors.wall},
});
