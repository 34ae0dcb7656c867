/*
 * Builds what stands at the right end of a row, and the words that tell the same states. The
 * parent decides through look: a tool is drawn when its icon or flag was given, and some need a
 * fitting node or group as well. Presses go on to the list, to a callback of the parent or to a
 * short message. No state is kept here, so a change shows only when the row is drawn with new
 * props.
 */
import type {ReactElement} from 'react';
import {StyleSheet, View} from 'react-native';
import type {MeshNode} from '../../../common/records';
import {t} from '../../../configs/t';
import {colors, radius, size, space} from '../../../shell/theme';
import {Press, Text} from '../../../shell/widgets';
import {say} from '../../../utils/say';
import type {NodeRowProps} from './NodeRow';
import {type VersionText, versionTexts} from './rowTexts';

const UPLOAD_TOLD_MS = 3900;

/** Coloured words stand on ink, where they can be read. */
const Capsule = ({texts}: {texts: readonly VersionText[]}) => (
  <View style={styles.capsule}>
    {texts.map(({text, color}) => (
      <Text key={text} kind="model" color={color}>
        {text}
      </Text>
    ))}
  </View>
);

/** What stands at the right end of a row, in its order. */
export function rowTools(props: NodeRowProps): ReactElement[] {
  const {node, look, nodeList, online, ota, updates, update, isLink, isTicked, canLeaveGroup} = props;
  const {list} = nodeList;
  // A cast for the type checker alone; nothing is converted or tested when it runs.
  const member = node as MeshNode;
  // Without an icon or a handler there is no button, so giving the icon is what switches a tool
  // on. The label also serves as the React key.
  const button = (icon: ReactElement | undefined, label: string, onPress: (() => void) | undefined) =>
    icon &&
    onPress && (
      <Press key={label} label={`${node.n}, ${label}`} onPress={onPress} style={styles.tool}>
        {icon}
      </Press>
    );
  // Found by mesh address. With no part for this node the brightness below reads 100%, while a
  // part whose b is 0 still reads 0%, because ?? replaces only null and undefined.
  const part = look.program?.b_program_parts.find(({a}) => a === node.a);
  // The order here is the order on the screen. The online and on signs need both icons of their
  // pair, and a node without a status record gets the offline and the off one. The function
  // isFwVerUpdatable is handed over detached from list, so it has to work without list as its
  // this.
  const drawn = [
    look.isClaimed &&
      node.id === undefined &&
      button(
        look.iconCloudOffline && <View style={styles.cloud}>{look.iconCloudOffline}</View>,
        t('ItWillBeUploadedToCloudAutomaticalllyByAccountLogin'),
        () => say('ItWillBeUploadedToCloudAutomaticalllyByAccountLogin', {ms: UPLOAD_TOLD_MS}),
      ),
    look.textRssi && <Capsule key="rssi" texts={[{text: `rssi:${node.rssi ?? ''}`, color: 'warning'}]} />,
    look.textBrightness && (
      <Text key="brightness" kind="digits">
        {`${part?.b ?? 100}%`}
      </Text>
    ),
    button(look.iconEditNode, t('ModifyName'), () => list.showEditModal(node)),
    button(look.iconEditNodeAttr, t('ModifyAttribute'), () => list.showEditAttrModal(node)),
    button(look.iconEditNodeAttrByUser, t('ModifyAttribute'), () => list.showEditAttrByUserModal(node)),
    updates && (
      <Capsule
        key="version"
        texts={versionTexts(ota, updates, {isLink, isTicked, update, isUpdatable: list.isFwVerUpdatable})}
      />
    ),
    canLeaveGroup &&
      button(look.iconMove2Group, t('MoveToAnotherGroup'), () => nodeList.context.props().moveNode2Group?.(node)),
    canLeaveGroup && button(look.iconDel4Group, t('Remove'), () => list.delNode4Group(member)),
    button(look.iconMoveUp, t('MOVE UP'), () => list.moveUpDown(member, true)),
    button(look.iconMoveDown, t('MOVE DOWN'), () => list.moveUpDown(member, false)),
    look.iconOnline && look.iconOffline && (
      <View key="online">{online?.isOnline ? look.iconOnline : look.iconOffline}</View>
    ),
    look.iconOn && look.iconOff && <View key="on">{online?.isOn ? look.iconOn : look.iconOff}</View>,
    button(look.iconOpen, t('ON'), () => void list.changePower(node, 1)),
    button(look.iconClose, t('OFF'), () => void list.changePower(node, 0)),
    button(look.iconNavForward, t('Next'), () => nodeList.context.props().funcNavForward?.(node)),
  ];
  // Entries that do not apply are falsy and dropped here, so a row without tools gives an empty
  // array; NodeRow tests its length before it draws the end.
  return drawn.filter((tool): tool is ReactElement => !!tool);
}

/** The same for those who cannot see it. */
export function stateText({look, online, isLink}: NodeRowProps): string | undefined {
  // The conditions mirror those of the icon pairs in rowTools. Change both together, or the words
  // and the signs will disagree.
  const states = [
    isLink && t('Connected'),
    look.iconOnline && look.iconOffline && t(online?.isOnline ? 'Online' : 'Offline'),
    look.iconOn && look.iconOff && t(online?.isOn ? 'ON' : 'OFF'),
  ].filter(Boolean);
  // Undefined rather than an empty text when there is nothing to tell.
  return states.length ? states.join(', ') : undefined;
}

const styles = StyleSheet.create({
  tool: {alignItems: 'center', minHeight: size.touch},
  cloud: {padding: 2, borderRadius: space.xs, backgroundColor: colors.warning},
  capsule: {
    flexDirection: 'row',
    paddingHorizontal: space.s,
    borderRadius: radius.tile,
    backgroundColor: colors.socket,
  },
});
