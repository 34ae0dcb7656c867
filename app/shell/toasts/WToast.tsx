/*
 * Sends banners to the store and draws those that come back. `WToast.show` can be called from
 * anywhere, as it needs no component; `Banner` has to be mounted to show the text, which it gets
 * through `useToast`.
 */
import {Animated, StyleSheet} from 'react-native';
import {toasts} from '../../platform/toasts';
import type {BannerToast} from '../../platform/toasts/types';
import {colors, motion, radius, size, space} from '../theme';
import {Text} from '../widgets/Text';
import {useToast} from './useToast';

/**
 * Callers give the text as `data`; the store knows it as `text`.
 */
interface BannerRequest extends Omit<BannerToast, 'text'> {
  data: string;
}

/** A short text that counts, or says what others have done. */
export const WToast = {
  show: ({data, ...rest}: BannerRequest) => toasts.banner({text: data, ...rest}),
};

export const Banner = () => {
  const {toast, opacity} = useToast('banner', motion.dialog);
  // The toast stays set while it fades, so the bar keeps its text until then.
  if (!toast) return null;
  const {text, backgroundColor = colors.banner} = toast;
  return (
    <Animated.View role="alert" aria-live="polite" style={[styles.bar, {backgroundColor, opacity}]}>
      <Text kind="strong" color="white" align="center">
        {text}
      </Text>
    </Animated.View>
  );
};

const styles = StyleSheet.create({
  bar: {
    minHeight: size.titleBar,
    justifyContent: 'center',
    paddingVertical: space.xs,
    paddingHorizontal: space.l,
    borderRadius: radius.card,
    pointerEvents: 'none',
  },
});
