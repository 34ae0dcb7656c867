import {useEffect, useRef, useState} from 'react';
import {Animated, StyleSheet} from 'react-native';
import {config} from '../../configs/config';
import {toasts} from '../../platform/toasts';
import type {OverlayToast} from '../../platform/toasts/types';
import {motion} from '../theme';
import {useNativeDriver} from '../widgets/motion';
import {ToastCenterText} from './ToastCenterText';

export interface ToastHostProps {
  /** points above it */
  top?: number;
  /** below one that stays until it is read, which would be in the way at the top */
  bottom?: number;
}

const layouts = {centerText: ToastCenterText};

/**
 * Draws the toasts that `toasts.show` asks for. One stands in the root of the app, and one at the end of each dialog,
 * since a dialog's window covers the root: the newest host draws.
 */
export const ToastHost = ({top = config.toastTopOffset, bottom}: ToastHostProps) => {
  const [toast, setToast] = useState<OverlayToast>();
  const [visible, setVisible] = useState(false);
  const opacity = useRef(new Animated.Value(0)).current;

  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    let shown: {toast: OverlayToast; until: number} | undefined;
    const fade = (toValue: number, then?: () => void) =>
      Animated.timing(opacity, {toValue, duration: motion.dialog, useNativeDriver}).start(
        ({finished}) => finished && then?.(),
      );
    const hide = () => {
      clearTimeout(timer);
      shown = undefined;
      setVisible(false);
      fade(0, () => setToast(undefined));
    };
    const end = toasts.host({
      overlay: (next) => {
        if (!next) return hide();
        clearTimeout(timer);
        const time = next.visibilityTime ?? motion.toast;
        const stays = next.autoHide === false;
        shown = {toast: next, until: stays ? Number.POSITIVE_INFINITY : Date.now() + time};
        setToast(next);
        setVisible(true);
        fade(1);
        if (!stays) timer = setTimeout(hide, time);
      },
    });
    return () => {
      clearTimeout(timer);
      end();
      // The dialog has closed under its toast: the next host shows it for the rest of its time.
      const rest = shown ? shown.until - Date.now() : 0;
      if (shown && rest > 0) {
        toasts.show(Number.isFinite(rest) ? {...shown.toast, visibilityTime: rest} : shown.toast);
      }
    };
  }, [opacity]);

  if (!toast) return null;
  const Layout = layouts[toast.type];
  // What went wrong may take a while to read; work that runs takes its text away by itself.
  const isForReader = toast.autoHide === false && toast.props?.infoType === 'error';
  const place = isForReader && bottom !== undefined ? {bottom} : {top};
  return (
    <Animated.View style={[styles.place, isForReader ? styles.open : styles.closed, place, {opacity}]}>
      <Layout {...toast} isVisible={visible} position="top" onPress={isForReader ? toasts.hide : undefined} />
    </Animated.View>
  );
};

const styles = StyleSheet.create({
  place: {position: 'absolute', left: 0, right: 0},
  // Browsers know "box-none" in a style sheet only.
  open: {pointerEvents: 'box-none'},
  closed: {pointerEvents: 'none'},
});
