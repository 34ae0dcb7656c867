import {memo} from 'react';
import {StyleSheet} from 'react-native';
import {checkNodeIsGateway, modelOf} from '../../../common/nodeKinds';
import type {MeshNode} from '../../../common/records';
import {t} from '../../../configs/t';
import {size, space} from '../../../shell/theme';
import {Picture, Press, Row, StatusDot, SwipeRow, TickBox} from '../../../shell/widgets';
import {type DeviceState, dotOf} from './deviceList';

/** What a press on a part of a row does. */
export interface RowActions {
  open(node: MeshNode): void;
  blink(node: MeshNode): void;
  explain(node: MeshNode): void;
  editProfile(node: MeshNode): void;
  remove(node: MeshNode): void;
  tick(node: MeshNode): void;
}

interface DeviceRowProps extends RowActions {
  node: MeshNode;
  /** as the server has it; without a gateway it has no say */
  state?: DeviceState;
  /** absent while none can be ticked */
  isTicked?: boolean;
  isLeaving: boolean;
  /** All rows are equally high, whatever their devices are called. */
  isOneLine: boolean;
}

const stateTexts = {online: 'Online', offline: 'Offline', failed: 'Fault'} as const;

/** The server knows nothing of the node's composition; what the app has in its place is built in. */
const PLACEHOLDER = '🎭';

export const DeviceRow = memo((props: DeviceRowProps) => {
  const {node, state, isTicked, isLeaving, isOneLine, open, blink, explain, editProfile, remove, tick} = props;
  const isGateway = checkNodeIsGateway({node});
  const name = [node.if === 1 && PLACEHOLDER, node.n].filter(Boolean).join(' ');
  const dot = state && dotOf[state];
  const picture = <Picture name={isGateway ? 'device-gateway' : 'device-node'} width={32} height={32} />;
  const words = {
    label: modelOf(node),
    labelKind: 'second',
    labelColor: 'soft',
    value: name,
    valueLines: isOneLine ? 1 : undefined,
    note: isLeaving ? t('Removing') : undefined,
    noteLines: 1,
  } as const;
  const end = dot && (
    <Press label={`${t(stateTexts[dot])}, ${node.n}`} onPress={() => explain(node)} style={styles.control}>
      <StatusDot status={dot} />
    </Press>
  );
  if (isTicked !== undefined) {
    const start = (
      <>
        <TickBox checked={isTicked} />
        {picture}
      </>
    );
    return <Row {...words} start={start} checked={isTicked} onPress={() => tick(node)} end={end} />;
  }
  return (
    <SwipeRow right={{label: `${t('Delete')}, ${node.n}`, onPress: () => remove(node)}}>
      <Row
        {...words}
        lead={
          <Press
            label={`${t(isGateway ? 'Gateway' : 'BLINK')}, ${node.n}`}
            onPress={() => blink(node)}
            style={[styles.control, styles.lead]}
          >
            {picture}
          </Press>
        }
        onPress={() => open(node)}
        onLongPress={() => editProfile(node)}
        end={end}
      />
    </SwipeRow>
  );
});

const styles = StyleSheet.create({
  lead: {marginLeft: space.s, marginRight: -space.m},
  control: {alignItems: 'center', minHeight: size.touch},
});
