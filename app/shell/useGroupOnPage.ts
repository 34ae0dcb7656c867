import {useEffect, useRef} from 'react';
import {useSelector} from 'react-redux';
import {findGroupLater} from '../common/groupQueries';
import {networkKey} from '../common/networkKey';
import type {MeshGroup} from '../common/records';
import {currentMesh} from '../store/device/meshes';
import type {RootState} from '../store/rootReducer';
import {say} from '../utils/say';

export interface GroupPage {
  goBack(): void;
  isFocused(): boolean;
  addListener(event: 'focus', handler: () => void): () => void;
}

/** to read what has become of the group */
const TOLD_MS = 4000;

/**
 * The group that a page is about, as the mesh has it now. Should another phone delete it, the user reads so and the page
 * closes. `isOver` is for the page to set before it deletes the group itself.
 */
export function useGroupOnPage(first: () => MeshGroup, navigation: GroupPage) {
  const groups = useSelector(({device}: RootState) => currentMesh(device)?.b_screen_groups);
  const network = useSelector(({device}: RootState) => {
    const mesh = currentMesh(device);
    return mesh && networkKey(mesh);
  });
  const held = useRef<MeshGroup>(undefined);
  const home = useRef<string>(undefined);
  const isOver = useRef(false);
  const before = held.current ?? first();
  const found = findGroupLater(groups, before);
  held.current = found ?? before;
  if (found) home.current = network;
  // In another network it was never there.
  const isGone = !found && home.current !== undefined && home.current === network;
  useEffect(() => {
    if (!isGone || isOver.current) return undefined;
    const close = () => {
      isOver.current = true;
      say('GroupDeletedElsewhere', {about: held.current?.name, isError: true, ms: TOLD_MS});
      navigation.goBack();
    };
    // Another page may lie on top.
    return navigation.isFocused() ? close() : navigation.addListener('focus', close);
  }, [isGone, navigation]);
  return {group: held.current, held: held as {current: MeshGroup}, isOver};
}
