import {memo} from 'react';
import {StyleSheet, View} from 'react-native';
import {checkNodeIsGateway} from '../../../common/nodeKinds';
import type {MeshGroup} from '../../../common/records';
import {isVorenta} from '../../../configs/project';
import {t} from '../../../configs/t';
import {groupGlyph} from '../../../shell/groupGlyphs';
import {colors, margin, radius, size, space} from '../../../shell/theme';
import {Icon, Picture, Press, Row, SwipeRow, TickBox} from '../../../shell/widgets';
import type {MeshNodeOnline, MeshNodeOta} from '../../../store/device/state';
import type {NodeUpdate} from '../list/context';
import type {NodeList} from '../list/instance';
import type {MeshNodeListProps} from '../list/props';
import type {ListedNode} from '../list/types';
import {groupOfRow, marksText, modelText, nameText, type Updates} from './rowTexts';
import {rowTools, stateText} from './rowTools';

const PURPLE = '#800080';

/** What the parent has asked for of each row, without what it does. */
export const looks = [
  'isClaimed',
  'noCheckBox',
  'ic_check_box',
  'ic_check_box_outline_blank',
  'nodeHighlighted',
  'backgroundColor',
  'program',
  'textBrightness',
  'textRssi',
  'textVersion',
  'showBulbsNumber',
  'showMeshAddress',
  'showMacAddress',
  'leftTypeRightName',
  'isShowGroupIcon',
  'iconCloudOffline',
  'iconEditNode',
  'iconEditNodeAttr',
  'iconEditNodeAttrByUser',
  'iconDel4Group',
  'iconMove2Group',
  'iconMoveUp',
  'iconMoveDown',
  'iconOnline',
  'iconOffline',
  'iconOn',
  'iconOff',
  'iconOpen',
  'iconClose',
  'iconNavForward',
  'isSwipeRightDel',
  'isSwipeRightDel4Group',
  'isSwipeRightDelForce',
] as const;
export interface RowLook extends Pick<MeshNodeListProps, (typeof looks)[number]> {
  /** the parent takes presses, and long ones */
  isRadio: boolean;
  hasLongPress: boolean;
}

export interface NodeRowProps {
  node: ListedNode;
  /** all rows are equally high, whatever is told of their nodes */
  isOneLine: boolean;
  look: RowLook;
  nodeList: NodeList;
  isTicked: boolean;
  /** is being claimed, removed or switched */
  isBusy: boolean;
  /** It has joined or left in this run, and only keeps its place. */
  isDone?: boolean;
  /** why the last run has left it */
  failure?: string;
  /** The phone is linked to the mesh through this node. */
  isLink: boolean;
  debugFwPrint: boolean;
  online?: MeshNodeOnline;
  ota?: MeshNodeOta;
  /** where versions are shown: the firmware at hand, and how it gets on */
  updates?: Updates;
  /** what the last update has done with it */
  update?: NodeUpdate;
  groups: readonly MeshGroup[];
  /** of the group held by the list, where it is not that of all */
  canLeaveGroup: boolean;
  /** target of a remote control */
  boundTo?: string;
}

