import {useState} from 'react';
import {useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {tellUntold} from '../../../cloud/untoldFailure';
import {nameLetters} from '../../../common/nameLetters';
import {refusesEdits} from '../../../common/readOnlyMesh';
import {refusalOfGroupName, saveNewGroup} from '../../../common/saveNewGroup';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {Dialog, Field, Icon} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {eventEmitter} from '../../../utils/eventEmitter';
import {genNewGroupName} from '../../../utils/localisedNames';
import {refuse, say} from '../../../utils/say';
import {homeState} from '../shared/homeState';
import {readGroups} from '../shared/serverReads';

/** of the numbers that are tried for a new name */
const MOST_GROUPS = {cloud: 100, local: 8};

interface NewGroupDialogProps {
  onClose(): void;
  /** The group is there; `isListed` unless the server has not told of it. */
  onAdded(isListed: boolean): void;
}

export const NewGroupDialog = ({onClose, onAdded}: NewGroupDialogProps) => {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const [isRunning, setRunning] = useState(false);
  const [name, setName] = useState(() => {
    const {groups, isCloudLogin} = homeState(getState());
    const groupsNumberMax = isCloudLogin ? MOST_GROUPS.cloud : MOST_GROUPS.local;
    return genNewGroupName({config, groupsFetched: groups, groupsNumberMax});
  });

  const finish = (isListed = true) => {
    onClose();
    onAdded(isListed);
  };
  const save = () => {
    const {mesh, groups, isCloudLogin, meshModule} = homeState(getState());
    const groupName = name.trim();
    if (refusesEdits(mesh, isCloudLogin)) return;
    const refusal = refusalOfGroupName(groupName, groups);
    if (refusal) return refuse(refusal, groupName || undefined);
    if (!isCloudLogin) {
      const isMade = saveNewGroup({newGroupName: groupName, actions, config, groupsFetched: groups, meshModule});
      return isMade ? finish() : undefined;
    }
    say('AddingNewGroup');
    setRunning(true);
    actions.createOneGroup({
      groupName,
      // Whoever read that it was added, and saw no group, would add it again.
      resolved: () =>
        readGroups(actions)
          .then(
            () => true,
            () => false,
          )
          .then((isListed) => {
            // In a long list the new group comes where nobody looks.
            say('AddSuccess', {about: groupName});
            finish(isListed);
          }),
      rejected: (failure) => {
        setRunning(false);
        tellUntold(failure);
        // It may be there all the same, as an answer was lost or another phone has made it.
        eventEmitter.emit('ReportsMissed', {toleratedMs: 0});
      },
    });
  };

  return (
    <Dialog
      visible
      size="narrow"
      height={240}
      title={t('GroupName')}
      onClose={onClose}
      button={{label: t('Confirm'), onPress: save, busy: isRunning}}
    >
      <Field
        label={t('Name')}
        value={name}
        onChangeText={setName}
        maxLength={nameLetters.group}
        autoFocus
        selectTextOnFocus
        onSubmitEditing={save}
        right={<Icon name="pencil-outline" color="soft" />}
      />
    </Dialog>
  );
};
