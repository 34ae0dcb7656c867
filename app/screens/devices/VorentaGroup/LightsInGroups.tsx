import {useMemo} from 'react';
import {shallowEqual, useSelector} from 'react-redux';
import {findSameGroup} from '../../../common/groupQueries';
import {isValid, nodesOf} from '../../../common/nodeStatus';
import type {MeshConfig, MeshGroup} from '../../../common/records';
import {size} from '../../../shell/theme';
import {List, Row, Text} from '../../../shell/widgets';
import {cloudFlags} from '../../../store/cloudFlags';
import {currentMesh, validMeshes} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {lampsOf} from './candidates';

const membersIn = (mesh: MeshConfig, own: MeshGroup) =>
  mesh.b_screen_groups
    .filter((group) => !group.is_all_group && group !== findSameGroup(mesh.b_screen_groups, own))
    .flatMap((group) =>
      lampsOf(group, nodesOf(mesh).filter(isValid)).map(({m, n}) => ({
        mac: m,
        name: n,
        groupName: group.name,
        network: mesh.c_client_config.name,
      })),
    );

export interface Whereabouts {
  /** that lights are to join */
  group: MeshGroup;
  /** in all networks, else in the current one */
  isEverywhere?: boolean;
}

export function useLightsInGroups({group, isEverywhere}: Whereabouts) {
  const meshes = useSelector((state: RootState) => {
    const {device} = state;
    const mesh = currentMesh(device);
    if (!isEverywhere) return mesh ? [mesh] : [];
    return validMeshes(device.ndata, {...device, isCloudLogin: cloudFlags(state).isCloudLogin});
  }, shallowEqual);
  return useMemo(() => meshes.flatMap((mesh) => membersIn(mesh, group)), [meshes, group]);
}

interface LightsInGroupsProps extends Pick<Whereabouts, 'isEverywhere'> {
  lights: ReturnType<typeof useLightsInGroups>;
  /** said above them */
  title?: string;
}

/** One that is to move has to leave its own group first, so this tells which that is. */
export const LightsInGroups = ({lights, title, isEverywhere}: LightsInGroupsProps) => (
  <List
    items={lights}
    keyOf={({mac, groupName}) => `${mac} ${groupName}`}
    ListHeaderComponent={
      title ? (
        <Text kind="message" align="center" role="heading">
          {title}
        </Text>
      ) : undefined
    }
    draw={({name, groupName, network}) => (
      <Row
        ground="apart"
        minHeight={size.deviceRow}
        label={name}
        note={isEverywhere ? network : undefined}
        value={groupName}
      />
    )}
    // Rows that cannot be pressed are scrolled by keyboard all the same.
    tabIndex={0}
    empty={{title}}
  />
);
