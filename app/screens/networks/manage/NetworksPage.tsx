/*
 * Lists the user's networks from the store and leaves each row to the caller's `draw`. The caller
 * also passes the result of `useNetworks`, whose dialog is drawn here and opened by the button of
 * an empty list.
 */
import type {ReactElement} from 'react';
import {StyleSheet, View} from 'react-native';
import {shallowEqual, useSelector} from 'react-redux';
import type {MeshConfig} from '../../../common/records';
import {t} from '../../../configs/t';
import {margin} from '../../../shell/theme';
import {List, type NavSlot, Screen} from '../../../shell/widgets';
import {usersMeshes} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import type {useNetworks} from './useNetworks';

interface NetworksPageProps {
  networks: ReturnType<typeof useNetworks>;
  right?: NavSlot;
  onBack(): void;
  draw(mesh: MeshConfig): ReactElement;
}

/** The networks of the user, one below the other. */
export const NetworksPage = ({networks, right, onBack, draw}: NetworksPageProps) => {
  // Compared item by item: a new array holding the same meshes in the same order does not draw the
  // page again.
  const meshs = useSelector(({device}: RootState) => usersMeshes(device), shallowEqual);
  return (
    <Screen title={t('MeshList')} onBack={onBack} right={right}>
      <List
        rows
        underTabBar
        items={meshs}
        keyOf={({id}) => String(id)}
        draw={draw}
        ListHeaderComponent={<View style={styles.top} />}
        empty={{picture: 'man-add-mesh', button: {label: t('AddMesh'), onPress: networks.showModalCreateMeshName}}}
      />
      {networks.dialog}
    </Screen>
  );
};

const styles = StyleSheet.create({top: {height: margin.page}});
