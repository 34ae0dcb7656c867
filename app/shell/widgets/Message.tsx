import {ScrollView, StyleSheet, View} from 'react-native';
import type {PictureName} from '../../images/pictures';
import {RefreshControl} from '../../platform/refreshControl';
import {space} from '../theme';
import {Button, type ButtonProps} from './Button';
import {MovingBar} from './MovingBar';
import {Picture} from './Picture';
import {breakable, Text} from './Text';

export interface MessageProps {
  picture?: PictureName;
  /** what is the case */
  title?: string;
  /** what to do */
  text?: string;
  /** the next step */
  button?: Pick<ButtonProps, 'label' | 'onPress' | 'busy' | 'kind'>;
  /** where the page can be pulled down */
  onRefresh?: () => void;
  refreshing?: boolean;
}

/** Takes the place of a list that is empty or could not be had: one column, a little above the middle. */
export const Message = ({picture, title, text, button, onRefresh, refreshing = false}: MessageProps) => (
  <ScrollView
    contentContainerStyle={styles.page}
    refreshControl={onRefresh && <RefreshControl refreshing={refreshing} onRefresh={onRefresh} />}
  >
    {picture && <Picture name={picture} width={240} height={200} />}
    {!!title && (
      <Text kind="message" color="barText" align="center" role="heading">
        {title}
      </Text>
    )}
    {!!text && (
      <Text color="barSoft" align="center">
        {breakable(text)}
      </Text>
    )}
    {button && (
      <View style={styles.button}>
        <Button {...button} />
      </View>
    )}
  </ScrollView>
);

/** Where nothing is stored yet and the first answer is waited for. */
export const Loading = ({text, more}: {text: string /** how far it is */; more?: string}) => (
  <View style={styles.page} aria-live="polite">
    <MovingBar />
    <Text kind="strong" color="barText" align="center">
      {text}
    </Text>
    {!!more && (
      <Text kind="small" color="barSoft" align="center" numberOfLines={3}>
        {more}
      </Text>
    )}
  </View>
);

const styles = StyleSheet.create({
  page: {
    flexGrow: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.s,
    paddingHorizontal: space.xl,
    paddingTop: space.l,
    paddingBottom: 90,
  },
  button: {marginTop: space.l},
});
