import type {ReactNode} from 'react';
import {ScrollView, StyleSheet, type ViewStyle} from 'react-native';
import {config} from '../../../configs/config';
import type {PictureName} from '../../../images/pictures';
import {space} from '../../../shell/theme';
import {Screen} from '../../../shell/widgets';
import {pictureNamed} from '../../../shell/widgets/Picture';

/** Its light hangs from the logo of the start page, and is white: dark editions do without. */
const startGround = pictureNamed(
  config.navTextColor === 'white' ? config.backgroundImage : config.backgroundImageLogin,
);

interface FormPageProps {
  /** Without it the page has no title bar. */
  onBack?: () => void;
  title?: string;
  /** what it is called, where it has no title */
  name?: string;
  /** of a start page, where it is not the usual one */
  ground?: PictureName;
  style?: ViewStyle;
  children: ReactNode;
}

/** Fields over the ground of the account pages. A tap beside them hides the keyboard. */
export const FormPage = ({onBack, title = '', name = title, ground = startGround, style, children}: FormPageProps) => (
  <Screen ground={onBack ? undefined : ground} title={onBack && title} name={name} onBack={onBack}>
    <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={[styles.inside, style]}>
      {children}
    </ScrollView>
  </Screen>
);

const styles = StyleSheet.create({
  inside: {flexGrow: 1, paddingHorizontal: 28, paddingBottom: space.xl, gap: space.m},
});
