/*
 * Holds the dialogs of the group page for choosing an icon, adding devices and moving a member to
 * another group. Each is visible as long as it is mounted, so the page opens one by drawing it and
 * takes it away on onClose. Choices go back through callbacks; only the adding is started here,
 * through the list that knows what is selected.
 */
import {useRef, useState} from 'react';
import {groupIcons} from '../../../common/groupIcons';
import type {MeshGroup, MeshNode} from '../../../common/records';
import {t} from '../../../configs/t';
import {groupIcon} from '../../../shell/groupGlyphs';
import {Dialog} from '../../../shell/widgets';
import {ChoiceDialog} from '../../../shell/widgets/ChoiceDialog';
import {MeshNodeList, type MeshNodeListInstance, type MeshNodeListProps} from '../../nodes';

interface IconDialogProps {
  icon: string;
  onChoose(icon: string): void;
  onClose(): void;
}

/**
 * The name of an icon serves three times: as key of the option, as key of its text, and as the
 * location_image its glyph is found by.
 */
export const IconDialog = ({icon, onChoose, onClose}: IconDialogProps) => (
  <ChoiceDialog
    visible
    title={t('SelectOneIcon')}
    options={groupIcons.map(({name}) => ({
      key: name as string,
      label: t(name),
      icon: groupIcon({location_image: name}),
    }))}
    chosen={icon}
    onChoose={onChoose}
    onClose={onClose}
  />
);

interface AddDialogProps extends Pick<MeshNodeListProps, 'navigation'> {
  group: MeshGroup;
  /** who can join */
  nodes: readonly MeshNode[];
  onClose(): void;
}

export const AddDialog = ({group, nodes, navigation, onClose}: AddDialogProps) => {
  // The selection lives inside the list, so the dialog needs its instance to start the adding.
  const list = useRef<MeshNodeListInstance>(undefined);
  const add = () => {
    // Has to come before onClose, which may take the list away. The dialog closes without waiting
    // for the result.
    void list.current?.add2Group();
    onClose();
  };
  return (
    <Dialog
      visible
      isList
      size="tall"
      title={t('AddDevices')}
      onClose={onClose}
      button={{label: t('Add'), onPress: add, disabled: !nodes.length}}
    >
      <MeshNodeList
        isClaimed
        isNodesOut
        keepSelected
        group={group}
        nodesInGroup={nodes}
        navigation={navigation}
        refThis={(made) => {
          list.current = made;
        }}
      />
    </Dialog>
  );
};

interface MoveDialogProps {
  targets: readonly MeshGroup[];
  /** the one chosen last */
  first: string | undefined;
  /**
   * Gets undefined if no target bears the chosen name, as with an empty list.
   */
  onApply(target: MeshGroup | undefined): void;
  onClose(): void;
}

export const MoveDialog = ({targets, first, onApply, onClose}: MoveDialogProps) => {
  // The group chosen last may be gone or no longer allowed; then the first target is chosen. It is
  // worked out on mounting only, so targets that change later leave the choice alone.
  const [name, setName] = useState((targets.find((group) => group.name === first) ?? targets[0])?.name);
  return (
    <ChoiceDialog
      visible
      title={t('MoveToAnotherGroup')}
      options={targets.map((group) => ({key: group.name, label: group.name, icon: groupIcon(group)}))}
      chosen={name}
      onChoose={setName}
      onClose={onClose}
      button={{label: t('Apply'), onPress: () => onApply(targets.find((group) => group.name === name))}}
    />
  );
};