/** Draws itself again when its own node changes, and for no other. */
export const NodeRow = memo((props: NodeRowProps) => {
  const {node, isOneLine, look, nodeList, isTicked, isBusy, failure, isLink, debugFwPrint, groups, boundTo} = props;
  const {list, controls, context} = nodeList;
  const {isClaimed, leftTypeRightName, isRadio} = look;
  const hasBox = !look.noCheckBox && !isRadio;
  // Where a press has nothing else to do, the whole row is the box.
  const isBox = hasBox && (!isClaimed || isVorenta());
  const {cascaded, shown} = isClaimed && look.isShowGroupIcon ? groupOfRow(node, groups) : {};
  const glyph = groupGlyph(shown?.location_image);
  const box = hasBox && (isTicked ? (look.ic_check_box ?? <TickBox checked />) : undefined);
  const tick = box || (hasBox && (look.ic_check_box_outline_blank ?? <TickBox checked={false} />));
  const name = nameText(node);
  const marks = marksText(node, look, {debugFwPrint});
  const picture = leftTypeRightName && (
    <Picture name={checkNodeIsGateway({node}) ? 'device-gateway' : 'device-node'} width={28} height={28} />
  );
  const words = {
    label: leftTypeRightName ? modelText(node, isClaimed) : name,
    labelKind: leftTypeRightName ? 'second' : 'strong',
    value: leftTypeRightName ? name + marks : marks.trim(),
    valueLines: isOneLine && !failure && !boundTo ? 1 : undefined,
  } as const;
  if (props.isDone) {
    // One that the server has refused may still be a member, when it could not be told to leave.
    const end = t(isClaimed ? 'Deleted' : 'ClaimSuccess');
    // A sign in the place of the box moves nothing in the row.
    const note = failure ?? (hasBox ? undefined : end);
    const start = (
      <>
        {hasBox && (failure ? <View style={styles.noBox} /> : <Icon name="check" color="okText" />)}
        {picture}
      </>
    );
    return (
      <View style={styles.row}>
        <Row
          {...words}
          ground="apart"
          minHeight={ROW_HEIGHT}
          start={start}
          note={note}
          noteColor={failure ? 'failureText' : 'soft'}
          noteLines={failure ? undefined : 1}
          state={note ? undefined : end}
          disabled
        />
      </View>
    );
  }
  const tools = rowTools(props);

  const press = () => {
    if (isRadio) context.props().onPressRadio?.(node, cascaded);
    else if (isBox) controls.onTick(node);
    else list.changePowerOffOn(node);
  };
  // A device that was only heard of has no name to change.
  const longPress = look.hasLongPress
    ? () => context.props().onLongPress?.(node)
    : isClaimed
      ? () => list.showEditModal(node)
      : undefined;
  const isMeant = !!look.nodeHighlighted && look.nodeHighlighted.a === node.a;
  const {backgroundColor} = look;

  return (
    <SwipeRow
      right={
        look.isSwipeRightDel || look.isSwipeRightDel4Group
          ? {label: `${node.n}, ${t('Remove')}`, onPress: () => controls.onSwipeLeft(node)}
          : undefined
      }
      left={
        look.isSwipeRightDelForce
          ? {label: `${node.n}, ${t('ForceDelete')}`, color: PURPLE, onPress: () => controls.onSwipeRight(node)}
          : undefined
      }
    >
      <View style={[styles.row, !!backgroundColor && {backgroundColor, borderRadius: radius.row}]}>
        <Row
          ground={backgroundColor ? undefined : isMeant ? 'marked' : 'apart'}
          minHeight={ROW_HEIGHT}
          checked={isBox ? isTicked : undefined}
          chosen={isRadio && look.nodeHighlighted !== undefined ? isMeant : undefined}
          lead={
            !!tick &&
            !isBox && (
              <Press
                role="checkbox"
                label={node.n}
                aria-checked={isTicked}
                onPress={() => controls.onTick(node)}
                style={styles.box}
              >
                {tick}
              </Press>
            )
          }
          start={
            <>
              {isBox && tick}
              {glyph && (
                <View style={!!cascaded && styles.cascaded}>
                  <Icon name={glyph} size={size.iconSmall} />
                </View>
              )}
              {picture}
            </>
          }
          {...words}
          busy={isBusy ? t('Waiting') : undefined}
          note={failure ?? (isBusy ? undefined : boundTo)}
          noteColor={failure ? 'failureText' : 'soft'}
          noteLines={isOneLine && !failure ? 1 : undefined}
          sign={
            isLink && (
              <View style={styles.link}>
                <Icon name="bluetooth" size={margin.card} color="soft" />
              </View>
            )
          }
          state={stateText(props)}
          end={tools.length ? <View style={styles.tools}>{tools}</View> : undefined}
          onPress={press}
          onLongPress={longPress}
        />
      </View>
    </SwipeRow>
  );
});

/** With the gap below it a row takes 49. */
const GAP = 4;
const ROW_HEIGHT = size.claimRow - GAP;

const styles = StyleSheet.create({
  row: {marginBottom: GAP},
  noBox: {width: size.icon},
  // In the margin of the row: the link goes from one device to another, and moves no words.
  link: {position: 'absolute', right: 0},
  box: {paddingLeft: space.m, alignItems: 'center'},
  tools: {flexDirection: 'row', alignItems: 'center', gap: space.xs},
  cascaded: {
    width: 24,
    height: 24,
    borderRadius: 12,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.warning,
  },
});
