import {useMemo} from 'react';
import {useSelector} from 'react-redux';
import {getLightsInMeshs} from '../../../common/nodeFilters';
import type {MeshConfig} from '../../../common/records';
import {cloudFlags} from '../../../store/cloudFlags';
import {currentMesh, validMeshes} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {useShownValue} from '../shared/useShownValue';
import type {LightQuery} from './lightQuery';

const none: MeshConfig[] = [];

/** All meshes of the account under cloud control, else the one that the phone is in. */
function meshesShown(state: RootState): MeshConfig[] {
  const {isCloudLogin, isCloudCtrl} = cloudFlags(state);
  if (isCloudCtrl) return validMeshes(state.device.ndata, {...state.device, isCloudLogin});
  const mesh = currentMesh(state.device);
  return mesh ? [mesh] : [];
}

/** Reports of groups come many times a second, and change nothing for the lights. */
const haveSameLights = (some: MeshConfig[], others: MeshConfig[]) =>
  some.length === others.length &&
  some.every((mesh, place) => {
    const other = others[place];
    return mesh.b_virtual_screens === other.b_virtual_screens && mesh.c_client_config === other.c_client_config;
  });

/** What the phone knows of the lights by itself: it is there before any server or lamp has answered. */
export function useStoredLights({meshName, groupName, status, name}: LightQuery, isShown: boolean) {
  const meshs = useShownValue(isShown, meshesShown, none, groupName ? undefined : haveSameLights);
  const nodesOnline = useSelector(({device}: RootState) => (status ? device.meshOnline : undefined));
  const all = useMemo(() => getLightsInMeshs({meshs}), [meshs]);
  const found = useMemo(
    () =>
      meshName || groupName || status || name
        ? getLightsInMeshs({meshs, meshName, groupName, lightStatus: status, nodesOnline, lightName: name})
        : all,
    [all, meshs, meshName, groupName, status, nodesOnline, name],
  );
  return {all, found};
}
