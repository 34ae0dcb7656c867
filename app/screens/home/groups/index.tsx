// The groups of the current mesh, a card each: switched and dimmed as one, and the way to their channels and members.

import {useDeferredValue, useMemo, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {shallowEqual, useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import type {LightState} from '../../../common/lightState';
import type {MeshGroup} from '../../../common/records';
import {t} from '../../../configs/t';
import {StaleNotice} from '../../../shell/StaleNotice';
import {margin} from '../../../shell/theme';
import {useAskingLamps, useWatchedRows} from '../../../shell/useLamps';
import {ActivityIndicatorModal, IconButton, List, ListFrame, SearchField} from '../../../shell/widgets';
import {cloudFlags} from '../../../store/cloudFlags';
import {currentMesh} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {ChannelsDialog} from '../shared/ChannelsDialog';
import {queueOf} from '../shared/queue';
import {sumLimitOf} from '../shared/sumLimit';
import {useDrawnWhenShown} from '../shared/useDrawnWhenShown';
import {useNewRecords} from '../shared/useNewRecords';
import {createWishes} from '../shared/wishes';
import {GroupCard, useGroupState} from './GroupCard';
import {createGroupControl} from './groupControl';
import {findGroup, getGroupsShowing, keyOfGroup} from './groupsShown';
import {roomOf} from './localMembers';
import {NewGroupDialog} from './NewGroupDialog';

interface GroupsPageProps {
  navigation: {navigate(route: string, parameters?: object): void};
  /** Reads everything of the server again. */
  onRefresh(): void;
  /**
   * Shows the list as refreshing, as asking the lamps does too, and the stale notice as loading.
   */
  isReading?: boolean;
  /** That could not be read: the groups are what the phone has stored. */
  hasFailed?: boolean;
  /** false while the home shows another of its pages */
  isShown?: boolean;
}

/** The search outlives the page, which the home may make anew. */
const kept = {search: ''};

/**
 * One shared array for a missing mesh. A new `[]` from the selector would differ at each call, so
 * the page would redraw at every change of the store and filter its groups anew.
 */
const none: readonly MeshGroup[] = [];

export const GroupsPage = ({navigation, onRefresh, isReading = false, hasFailed, isShown = true}: GroupsPageProps) => {
  const actions = useActions();
  const store = useStore<RootState>();
  const {getState} = store;
  // `shallowEqual` compares the flags one by one, so a new object with the same flags does not
  // redraw the page.
  const {isCloudLogin, isCloudCtrl} = useSelector(cloudFlags, shallowEqual);
  // Without a mesh that has a `sn`, the head with its search and add button and the foot are left
  // out; the list is still drawn.
  const hasMesh = useSelector(({device}: RootState) => !!currentMesh(device)?.sn);
  const groups = useSelector(({device}: RootState) => currentMesh(device)?.b_screen_groups ?? none);
  const [text, setText] = useState(kept.search);
  // Writes the text twice: into `kept` for a page made anew, which starts from it, and into the
  // state, without which nothing would be redrawn.
  const search = (next: string) => {
    kept.search = next;
    setText(next);
  };
  const [isAdding, setAdding] = useState(false);
  const [isWaiting, setWaiting] = useState(false);
  const [openKey, setOpenKey] = useState<string>();

  // The field shows each letter at once while the filtering may lag behind in a less urgent draw.
  // Trimming comes first, so blanks alone count as no search and show all groups.
  const groupName = useDeferredValue(text.trim());
  const shown = useMemo(
    () => getGroupsShowing({groupName, groupsWithoutAll: groups.filter((group) => !group.is_all_group)}),
    [groups, groupName],
  );

  // Made once for the life of the page, because cards and dialog must share the same `wishes`: a
  // new set at each draw would lose what still waits. The functions inside therefore keep the
  // `actions` and `navigation` of the first draw and get at current records through `getState`.
  const [{wishes, control, open, edit}] = useState(() => {
    const wishes = createWishes<LightState>(queueOf(store));
    const control = createGroupControl({getState, actions, wishes});
    return {
      wishes,
      control,
      // The dialog opens only after an earlier command for the group has settled, with the waiting
      // sign shown meanwhile if need be. A group that has gone or has no members gives undefined,
      // which leaves the dialog closed.
      async open(group: MeshGroup) {
        const ready = await control.open(group, setWaiting);
        setOpenKey(ready && keyOfGroup(ready));
      },
      // The group is selected in the store before the route opens, and also goes along as a
      // parameter.
      edit(group: MeshGroup) {
        actions.selectMeshGroup(group);
        navigation.navigate('VorentaGroup', {group});
      },
    };
  });
  useNewRecords(wishes);
  // State holds only the key, and the record is looked up at each draw. The dialog so follows
  // changes of the group, and disappears when the group does.
  const opened = openKey === undefined ? undefined : findGroup(groups, openKey);
  const openedState = useGroupState(opened, isCloudCtrl);
  const add = () => setAdding(true);
  const {isAsking, askLamps} = useAskingLamps();
  const watchRows = useWatchedRows(isCloudCtrl || !isShown);
  // Lamps are asked directly unless control goes through the server, and the server is read
  // whenever there is a login. Someone logged in who controls locally gets both.
  const refresh = () => {
    wishes.forgetFailures();
    if (!isCloudCtrl) askLamps();
    if (isCloudLogin) onRefresh();
  };

  return useDrawnWhenShown(isShown, () => (
    <>
      <ListFrame
        head={
          hasMesh && (
            <View style={styles.search}>
              <SearchField label={t('PleaseEnterGroupName')} value={text} onChange={search} />
              <IconButton
                // The empty page has a main button of its own.
                kind={shown.length || groupName ? 'filled' : 'outlined'}
                icon="plus"
                label={t('AddGroup')}
                onPress={add}
              />
            </View>
          )
        }
        foot={hasMesh && <StaleNotice hasFailed={hasFailed} onRefresh={refresh} isLoading={isReading} />}
      >
        <List
          items={shown}
          keyOf={keyOfGroup}
          draw={(group) => <GroupCard {...{group, wishes, control, isCloudCtrl}} onOpen={edit} onChannels={open} />}
          onSeen={(cards) => watchRows(cards.map((group) => roomOf(group, getState)))}
          refreshing={isReading || isAsking}
          onRefresh={refresh}
          hasRefreshButton={hasFailed}
          empty={
            groupName
              ? {title: `${t('Group')}: 0`, text: groupName, button: {label: t('Clear'), onPress: () => search('')}}
              : {picture: 'add-group', button: {label: t('AddGroup'), onPress: add}}
          }
        />
      </ListFrame>
      {isAdding && (
        <NewGroupDialog
          onClose={() => setAdding(false)}
          onAdded={(isListed) => {
            // An old search text could hide the group just added, so it is cleared first. The
            // server is read again only if the group is not listed yet; `onRefresh` is called
            // directly, which leaves noted failures and the lamps alone.
            search('');
            if (!isListed) onRefresh();
          }}
        />
      )}
      <ActivityIndicatorModal visible={isWaiting} text={t('Waiting')} />
      {opened && (
        <ChannelsDialog
          name={opened.name}
          known={openedState}
          wishes={wishes}
          wishKey={keyOfGroup(opened)}
          limit={sumLimitOf(opened, isCloudCtrl)}
          adjust={(changes, isStep) => control.adjust(opened, changes, isStep)}
          onClose={(transitionMs) => {
            // The dialog goes away at once, and the keeping runs on behind it: waiting changes are
            // sent first, then the transition time as part of the configuration. Undefined means
            // that nothing is to be kept.
            setOpenKey(undefined);
            if (transitionMs !== undefined) void control.keep(opened, transitionMs);
          }}
        />
      )}
    </>
  ));
};

const styles = StyleSheet.create({
  search: {flexDirection: 'row', gap: 10, paddingHorizontal: margin.page, paddingBottom: 10},
});
