/*
 * Shows the note that the store hands to its window, as a card in the centre of its parent.
 * `useToast` gives the text together with the opacity that fades it.
 */
import {Animated, StyleSheet, View} from 'react-native';
import {colors, motion, radius} from '../theme';
import {Text} from '../widgets/Text';
import {useToast} from './useToast';

/** The short note in the middle of the window, raised through the store. */
export const Note = () => {
  const {toast, opacity} = useToast('note', motion.note);
  // Null until the first note comes, and again once the last has faded out.
  if (!toast) return null;
  return (
    <Animated.View style={[styles.place, {opacity}]}>
      <View role="alert" aria-live="polite" style={styles.box}>
        <Text color="white" align="center" style={styles.text}>
          {toast.text}
        </Text>
      </View>
    </Animated.View>
  );
};

/**
 * `place` fills the whole parent, and without 'none' would take the touches meant for what lies
 * below.
 */
const styles = StyleSheet.create({
  place: {
    position: 'absolute',
    top: 0,
    right: 0,
    bottom: 0,
    left: 0,
    alignItems: 'center',
    justifyContent: 'center',
    pointerEvents: 'none',
  },
  box: {
    width: '70%',
    minHeight: 60,
    justifyContent: 'center',
    padding: 12,
    borderRadius: radius.card,
    backgroundColor: colors.note,
  },
  text: {fontSize: 16, lineHeight: 24},
});
