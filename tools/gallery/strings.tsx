// What the effects of light strings can do, without the pages of their editions:
// "?gallery=strings&scenario=strings&edition=orvik".

import {useState} from 'react';
import {ScrollView, StyleSheet, View} from 'react-native';
import {Provider, useSelector, useStore} from 'react-redux';
import {useActions} from '../../app/cloud/actions';
import type {EffectScene} from '../../app/common/effectRecords';
import {getCascadeLayout2d} from '../../app/common/groupLayout';
import {getNodesInGroup} from '../../app/common/groupQueries';
import {datasDataType} from '../../app/common/scenes/codes';
import {sceneIdEmbededRealGifs} from '../../app/common/scenes/ids';
import {t} from '../../app/configs/t';
import {OrvikController} from '../../app/effects';
import {chosenIn} from '../../app/effects/chosen';
import {saveText2Gif} from '../../app/effects/textPicture';
import {Mesh} from '../../app/runtime/Mesh';
import {AlertHost} from '../../app/shell/root/AlertHost';
import {Utils} from '../../app/shell/root/Utils';
import {margin, space} from '../../app/shell/theme';
import {ToastHost} from '../../app/shell/toasts/ToastHost';
import {Button, Field, FilePicture, Screen, Text} from '../../app/shell/widgets';
import {configureStore} from '../../app/store/configureStore';
import {currentMesh} from '../../app/store/device/meshes';
import type {RootState} from '../../app/store/rootReducer';
import '../../app/cloud/vorenta';
import '../../app/platform/ciphers/provided';

/**
 * Texts in several scripts to try the picture maker with. The first fills the field at the start,
 * and each is the key of its button, so they must differ.
 */
const greetings = ['Hello', 'Bonjour', 'Привет', 'สวัสดี', '你好'];
const plainId = 0;
const manyColorsId = 9;

/**
 * Gathers the actions behind the buttons. None of them uses state captured at render: they ask the
 * store when called, so a press acts on the string or group chosen at that moment.
 */
function useEffects() {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  // A function and not a value, because `write` awaits between its steps and must see what the
  // store holds by then.
  const chosen = () => chosenIn(getState());
  const scene = (sceneId: number) => chosen().scenes.find((each) => each.sceneId === sceneId) as EffectScene;
  const toast = (text: string, ms?: number) => actions.toast(text, ms);

  // The controller answers with a text key when it refuses, and that is shown translated. No
  // answer means there is nothing to report.
  async function play(sceneId: number) {
    const refusal = await OrvikController.readScene8SendCommand({...chosen(), sceneId});
    if (refusal) toast(t(refusal));
  }

  return {
    play,
    // `change` is spread last, so it can override what comes from the store. The scene is saved
    // only if the controller gives back an edited one; otherwise the stored scene stays as it was.
    async edit(sceneId: number, change: Partial<Parameters<typeof OrvikController.editScene8SendCommand>[0]>) {
      const edited = await OrvikController.editScene8SendCommand({...chosen(), sceneId, ...change});
      if (edited) actions.saveScene({scene: edited.scene});
    },
    // Starts or ends a cascade over the chosen group, with the same arguments for both but `toOn`.
    // Without a group or a mesh module it returns quietly, so the button does nothing until a
    // group is picked.
    async cascade(toOn: boolean) {
      const {groupSelected, meshModule, nodesFetched, nodesOnline} = chosen();
      if (!groupSelected || !meshModule) return;
      // Takes the parts of the group's first program list, so the group must have at least one.
      // The layout is made from these parts and the nodes that belong to the group.
      const [{b_program_parts: program_parts}] = groupSelected.b_program_lists;
      const layout2d = getCascadeLayout2d({
        program_parts,
        nodes: getNodesInGroup({group: groupSelected, nodesFetched}),
      });
      // The nodes passed on are those of the layout, not the fetched ones. Without a current mesh
      // the list of groups is empty.
      await OrvikController.cascadeSwitch({
        actions,
        groupsFetched: currentMesh(getState().device)?.b_screen_groups ?? [],
        groupSelected,
        meshModule,
        nodesOnline,
        toOn,
        notSetNodeGroupAddr: true,
        nodes: layout2d.nodes,
        layout2d,
      });
    },
    /** Makes a moving picture of the text, burns it and lets it play. */
    async write(string: string, motion: string) {
      // A copy, since the scene belongs to the store and is changed further down; changing it in
      // place would alter state behind Redux's back, and selectors would see the same object as
      // before.
      const pictures = structuredClone(scene(sceneIdEmbededRealGifs));
      // Asks for a name not yet used in the scene, starting from the text: "Hello" tries
      // "Hello.gif". The new entry and the file both use the result, so they stay matched.
      const newName = OrvikController.genUniqueSubSceneName({oldScene: pictures, newNameTry: `${string}.gif`});
      const item = OrvikController.genNewSubScene({oldScene: pictures, newName});
      const folder = OrvikController.getDirectoryPath({fileType: datasDataType.gif});
      const options = {scale: 1, fps: 10, cycleDuration: 2000, height: 20, motion, imageGradientEnabled: false};
      // The file comes first. If it can't be made, the function ends here and the store never
      // learns of a picture that has no file.
      if (!(await saveText2Gif({directoryPath: folder, fileName: newName, string, options, overwriteExist: true})))
        return;
      pictures.subScenes?.push(item);
      pictures.subSelected = item.sceneId;
      // Saved before burning, so the preview can show the picture while it is being sent. If
      // burning fails, the entry stays in the list.
      actions.saveScene({scene: pictures});
      // Reads `chosen()` again, after the save, and gives the controller `toast` so that it can
      // report to the user itself.
      const isBurnt = await OrvikController.saveFile2Node({
        ...chosen(),
        sceneId: sceneIdEmbededRealGifs,
        file: `${folder}/${newName}`,
        bigDataType: datasDataType.gif,
        toast,
      });
      // Plays only what was really burnt; after a failure the string is left as it is.
      if (isBurnt) await play(sceneIdEmbededRealGifs);
    },
  };
}

