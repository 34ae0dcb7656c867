/*
 * Draws the dialog in which a node's name is edited, and beside it the picker for what a remote
 * control steers. What is typed and chosen lives in the list's state and not here: a keystroke
 * goes through nameAfter into nodeName, and comes back through inputs. Saving therefore hands no
 * values over; the Save button and the keyboard's submit both end in the same call to the list.
 */
import {useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {nameLetters} from '../../../common/nameLetters';
import {nameAfter} from '../../../common/nodeName';
import {t} from '../../../configs/t';
import {Button, Dialog, Field} from '../../../shell/widgets';
import type {ListState} from '../list/context';
import {isRemote} from '../list/dialogs';
import type {NodeList} from '../list/instance';
import {BindTargetPicker} from './BindTargetPicker';
import {targetText} from './rowTexts';

export interface DialogsProps {
  nodeList: NodeList;
  inputs: ListState;
}

/** Gives a node its name, and a remote control the group that it steers. */
export const RenameDialog = ({nodeList: {list, context}, inputs}: DialogsProps) => {
  const {modalVisible, modalRemoteTarget, node2Edit, nodeName, remoteTarget} = inputs;
  // Kept here and not in the list's state, since the Save button alone shows it.
  const [isSaving, setSaving] = useState(false);
  const save = async () => {
    setSaving(true);
    // Awaited, so that the button stays busy until the list has finished saving and not merely
    // until it has begun.
    await list.saveEditDevice();
    setSaving(false);
  };
  return (
    <>
      <Dialog
        visible={modalVisible}
        size="narrow"
        height={240}
        title={t('ModifyName')}
        onClose={list.dismissModal}
        button={{label: t('Save'), onPress: save, busy: isSaving}}
      >
        {node2Edit && isRemote(context, node2Edit) && (
          <View style={styles.target}>
            <Button
              kind="small"
              label={remoteTarget ? targetText(remoteTarget) : t('Unbond')}
              onPress={list.openTargetPicker}
            />
          </View>
        )}
        <Field
          label={t('DeviceName')}
          value={nodeName}
          onChangeText={(typed) => context.own.set({nodeName: nameAfter(nodeName, typed)})}
          maxLength={nameLetters.device}
          onSubmitEditing={save}
        />
      </Dialog>
      <BindTargetPicker
        visible={modalRemoteTarget}
        context={context}
        chosen={remoteTarget}
        onClose={list.closeTargetPicker}
      />
    </>
  );
};

const styles = StyleSheet.create({target: {alignItems: 'center'}});
