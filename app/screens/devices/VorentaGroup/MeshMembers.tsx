import {useRef, useState} from 'react';
import {useSelector} from 'react-redux';
import {getNodesInGroup} from '../../../common/groupQueries';
import type {MeshGroup} from '../../../common/records';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {viewOf} from '../../../mesh/runtime/view';
import {Message} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {say} from '../../../utils/say';
import {MeshNodeList, type MeshNodeListInstance, type MeshNodeListProps} from '../../nodes';
import {AddDialog, modelFilter} from './AddDialog';
import {candidatesOf, withNamePart} from './candidates';
import {emptyFace} from './faces';
import {MembersHead} from './MembersHead';

export interface MembersProps {
  group: MeshGroup;
  navigation: NonNullable<MeshNodeListProps['navigation']>;
  search: string;
  onClear(): void;
  /** the dialog with lights that may join */
  isAdding: boolean;
  setAdding(isAdding: boolean): void;
}

const nothing = () => undefined;

/** Members of the current mesh, told by the phone which group is theirs. */
export const MeshMembers = ({group, navigation, search, onClear, isAdding, setAdding}: MembersProps) => {
  const groups = useSelector((state: RootState) => viewOf(state).mesh?.b_screen_groups);
  const nodes = useSelector((state: RootState) => viewOf(state).nodesFetched);
  const connected = useSelector(({device}: RootState) => device.connected);
  const [model, setModel] = useState<number>();
  const [isJoining, setJoining] = useState(false);
  const candidateList = useRef<MeshNodeListInstance>(undefined);

  const members = getNodesInGroup({group, nodesFetched: nodes});
  const found = withNamePart(members, search);

  const add = () => {
    const list = candidateList.current;
    if (!list?.getSelectedLength()) return say('SelectAOrMore');
    setAdding(false);
    setJoining(true);
    void list.add2Group().finally(() => setJoining(false));
  };

  const connecting = nodes.length && !connected ? t('Connecting') : undefined;
  return (
    <>
      <MembersHead
        counts={[
          {label: t('All'), value: members.length},
          {label: t('CurrentMesh'), value: members.length},
        ]}
        busy={isJoining ? t('Adding') : connecting}
      />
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
          backgroundColor="white"
          cbAfterDel4Group={({isAllNodesRemoved}) => isAllNodesRemoved && setModel(undefined)}
          onLongPress={nothing}
        />
      ) : (
        <Message {...emptyFace(search, {onClear, onAdd: () => setAdding(true)})} />
      )}
      {isAdding && (
        <AddDialog filters={[modelFilter(model, setModel)]} onClose={() => setAdding(false)} onAdd={add}>
          <MeshNodeList
            key={model}
            refThis={(list) => {
              candidateList.current = list;
            }}
            isClaimed
            isNodesOut
            nodesInGroup={candidatesOf({nodes, groups: groups ?? [], group, model, isExclusive: config.mutexGroup})}
            group={group}
            keepSelected
            topCheckAllBox
            leftTypeRightName
            noHeader
            onLongPress={nothing}
          />
        </AddDialog>
      )}
    </>
  );
};
