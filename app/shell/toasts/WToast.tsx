import {useEffect, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {toasts} from '../../platform/toasts';
import type {BannerToast} from '../../platform/toasts/types';
import {colors, motion, radius, size, space} from '../theme';
import {Text} from '../widgets/Text';

export interface BannerRequest extends Omit<BannerToast, 'text'> {
  data: string;
}

/** A short text on a bar at the edge of the window. */
export const WToast = {
  show: ({data, ...rest}: BannerRequest) => toasts.banner({text: data, ...rest}),
};

/** Draws the banners; it stands in the root of the app and in each dialog. */
export const BannerHost = () => {
  const [banner, setBanner] = useState<BannerToast>();
  useEffect(() => toasts.host({banner: setBanner}), []);
  useEffect(() => {
    if (!banner) return;
    const timer = setTimeout(() => setBanner(undefined), banner.duration ?? motion.toast);
    return () => clearTimeout(timer);
  }, [banner]);

  if (!banner) return null;
  return (
    <View
      role="alert"
      aria-live="polite"
      style={[styles.bar, places[banner.position ?? 'top'], {backgroundColor: banner.backgroundColor ?? colors.banner}]}
    >
      <Text kind="strong" color="white" align="center">
        {banner.text}
      </Text>
    </View>
  );
};

const places = StyleSheet.create({
  top: {top: size.statusBar + space.s},
  center: {top: '45%'},
  bottom: {bottom: size.tabBarRoom},
});

const styles = StyleSheet.create({
  bar: {
    position: 'absolute',
    left: space.m,
    right: space.m,
    zIndex: 1,
    paddingVertical: space.m,
    paddingHorizontal: space.l,
    borderRadius: radius.card,
    pointerEvents: 'none',
  },
});
