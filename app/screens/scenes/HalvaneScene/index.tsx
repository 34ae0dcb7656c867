// The scenes of a group, one at a time: its name, its number, and how bright each member is in it.

import {useRef, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {shallowEqual, useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {getNodesInGroup} from '../../../common/groupQueries';
import {nameLetters} from '../../../common/nameLetters';
import type {MeshGroup, MeshNode, ProgramList} from '../../../common/records';
import {nameOfScene} from '../../../common/sceneName';
import {t} from '../../../configs/t';
import {alerts} from '../../../platform/alerts';
import {margin, space} from '../../../shell/theme';
import {useHiddenTabBar} from '../../../shell/useHiddenTabBar';
import {useLeaving} from '../../../shell/useLeaving';
import {Card, EasyCustomPicker, Field, Icon, IconButton, ListFrame, Message, Screen} from '../../../shell/widgets';
import {LevelRow} from '../../../shell/widgets/LevelRow';
import {allGroupOf} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import {say} from '../../../utils/say';
import {type ListedNode, MeshNodeList, type MeshNodeListInstance, type MeshNodeListProps} from '../../nodes';
import {nameRefusal, programNamed, rename, sceneNumber} from '../shared/programEdits';
import {additions, deletions, numbersFor, withNumber} from './sceneEdits';

interface SceneProps {
  navigation: Parameters<typeof useHiddenTabBar>[0] & NonNullable<MeshNodeListProps['navigation']> & {goBack(): void};
  /** one node alone, in the scenes of all */
  route: {params?: {nodeSelected?: MeshNode}};
}

const powerIcons = {iconOpen: <Icon name="lightbulb" />, iconClose: <Icon name="lightbulb-outline" />};
const noGroups: readonly MeshGroup[] = [];

/** One node is edited in the scenes of the All group, whatever group is selected. */
function sceneState(state: RootState, isSingle: boolean) {
  const {mesh, device, nodesFetched, groupSelected} = viewOf(state);
  const groups = mesh?.b_screen_groups ?? noGroups;
  const group = isSingle ? allGroupOf(mesh) : groupSelected;
  const chosen = device.msceneIdSelected[device.lightStringType] ?? 0;
  return {
    groups,
    group,
    program: group?.b_program_lists[chosen] ?? group?.b_program_lists[0],
    nodesFetched,
    driver: device.meshModule,
    selectedName: groupSelected?.name,
  };
}

const brightnessOf = (program: ProgramList | undefined, node: Pick<MeshNode, 'a'> | undefined) =>
  program?.b_program_parts.find(({a}) => a === node?.a)?.b;

export const LayoutComponent = ({navigation, route}: SceneProps) => {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const single = route.params?.nodeSelected;
  const stateNow = () => sceneState(getState(), !!single);
  const {groups, group, program, nodesFetched, driver} = useSelector(
    (state: RootState) => sceneState(state, !!single),
    shallowEqual,
  );
  const members = getNodesInGroup({group, nodesFetched});
  const nodes = single ? nodesFetched.filter(({m}) => m === single.m) : members;

  const startOf = (of: ProgramList | undefined) => ({
    name: nameOfScene(of),
    brightness: brightnessOf(of, nodes[0]) ?? of?.b_program_parts[0]?.b ?? driver?.BRIGHTNESS_MAX ?? 100,
  });
  const [{name, brightness}, setShown] = useState(() => startOf(program));
  const [ticked, setTicked] = useState<readonly ListedNode[]>([]);
  const list = useRef<MeshNodeListInstance>(undefined);
  useHiddenTabBar(navigation);

  const save = (change: Pick<MeshGroup, 'name' | 'b_program_lists'>) =>
    actions.saveMeshGroup(change, change.name !== stateNow().selectedName);

  /** Gives false when the name cannot be taken. */
  const saveEditProgram = (): boolean => {
    const now = stateNow();
    if (!now.group || !now.program) return false;
    const {b_program_lists: programs} = now.group;
    const newName = name.trim();
    if (newName === nameOfScene(now.program)) return true;
    const refusal = nameRefusal(programs, newName, now.program.name);
    if (refusal) {
      say(refusal);
      return false;
    }
    if (!programNamed(programs, now.program.name)) return false;
    save({name: now.group.name, b_program_lists: rename(programs, now.program.name, newName)});
    return true;
  };
  useLeaving(navigation, () => {
    if (stateNow().group) saveEditProgram();
  });

  if (!group || !program || !driver) {
    return (
      <Screen title={t('Scene')} onBack={navigation.goBack}>
        <Message title={t('PleaseAddDevicesFirst')} />
      </Screen>
    );
  }

  const goOnWith = (place: number) => {
    actions.saveScene({sceneIdSelected: place});
    setShown(startOf(stateNow().group?.b_program_lists[place]));
    list.current?.clearSelected();
    setTicked([]);
  };
  const saveNewProgram = () => {
    if (!saveEditProgram()) return;
    const now = stateNow();
    const changes = now.group && additions(now.group, now.groups, driver);
    if (!changes) return say('NoAvailableSceneNumber');
    for (const change of changes) save(change);
    goOnWith(changes[0].b_program_lists.length - 1);
    say('Added');
  };
  const delProgram = () => {
    const changes = deletions(group, groups, program);
    for (const change of changes) save(change);
    if (changes[0]?.name === group.name) goOnWith(0);
    say('Deleted');
  };
  const ask = (title: 'AddScene' | 'DeleteScene', confirm: 'Add' | 'Delete', onPress: () => void) =>
    alerts.alert(t('Remind'), t(title), [{text: t('Cancel')}, {text: t(confirm), onPress}]);

  const onSelect = (selected: readonly ListedNode[]) => {
    setTicked(selected);
    const [reference = nodes[0]] = selected as readonly MeshNode[];
    setShown({name, brightness: brightnessOf(program, reference) ?? brightness});
  };

  return (
    <Screen
      title={t('Scene')}
      onBack={navigation.goBack}
      right={
        // A group keeps at least one.
        single || group.b_program_lists.length < 2
          ? undefined
          : {
              image: 'trash-can-outline',
              label: t('DeleteScene'),
              onPress: () => ask('DeleteScene', 'Delete', delProgram),
            }
      }
    >
      <ListFrame
        head={
          <View style={styles.name}>
            <Field
              label={t('SceneName')}
              value={name}
              onChangeText={(typed) => setShown({name: typed.trimStart(), brightness})}
              maxLength={nameLetters.scene}
            />
          </View>
        }
        foot={
          <View style={styles.foot}>
            <Card>
              <LevelRow
                label={t('Brightness')}
                value={brightness}
                min={driver.BRIGHTNESS_MIN}
                max={driver.BRIGHTNESS_MAX}
                disabled={!ticked.length}
                onDone={(value) => {
                  setShown({name, brightness: value});
                  list.current?.setProgramPart({brightness: value});
                }}
              />
            </Card>
            <View style={styles.last}>
              {!single && (
                <View style={styles.number}>
                  <EasyCustomPicker
                    label={t('SceneNumber')}
                    fieldIndiText={`${t('SceneNumber')}: `}
                    options={numbersFor(program, group.b_program_lists)}
                    itemValue={sceneNumber(program) ?? 0}
                    onChange={(number) =>
                      number !== undefined &&
                      save({
                        name: group.name,
                        b_program_lists: withNumber(group.b_program_lists, program, Number(number)),
                      })
                    }
                  />
                </View>
              )}
              <IconButton
                kind="filled"
                icon="plus"
                label={t('AddScene')}
                onPress={() => ask('AddScene', 'Add', saveNewProgram)}
              />
            </View>
          </View>
        }
      >
        <MeshNodeList
          isClaimed
          keepSelected
          textBrightness
          headerTitle="GroupMember"
          group={group}
          nodesInGroup={nodes}
          program={program}
          onSelect={onSelect}
          navigation={navigation}
          refThis={(made) => {
            list.current = made;
          }}
          {...powerIcons}
        />
      </ListFrame>
    </Screen>
  );
};

const styles = StyleSheet.create({
  name: {padding: margin.page},
  foot: {padding: margin.page, gap: margin.between},
  last: {flexDirection: 'row', justifyContent: 'flex-end', gap: space.s},
  number: {flex: 1},
});
