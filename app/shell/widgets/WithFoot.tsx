import type {ReactNode} from 'react';
import {ScrollView, StyleSheet, useWindowDimensions, View} from 'react-native';

/** Less than this is a phone that lies on its side; a tablet has more. */
const LOW = 500;

export const useLying = (): boolean => {
  const {width, height} = useWindowDimensions();
  return width > height && height < LOW;
};

interface WithFootProps {
  /** what can be done with the list */
  foot: ReactNode;
  /** the list, which scrolls by itself */
  children: ReactNode;
}

/** The foot stands below the list, and beside it where the phone lies: the list would have no room left. */
export const WithFoot = ({foot, children}: WithFootProps) => {
  const isLying = useLying();
  return (
    <View style={[styles.all, isLying && styles.lying]}>
      <View style={styles.list}>{children}</View>
      <ScrollView
        keyboardShouldPersistTaps="handled"
        style={isLying ? styles.beside : styles.below}
        contentContainerStyle={styles.foot}
      >
        {foot}
      </ScrollView>
    </View>
  );
};

const styles = StyleSheet.create({
  all: {flex: 1, minHeight: 0},
  lying: {flexDirection: 'row'},
  list: {flex: 1.4, minWidth: 0, minHeight: 0},
  below: {flexGrow: 0},
  beside: {flex: 1},
  foot: {flexGrow: 1, justifyContent: 'flex-end'},
});
