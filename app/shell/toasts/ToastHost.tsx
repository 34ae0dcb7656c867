import {Animated, Modal, StyleSheet, View} from 'react-native';
import {toasts} from '../../platform/toasts';
import type {OverlayToast} from '../../platform/toasts/types';
import {motion, size, space} from '../theme';
import {Note} from './Note';
import {useToastPlace} from './place';
import {ToastCenterText} from './ToastCenterText';
import {useToast} from './useToast';
import {Banner} from './WToast';

/** ms; shorter ones answer a press */
const ANSWER = 10_000;

/** It tells what runs, or has to be read. */
const isLasting = ({autoHide, visibilityTime = 0}: OverlayToast) => autoHide === false || visibilityTime > ANSWER;

interface ToastHostProps {
  /** It lies over the pages, and not in a window of its own. */
  isOnPages?: boolean;
}

/**
 * Draws all that is told to the user, in the line of the title and between the buttons there. One stands in the root of
 * the app, and one at the end of each window that covers it. Touches go through: whoever has pressed may press again.
 */
export const ToastHost = ({isOnPages = false}: ToastHostProps) => {
  const {toast, isShown, opacity} = useToast('overlay', motion.dialog);
  // It may take a while to read; work that runs lets no touch through, and takes its text away by itself.
  const isForReader = toast?.autoHide === false && !toast.props?.isModal;
  const {place: ofPage, box: measured} = useToastPlace(toast, !!toast && isLasting(toast));
  const place = [styles.place, styles[isOnPages ? (isForReader ? 'overFoot' : ofPage) : 'title']];

  const box = toast && <ToastCenterText {...toast} onPress={isForReader ? toasts.hide : undefined} />;
  return (
    <>
      <View style={place}>
        <Banner />
        {toast?.props?.isModal ? (
          // The page below takes no touches meanwhile. The back button takes the text away, but not the work.
          <Modal
            aria-label={toast.text1}
            transparent
            statusBarTranslucent
            animationType="fade"
            visible={isShown}
            onRequestClose={toasts.hide}
          >
            <View style={place}>{box}</View>
          </Modal>
        ) : (
          <Animated.View ref={measured} style={[isForReader ? styles.open : styles.closed, {opacity}]}>
            {box}
          </Animated.View>
        )}
      </View>
      <Note />
    </>
  );
};

const styles = StyleSheet.create({
  // Browsers know "box-none" in a style sheet only.
  place: {position: 'absolute', gap: space.xs, pointerEvents: 'box-none'},
  title: {top: size.statusBar, left: 60, right: 60},
  besideWords: {top: size.statusBar, left: 60, right: 100},
  bottom: {bottom: space.l, left: space.l, right: space.l},
  low: {bottom: size.tabBarRoom, left: space.l, right: space.l},
  // A button, and room around it.
  overFoot: {bottom: size.tabBarRoom + size.field + space.m, left: space.l, right: space.l},
  open: {pointerEvents: 'box-none'},
  closed: {pointerEvents: 'none'},
});
