/*
 * Frames the list of claimed nodes as a page with a title and a way back, and puts optional
 * controls below it. While Bluetooth is off, a notice takes the place of the whole page.
 */
import type {ReactNode} from 'react';
import {StyleSheet, View} from 'react-native';
import {useSelector} from 'react-redux';
import {size} from '../../../shell/theme';
import {BluetoothOff, ListFrame, Screen} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {MeshNodeList} from './MeshNodeList';
import type {MeshNodeListProps} from './props';

export interface MembersPageProps {
  navigation: NonNullable<MeshNodeListProps['navigation']> & {goBack(): void};
}

/**
 * `isClaimed` is left out because the page sets it itself, so a caller cannot turn this into a
 * list of scanned devices.
 */
interface Content extends MembersPageProps, Omit<MeshNodeListProps, 'isClaimed' | 'navigation'> {
  title: string;
  /** below the list, above the tab bar */
  children?: ReactNode;
}

/** A whole page for the members of the mesh. */
export const MembersPage = ({title, navigation, children, ...list}: Content) => {
  const isBluetoothOn = useSelector(({device}: RootState) => device.bluetoothEnabled);
  // This unmounts the list, so its ticks are lost and a new instance is made when Bluetooth
  // returns.
  if (!isBluetoothOn) return <BluetoothOff title={title} onBack={navigation.goBack} />;
  const nodes = <MeshNodeList isClaimed navigation={navigation} {...list} />;
  return (
    <Screen title={title} onBack={navigation.goBack}>
      {children ? (
        <ListFrame foot={<View style={styles.foot}>{children}</View>}>{nodes}</ListFrame>
      ) : (
        <View style={[styles.alone, styles.foot]}>{nodes}</View>
      )}
    </Screen>
  );
};

const styles = StyleSheet.create({foot: {paddingBottom: size.tabBarRoom}, alone: {flex: 1, minHeight: 0}});
