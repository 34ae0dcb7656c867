/*
 * Shows the lamps of the mesh in a dialog and writes each choice to the store at once, where the
 * highlighted row is read from. "Apply" therefore only closes, while closing in another way first
 * puts back the lamp that was selected when the dialog was opened.
 */
import {useRef} from 'react';
import {StyleSheet, View} from 'react-native';
import {useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import type {MeshNode} from '../../../common/records';
import {t} from '../../../configs/t';
import {margin} from '../../../shell/theme';
import {Button, Dialog, Icon, StatusDot} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {MeshNodeList, type MeshNodeListInstance, type MeshNodeListProps} from '../../nodes';

const pictures = {
  iconOnline: <StatusDot status="online" />,
  iconOffline: <StatusDot status="offline" />,
  iconOn: <Icon name="lightbulb" />,
  iconOff: <Icon name="lightbulb-outline" />,
};

/** Chooses one lamp. Closed without "Apply" it leaves the choice as it was. */
export const NodeDialog = ({navigation, onClose}: Pick<MeshNodeListProps, 'navigation'> & {onClose(): void}) => {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const nodeSelected = useSelector(({device}: RootState) => device.nodeSelected);
  // The reference keeps the value of the first drawing, whatever is selected later. The dialog has
  // to be mounted anew for each opening, or it would put back an older choice.
  const before = useRef(getState().device.nodeSelected);
  const list = useRef<MeshNodeListInstance>(undefined);

  const close = () => {
    // The old choice goes back before onClose, while the dialog is still there.
    actions.selectMeshNode(before.current);
    onClose();
  };
  return (
    <Dialog visible isList size="tall" title={t('SelectOneDevice')} onClose={close}>
      <MeshNodeList
        isClaimed
        navigation={navigation}
        refThis={(made) => {
          list.current = made;
        }}
        nodeHighlighted={nodeSelected ?? null}
        onPressRadio={(node) => {
          // Where lamps can, it shows which one it is.
          list.current?.changePowerOffOn(node);
          // The store changes before "Apply", so whatever else reads nodeSelected follows each tap
          // too.
          actions.selectMeshNode(node as MeshNode);
        }}
        {...pictures}
      />
      <View style={styles.button}>
        <Button wide label={t('Apply')} onPress={onClose} />
      </View>
    </Dialog>
  );
};

const styles = StyleSheet.create({button: {padding: margin.card}});
