import type {ReactNode} from 'react';
import {ScrollView, StyleSheet, View} from 'react-native';
import {usePictureSide} from './CodeReader';
import {margin, size, space} from './theme';
import {useLying} from './widgets';

interface ReaderPageProps {
  /** absent until the camera may be shown; its place is kept free */
  reader?: ReactNode;
  /** what to hold before the camera, or what the phone does with the code */
  children: ReactNode;
}

/** The camera in the middle of a page, and what is said about it below; beside it where the phone lies. */
export const ReaderPage = ({reader, children}: ReaderPageProps) => {
  const side = usePictureSide();
  const isLying = useLying();
  return (
    <ScrollView contentContainerStyle={[styles.page, isLying && styles.lying]}>
      <View style={{width: side, height: side}}>{reader}</View>
      <View style={isLying && styles.beside}>{children}</View>
    </ScrollView>
  );
};

const styles = StyleSheet.create({
  page: {
    alignItems: 'center',
    gap: space.xl,
    paddingTop: 100,
    paddingHorizontal: margin.page,
    paddingBottom: size.tabBarRoom,
  },
  lying: {flexGrow: 1, flexDirection: 'row', justifyContent: 'center', paddingTop: 0, paddingBottom: 0},
  beside: {flexShrink: 1},
});
