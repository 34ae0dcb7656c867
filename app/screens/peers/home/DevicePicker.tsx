/*
 * Shows the mesh nodes in a dialog and lets the user choose one. Each press writes to the store at
 * once, so the dialog works on the live selection and has to put the earlier node back when it is
 * closed without "Apply". The parent gets no node, only whether the choice differs, and reads the
 * node itself from the store.
 */
import {useRef} from 'react';
import {useWindowDimensions} from 'react-native';
import {useSelector} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import type {MeshNode} from '../../../common/records';
import {t} from '../../../configs/t';
import {Dialog} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {MeshNodeList, type MeshNodeListInstance} from '../../nodes';

interface DevicePickerProps {
  /** Called with whether another device was chosen. */
  onClose(isOther: boolean): void;
}

/** Each device that is pressed makes itself known. Without "Apply" the choice stays what it was. */
export const DevicePicker = ({onClose}: DevicePickerProps) => {
  const actions = useActions();
  const {height} = useWindowDimensions();
  const selected = useSelector(({device}: RootState) => device.nodeSelected);
  // `useRef` keeps its first value, so this stays the node of the first render while `selected`
  // follows each press.
  const before = useRef(selected);
  const list = useRef<MeshNodeListInstance>(undefined);
  return (
    <Dialog
      visible
      isList
      size="narrow"
      height={height * 0.6}
      title={t('SelectOneDevice')}
      onClose={() => {
        // The store goes back first, so the parent finds the old node there when it is told.
        actions.selectMeshNode(before.current);
        onClose(false);
      }}
      button={{label: t('Apply'), onPress: () => onClose(selected?.a !== before.current?.a)}}
    >
      <MeshNodeList
        refThis={(made) => {
          list.current = made;
        }}
        isClaimed
        noHeader
        nodeHighlighted={selected ?? null}
        onPressRadio={(node) => {
          list.current?.changePowerOffOn(node);
          actions.selectMeshNode(node as MeshNode);
        }}
      />
    </Dialog>
  );
};
