import {type ReactNode, useMemo, useRef, useState} from 'react';
import {useSelector} from 'react-redux';
import {findGroupLater, getNodesInGroup} from '../../../common/groupQueries';
import {withNamePart} from '../../../common/nodeFilters';
import type {MeshGroup} from '../../../common/records';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {colors} from '../../../shell/theme';
import {Message} from '../../../shell/widgets';
import {countOfGroup} from '../../../store/groupCount';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import {say} from '../../../utils/say';
import {MeshNodeList, type MeshNodeListInstance, type MeshNodeListProps} from '../../nodes';
import {AddDialog, modelFilter} from './AddDialog';
import {candidatesOf} from './candidates';
import {emptyFace, noCandidates} from './faces';
import {MembersFrame} from './MembersFrame';

export interface MembersProps {
  group: MeshGroup;
  navigation: NonNullable<MeshNodeListProps['navigation']>;
  search: string;
  /** where that is typed */
  tools: ReactNode;
  onClear(): void;
  /** the dialog with lights that may join */
  isAdding: boolean;
  setAdding(isAdding: boolean): void;
  /** lights are joining or leaving */
  isBusy: boolean;
  setBusy(isBusy: boolean): void;
}

const nothing = () => undefined;

/**
 * MACs of those that have not joined in the last run; they are ticked again if they are still here. Users leave the page
 * while it goes on, and it closes where Bluetooth is switched off.
 */
let left: {group: MeshGroup; macs: readonly string[]} | undefined;

/** Members of the current mesh, told by the phone which group is theirs. */
export const MeshMembers = (props: MembersProps) => {
  const {group, navigation, search, tools, isAdding, setAdding, isBusy, setBusy} = props;
  const groups = useSelector((state: RootState) => viewOf(state).mesh?.b_screen_groups);
  const nodes = useSelector((state: RootState) => viewOf(state).nodesFetched);
  const connected = useSelector(({device}: RootState) => device.connected);
  const [model, setModel] = useState<number>();
  const candidateList = useRef<MeshNodeListInstance>(undefined);
  const macsLeft = left && findGroupLater([left.group], group) ? left.macs : [];
  const candidates = candidatesOf({nodes, groups: groups ?? [], group, model, isExclusive: config.mutexGroup});

  const members = useMemo(() => getNodesInGroup({group, nodesFetched: nodes}), [group, nodes]);
  const total = useSelector((state: RootState) => countOfGroup(state, group, members.length));
  const found = useMemo(() => withNamePart(members, search), [members, search]);

  const add = () => {
    const list = candidateList.current;
    // Some may have been ticked and then filtered away, or have joined another group.
    for (const node of list?.getSelected() ?? []) {
      if (!candidates.some(({m}) => m === node.m)) list?.onCheckBox(node);
    }
    if (!list?.getSelectedLength()) return say('SelectAOrMore');
    setAdding(false);
    setBusy(true);
    void list.add2Group().finally(() => {
      left = {group, macs: list.getSelected().map(({m}) => m)};
      setBusy(false);
    });
  };

  const close = () => {
    left = undefined;
    setAdding(false);
  };
  const filter = (next?: number) => {
    left = undefined;
    setModel(next);
  };

  const whyNone = noCandidates(nodes.length > 0, model !== undefined);
  const connecting = nodes.length && !connected ? t('Connecting') : undefined;
  return (
    <>
      <MembersFrame
        tools={tools}
        counts={[
          {label: t('All'), value: total},
          {label: t('CurrentMesh'), value: members.length},
        ]}
        busy={isBusy ? t('Adding') : connecting}
      >
        {found.length ? (
          <MeshNodeList
            isClaimed
            navigation={navigation}
            nodesInGroup={found}
            group={group}
            noHeader
            noCheckBox
            showMeshAddress
            isSwipeRightDel4Group
            backgroundColor={colors.surface}
            cbAfterDel4Group={({isAllNodesRemoved}) => isAllNodesRemoved && setModel(undefined)}
            onLongPress={nothing}
          />
        ) : (
          <Message {...emptyFace(props)} />
        )}
      </MembersFrame>
      {isAdding && (
        <AddDialog
          group={group}
          areAllTaken={!candidates.length && !whyNone}
          filters={[modelFilter(model, filter)]}
          onClose={close}
          onAdd={add}
        >
          {candidates.length ? (
            <MeshNodeList
              key={model}
              refThis={(list) => {
                candidateList.current = list;
              }}
              isClaimed
              isNodesOut
              nodesInGroup={candidates}
              group={group}
              initMultiSelected={candidates.filter(({m}) => macsLeft.includes(m))}
              keepSelected
              topCheckAllBox
              leftTypeRightName
              noHeader
              onLongPress={nothing}
            />
          ) : (
            <Message {...whyNone} />
          )}
        </AddDialog>
      )}
    </>
  );
};
