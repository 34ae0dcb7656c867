import {isValidElement, memo, type ReactElement} from 'react';
import {StyleSheet, type TextStyle, View, type ViewStyle} from 'react-native';
import {config} from '../../configs/config';
import {t} from '../../configs/t';
import type {PictureName} from '../../images/pictures';
import {colors, largeType, size, space} from '../theme';
import {glyphs, type IconName} from './glyphs';
import {Icon} from './Icon';
import {Picture} from './Picture';
import {Press} from './Press';
import {FittingText, useLargeType} from './Text';

export interface NavSlot {
  /** any text, an empty one too, makes this a slot of text */
  text?: string;
  /** the back arrow unless told otherwise */
  image?: IconName | PictureName;
  imageStyle?: {width?: number; height?: number};
  /** what a screen reader says of a picture that can be pressed; the back arrow has its own */
  label?: string;
  color?: string;
  fontSize?: number;
  onPress?: () => void;
}

interface NavProps {
  navs?: {Left?: NavSlot; Center?: NavSlot /** or a control of its own, as a menu */; Right?: NavSlot | ReactElement};
  backgroundColor?: string;
}

const top = config.statusBarTranslucent ? size.statusBar : 0;

const isIcon = (name: string): name is IconName => Object.hasOwn(glyphs, name);

const Content = ({slot, center}: {slot: NavSlot; center: boolean}) => {
  const {text, image = 'arrow-left', imageStyle} = slot;
  if (text === '') return null;
  if (text !== undefined) {
    const look: TextStyle = {color: slot.color ?? config.navTextColor, ...(slot.fontSize && {fontSize: slot.fontSize})};
    return (
      <FittingText
        kind={center ? 'bar' : 'barSide'}
        smaller={center ? 'barSide' : 'small'}
        role={center ? 'heading' : undefined}
        align={center ? 'center' : undefined}
        aria-label={text}
        numberOfLines={2}
        // A third of the bar is all that there is.
        maxFontSizeMultiplier={largeType}
        style={look}
      >
        {text}
      </FittingText>
    );
  }
  const {width = 20, height = 20} = imageStyle ?? {};
  return isIcon(image) ? (
    <Icon name={image} size={Math.max(width, height)} color="barText" />
  ) : (
    <Picture name={image} width={width} height={height} />
  );
};

const Slot = ({slot, place}: {slot?: NavSlot; place: 'Left' | 'Center' | 'Right'}) => {
  const isLarge = useLargeType();
  const content = slot && <Content slot={slot} center={place === 'Center'} />;
  return (
    <View
      style={[
        styles.slot,
        styles[place],
        isLarge && !!slot?.text && place !== 'Center' && [styles.byNeed, apart[place]],
      ]}
    >
      {slot?.onPress ? (
        <Press
          // The same in every language, for tools that find the button by it.
          testID={`标题栏${place === 'Left' ? '左' : '右'}按钮`}
          label={slot.label || slot.text || t('Back')}
          onPress={slot.onPress}
          style={[styles.press, styles[`press${place}`]]}
        >
          {content}
        </Press>
      ) : (
        content
      )}
    </View>
  );
};

/** The bar at the top of a page: three slots, each a text or a picture, with or without an action. */
export const Nav = memo(({navs = {}, backgroundColor = colors.barGround}: NavProps) => (
  <View style={[styles.bar, {backgroundColor}]}>
    <Slot place="Left" slot={navs.Left} />
    <Slot place="Center" slot={navs.Center} />
    {isValidElement(navs.Right) ? (
      <View style={[styles.slot, styles.Right]}>{navs.Right}</View>
    ) : (
      <Slot place="Right" slot={navs.Right} />
    )}
  </View>
));

const side = 15;
/** Large words fill their slots to the edge. */
const apart = {Left: {marginRight: space.s}, Right: {marginLeft: space.s}};
const end = (alignItems: ViewStyle['alignItems']) => ({alignItems});

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    // Two lines of large type are higher.
    minHeight: size.titleBar + top,
    paddingTop: top,
    borderBottomWidth: 1,
    borderBottomColor: colors.barLine,
  },
  slot: {justifyContent: 'center'},
  Left: {flex: 2, paddingLeft: side, ...end('flex-start')},
  Center: {flex: 4, ...end('center')},
  Right: {flex: 2, paddingRight: side, ...end('flex-end')},
  // Large words would break in a quarter of the bar.
  byNeed: {flexGrow: 0, flexShrink: 0, flexBasis: 'auto', maxWidth: '40%'},
  press: {maxWidth: '100%'},
  pressLeft: end('flex-start'),
  pressCenter: end('center'),
  pressRight: end('flex-end'),
});