/**
 * Lists the groups and strings of the current mesh as buttons, and names the target of the
 * effects. With no current mesh the row is empty.
 */
const Targets = () => {
  const actions = useActions();
  const mesh = useSelector(({device}: RootState) => currentMesh(device));
  const online = useSelector(({device}: RootState) => device.meshOnline);
  // A chosen string goes before a chosen group, so the group's name shows only while no string is
  // selected.
  const chosen = useSelector(({device: {nodeSelected, meshGroupSelected}}: RootState) =>
    nodeSelected ? nodeSelected.n : meshGroupSelected?.name,
  );
  // Needs an entry with the same address that is also marked online; a string without an entry
  // counts as offline.
  const isOnline = (mac: string) => online.some((entry) => entry.macAddress === mac && entry.isOnline);
  return (
    <>
      <Text kind="smallStrong" color="barSoft">{`For ${chosen ?? 'nobody'}`}</Text>
      <View style={styles.row}>
        {mesh?.b_screen_groups.map((group) => (
          <Button
            key={group.name}
            kind="smallOnWall"
            label={group.name}
            onPress={() => {
              // Clears the string as well, because it would otherwise still win over the group in
              // the title above. Picking a string needs no such step.
              actions.selectMeshNode(undefined);
              actions.selectMeshGroup(group);
            }}
          />
        ))}
        {mesh?.b_virtual_screens.map((node) => (
          <Button
            key={node.m}
            kind="smallOnWall"
            label={`String ${node.a}${isOnline(node.m) ? '' : ` (${t('Offline')})`}`}
            onPress={() => actions.selectMeshNode(node)}
          />
        ))}
      </View>
    </>
  );
};

const Effects = () => {
  const {play, edit, cascade, write} = useEffects();
  const [text, setText] = useState(greetings[0]);
  const [motion, setMotion] = useState('scroll');
  // Scenes are kept by type of light string. While there are none for the current type, this is
  // undefined and the preview below is left out.
  const pictures = useSelector(({device}: RootState) =>
    device.mscenes[device.lightStringType]?.find(({sceneId}) => sceneId === sceneIdEmbededRealGifs),
  );
  // The picture selected last, which after `write` is the new one. Its name is the key of the
  // preview, so another picture mounts a fresh view instead of reusing the old one.
  const item = pictures?.subScenes?.find(({sceneId}) => sceneId === pictures.subSelected);
  const source = OrvikController.subScene2ImageSource({sceneIdSelected: sceneIdEmbededRealGifs, subScene: item});
  // Label and handler in pairs. The label is also the key, so it must be unique. Red and Green
  // edit the same plain scene and differ only in the colour.
  const buttons: [string, () => unknown][] = [
    ['Plain light', () => play(plainId)],
    ['Red', () => edit(plainId, {modifyColorListValue: '#ff0000'})],
    ['Green', () => edit(plainId, {modifyColorListValue: '#00ff00'})],
    ['Many colours', () => play(manyColorsId)],
    ['Candy', () => edit(manyColorsId, {theme: 'CANDY'})],
    ['Cascade', () => cascade(true)],
    ['End cascade', () => cascade(false)],
    ['Picture', () => play(sceneIdEmbededRealGifs)],
  ];
  return (
    <>
      <View style={styles.row}>
        {buttons.map(([label, press]) => (
          <Button key={label} kind="smallOnWall" label={label} onPress={press} />
        ))}
      </View>
      <Field label="Text" value={text} onChangeText={setText} />
      <View style={styles.row}>
        {greetings.map((greeting) => (
          <Button key={greeting} kind="smallOnWall" label={greeting} onPress={() => setText(greeting)} />
        ))}
      </View>
      <View style={styles.row}>
        {['scroll', 'slide', 'wave', 'wave2', 'shake'].map((name) => (
          <Button
            key={name}
            kind="smallOnWall"
            label={name === motion ? `[${name}]` : name}
            onPress={() => setMotion(name)}
          />
        ))}
      </View>
      <Button label="Burn" onPress={() => write(text, motion)} />
      {source && item && <FilePicture key={item.name} source={source} label={item.name} width={240} height={80} />}
    </>
  );
};

/**
 * `Mesh` is mounted only after the stored state has been read back, so it doesn't start on the
 * empty first state. Targets and effects are drawn from the beginning and fill in as the store
 * does.
 */
const Garden = () => {
  const isLoaded = useSelector(({device}: RootState) => device.gotReducerFromAsyncStorage);
  const actions = useActions();
  return (
    <Screen title="Light strings">
      {isLoaded && <Mesh actions={actions} />}
      <ScrollView contentContainerStyle={styles.page}>
        <Targets />
        <Effects />
      </ScrollView>
    </Screen>
  );
};

export const StringGallery = () => {
  // The function form makes one store for the life of the page. Calling `configureStore()`
  // directly would build another on each render. The hosts for toasts and alerts sit inside the
  // provider with the page, so they share this store.
  const [store] = useState(() => configureStore());
  return (
    <Provider store={store}>
      <Garden />
      <Utils />
      <ToastHost />
      <AlertHost />
    </Provider>
  );
};

const styles = StyleSheet.create({
  page: {padding: margin.page, gap: space.m},
  row: {flexDirection: 'row', flexWrap: 'wrap', gap: space.s},
});
