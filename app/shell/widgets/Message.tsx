import {ScrollView, StyleSheet, useWindowDimensions, View} from 'react-native';
import type {PictureName} from '../../images/pictures';
import {RefreshControl} from '../../platform/refreshControl';
import {space} from '../theme';
import {Button, type ButtonProps} from './Button';
import {MovingBar} from './MovingBar';
import {Picture} from './Picture';
import {breakable, Text, useTypeScale} from './Text';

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

/** keeps it above the middle, and clear of the tab bar */
const BELOW = 90;

/** Heights of a window, in lines of usual type, that have room for the picture as it is, and for half of it. */
const ROOM = 480;
const SOME_ROOM = 300;

/** What to do next stays in sight: the picture gets smaller before it, and gives way at last. */
const Figure = ({name}: {name: PictureName}) => {
  const room = useWindowDimensions().height / useTypeScale();
  const part = room >= ROOM ? 1 : room >= SOME_ROOM ? 0.5 : 0;
  return part ? <Picture name={name} width={240 * part} height={200 * part} /> : null;
};

/** Takes the place of a list that is empty or could not be had: one column, a little above the middle. */
export const Message = ({picture, title, text, button, onRefresh, refreshing = false}: MessageProps) => (
  <ScrollView
    contentContainerStyle={styles.page}
    refreshControl={onRefresh && <RefreshControl refreshing={refreshing} onRefresh={onRefresh} />}
  >
    {picture && <Figure name={picture} />}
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
  <View style={[styles.page, styles.still]} aria-live="polite">
    <MovingBar />
    <Text kind="strong" color="barText" align="center">
      {text}
    </Text>
    {!!more && (
      <Text kind="small" color="barSoft" align="center" numberOfLines={3}>
        {more}
      </Text>
    )}
    <View style={styles.below} />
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
    paddingBottom: BELOW,
  },
  // It does not scroll: in a low list the words want all the room.
  still: {flexShrink: 1, minHeight: 0, paddingBottom: 0},
  below: {flexBasis: BELOW, flexShrink: 1},
  button: {marginTop: space.l},
});
