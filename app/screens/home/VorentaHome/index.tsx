// Another home for the lamps of the current mesh: a group or one lamp is chosen, and dimmed channel by channel over
// Bluetooth, or as a whole over the server.

import {useEffect, useState} from 'react';
import {ScrollView, StyleSheet, View} from 'react-native';
import {shallowEqual, useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import type {MeshGroup} from '../../../common/records';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {powerOf} from '../../../shell/drawer/power';
import {groupGlyph} from '../../../shell/groupGlyphs';
import {margin, size, space} from '../../../shell/theme';
import {useWatchedLamps} from '../../../shell/useLamps';
import {BluetoothOff, Button, Card, Level, Menu, MovingBar, Press, Screen, Switch, Text} from '../../../shell/widgets';
import {GroupStrip} from '../../../shell/widgets/GroupStrip';
import {PowerPair} from '../../../shell/widgets/PowerPair';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import type {MeshNodeListProps} from '../../nodes';
import {createDimming, type Levels, levelsOf, selectionIn} from './dimming';
import {NodeDialog} from './NodeDialog';

/**
 * Gathers what the page draws into one flat object, so that the caller can compare it field by
 * field. `power` stays undefined when the module has no `hasOnlineStatusNotify`; the page then
 * draws a pair of on and off presses instead of a switch that would need a known state.
 */
const homeState = (state: RootState) => {
  const {device, mesh, nodesFetched, isCloudLogin} = viewOf(state);
  const {group, node, members} = selectionIn(state);
  const online = device.meshOnline;
  const tellsPower = !!device.meshModule?.hasOnlineStatusNotify;
  return {
    mesh,
    isBluetoothOn: device.bluetoothEnabled,
    isConnecting: nodesFetched.length > 0 && !device.connected,
    isCloudLogin,
    group,
    node,
    power: tellsPower ? powerOf({nodes: members, online, nodeSelected: node, groupSelected: group}) : undefined,
  };
};

interface VorentaHomeProps {
  navigation: NonNullable<MeshNodeListProps['navigation']> & {
    navigate(route: string, parameters?: object): void;
    /** where the edition has a side panel */
    toggleDrawer?(): void;
  };
}

/**
 * The cast only satisfies the typing of `t`; at run time the key is whatever remains of the
 * project name. A project called 'TemberVorenta' would give 'Vorenta'.
 */
const title = config.project.replace('Tember', '') as 'Vorenta';

export const LayoutComponent = ({navigation}: VorentaHomeProps) => {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  // `homeState` builds a new object at each call, so without `shallowEqual` every change in the
  // store would draw the page again.
  const {mesh, group, node, power, ...state} = useSelector(homeState, shallowEqual);
  // Created once through the lazy initialiser. It gets `getState` rather than values, so it can
  // read the store as it is at the moment of a command.
  const [dimming] = useState(() => createDimming({getState, actions}));
  const [isCloudCtrl, setCloudCtrl] = useState(false);
  useWatchedLamps(isCloudCtrl);
  const [isChoosing, setChoosing] = useState(false);
  // What was set shows until the lamps have it, whatever else is heard of them meanwhile.
  const stored = levelsOf({group, node});
  // The target and its stored levels as one string, compared by value: a new record with the same
  // numbers leaves the sliders alone. With no lamp chosen, group 'Hall' at level 80 and channels
  // 100 and 50 give ',Hall,80,100,50'.
  const known = [node?.m, group?.name, stored.level, ...stored.channels].join();
  const [levels, setLevels] = useState(stored);
  const [shownOf, setShownOf] = useState(known);
  // Setting state while drawing makes React draw again before anything of the old target reaches
  // the display. The condition is needed: once `shownOf` equals `known` the branch is skipped,
  // otherwise this would loop.
  if (shownOf !== known) {
    setShownOf(known);
    setLevels(stored);
  }

  // The lamp has to be cleared along with the choice of a group, because a chosen lamp takes
  // precedence over the group as the target shown below.
  const select = (chosen: MeshGroup | undefined) => {
    actions.selectMeshGroup(chosen);
    actions.selectMeshNode(undefined);
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, as the page opens
  useEffect(() => {
    // Read from the store and not from the drawn state. A group that is already selected is kept,
    // else the first one is taken, and in both cases `select` drops a lamp chosen earlier. Without
    // groups the selection is not touched.
    const groups = viewOf(getState()).mesh?.b_screen_groups ?? [];
    if (groups.length) select(selectionIn(getState()).group ?? groups[0]);
    if (state.isCloudLogin) actions.updateDisGroup({});
  }, []);

  // These early returns must stay below all hooks, since React needs the same hooks in the same
  // order at each drawing.
  if (!mesh) return <Screen />;
  if (!state.isBluetoothOn) return <BluetoothOff />;

  // Shows the new levels at once and sends them afterwards. From level 80 and channels 100 and 50,
  // `dim({level: 30})` shows and sends 30 with both channels unchanged; if the command does not
  // succeed, the levels from before the call, here 80, are put back.
  const dim = (changed: Partial<Levels>) => {
    const next = {...levels, ...changed};
    setLevels(next);
    void dimming.changeBrightness(next, isCloudCtrl).then((isDone) => isDone || setLevels(levels));
  };
  // Only a group with an id can be moved between Bluetooth and the server. A chosen lamp, or a
  // group without an id, leaves the press disabled and shows the road as plain text.
  const canSwitchRoad = !node && !!group?.id;
  const road = t(isCloudCtrl ? 'CloudCtrl' : 'LocalCtrl');
  const target = node ? `${t('Device')}: ${node.n}` : group ? `${t('Group')}: ${group.name}` : '';
  // `filter(Boolean)` drops the parts that are false or empty, so no arrow is left dangling. Mesh
  // 'Home' and group 'Hall' give 'Home → Group: Hall' over Bluetooth, and 'Group: Hall' alone over
  // the server.
  const path = [!isCloudCtrl && mesh.c_client_config.name, target].filter(Boolean).join(' → ');
  const {toggleDrawer} = navigation;
  return (
    <Screen
      title={t(title)}
      left={
        toggleDrawer
          ? {image: 'menu', label: t('Set'), onPress: toggleDrawer}
          : {image: 'cog-outline', label: t('Setting'), onPress: () => navigation.navigate('MeshSetting')}
      }
      right={
        <Menu
          label={t('More')}
          items={[{text: t('Scan'), onPress: () => navigation.navigate('QRCodes', {isShareSetting: true})}]}
        />
      }
    >
      <ScrollView contentContainerStyle={styles.page}>
        <GroupStrip
          items={[
            {key: ' ', name: t('Single'), icon: 'lightbulb-outline', chosen: !!node, onPress: () => setChoosing(true)},
            ...mesh.b_screen_groups.map((each) => ({
              key: each.name,
              name: each.name,
              icon: groupGlyph(each.location_image) ?? 'home-lightbulb-outline',
              chosen: each === group && (node ? ('framed' as const) : true),
              isOwn: !each.id,
              onPress: () => select(each),
            })),
          ]}
        />
        <View style={styles.road}>
          <Press
            label={[canSwitchRoad ? `${t('Switch')} ${road}` : road, path].filter(Boolean).join(', ')}
            disabled={!canSwitchRoad}
            onPress={() => setCloudCtrl(!isCloudCtrl)}
          >
            <Text kind="strong" color={canSwitchRoad ? 'infoText' : 'barSoft'}>
              {canSwitchRoad ? `${t('Switch')} ${road}` : road}
            </Text>
            <Text kind="second" color="barSoft">
              {path}
            </Text>
          </Press>
          {state.isConnecting && !isCloudCtrl && <MovingBar label={t('Connecting')} />}
        </View>
        <View style={styles.cards}>
          <Card>
            {isCloudCtrl ? (
              <Level
                kind="titled"
                label={t('Brightness')}
                value={levels.level}
                face="on"
                onDone={(level) => dim({level})}
              />
            ) : (
              levels.channels.map((value, channel) => (
                <Level
                  // biome-ignore lint/suspicious/noArrayIndexKey: a channel is known by its place alone
                  key={channel}
                  kind="titled"
                  label={`${t('Channel')} ${channel + 1}`}
                  value={value}
                  face="on"
                  onDone={(chosen) =>
                    dim({channels: levels.channels.map((before, i) => (i === channel ? chosen : before))})
                  }
                />
              ))
            )}
          </Card>
          {!isCloudCtrl && canSwitchRoad && (
            <Button
              kind="smallOnWall"
              label={t('UploadLevelsToCloud')}
              onPress={() => dimming.uploadLevelsToCloud(levels)}
            />
          )}
          {power ? (
            <Switch
              label={t('Power')}
              value={power !== 'off'}
              onChange={() => void dimming.changePower(power === 'off', isCloudCtrl)}
            />
          ) : (
            <PowerPair onSwitch={(isOn) => void dimming.changePower(isOn, isCloudCtrl)} />
          )}
        </View>
      </ScrollView>
      {isChoosing && <NodeDialog navigation={navigation} onClose={() => setChoosing(false)} />}
    </Screen>
  );
};

const styles = StyleSheet.create({
  page: {paddingTop: space.s, paddingBottom: size.tabBarRoom, gap: space.s},
  road: {flexDirection: 'row', alignItems: 'center', gap: space.m, paddingHorizontal: margin.page + space.s},
  cards: {paddingHorizontal: margin.page, gap: space.l, alignItems: 'stretch'},
});
