// Shows an installation in three dimensions: lights on girders over a floor. In "Edit" they are placed with the fingers.

import {useCallback, useEffect, useRef, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {nodesLocationMapModes} from '../../../common/locationMap';
import {t} from '../../../configs/t';
import type {Surface3d} from '../../../platform/scene3d/types';
import {margin, size} from '../../../shell/theme';
import {useHiddenTabBar} from '../../../shell/useHiddenTabBar';
import {IconButton, Loading, Message} from '../../../shell/widgets';
import {useReducedMotion} from '../../../shell/widgets/motion';
import {cloudFlags} from '../../../store/cloudFlags';
import type {RootState} from '../../../store/rootReducer';
import {LOG} from '../../../utils/log';
import {say} from '../../../utils/say';
import {type MapMode, type MapTool, MapTools} from './MapTools';
import * as map from './mapItems';
import {PairDialog} from './PairDialog';
import type {MapScene} from './scene';
import {useMapTouch} from './useMapTouch';

/**
 * A type alone, which loads nothing; the module itself arrives through the import() in useEngine.
 */
type Engine = typeof import('./scene');

interface VorentaMapProps {
  navigation: Parameters<typeof useHiddenTabBar>[0] & {
    goBack(): void;
    addListener(event: 'focus' | 'blur', handler: () => void): () => void;
  };
}

const {demo, edit} = nodesLocationMapModes;

/** The engine is large, and no other page wants it. */
function useEngine() {
  // Undefined while it loads, then the module or the reason why there is none. Setting it back to
  // undefined runs the effect again, which is how the refresh button tries once more.
  const [engine, setEngine] = useState<Engine | 'missing' | 'failed'>();
  useEffect(() => {
    if (engine) return;
    import('./scene').then(setEngine, (failure) => {
      LOG.warn('The engine of the map could not be loaded:', failure);
      setEngine('failed');
    });
  }, [engine]);
  return [engine, setEngine] as const;
}

/**
 * The page keeps the edited map in its own state, apart from the store. Tools and touches replace
 * that state, an effect hands its items and mark to the scene, and saving writes it back through
 * an action. The scene exists only after the engine has loaded and its surface has reported ready,
 * so calls to it before then are skipped.
 */
export const LayoutComponent = ({navigation}: VorentaMapProps) => {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const [engine, setEngine] = useEngine();
  const [scene, setScene] = useState<MapScene>();
  const [isReady, setReady] = useState(false);
  // Read from the store once, on the first render. Later changes in the store do not overwrite
  // what is being edited.
  const [state, setState] = useState(() => map.openMap(getState().device.nodesLocationMap));
  const [mode, setMode] = useState<MapMode>(demo);
  const [isPairing, setPairing] = useState(false);
  useHiddenTabBar(navigation);

  // biome-ignore lint/correctness/useExhaustiveDependencies: once, as the page opens
  useEffect(() => {
    if (cloudFlags(getState()).isCloudLogin) actions.updateDisGroup({});
  }, []);
  // Rebuilds the boxes when the records or the mark change. A change of the target alone draws
  // nothing new, since the scene does not show it.
  useEffect(() => scene?.show(state.items, state.marked), [scene, state.items, state.marked]);
  const isStill = useReducedMotion();
  useEffect(() => scene?.setTurning(mode === demo && !isStill), [scene, mode, isStill]);
  useEffect(() => {
    // Subscribed again for each new scene, because the handlers hold the scene they were made
    // with.
    const ends = [
      navigation.addListener('blur', () => scene?.setPaused(true)),
      navigation.addListener('focus', () => scene?.setPaused(false)),
    ];
    return () => {
      for (const end of ends) end();
    };
  }, [navigation, scene]);

  const touch = useMapTouch({
    scene,
    isEditing: mode === edit,
    // The floor becomes "no key", which clears both the target and the mark.
    onPick: (picked) => setState((before) => map.pick(before, picked === 'floor' ? undefined : picked)),
    // Puts the final place into the record. The scene moved just its drawing, so without this the
    // next show would put the item back.
    onMoved: (key, to) => setState((before) => map.moveTo(before, key, to)),
  });
  // Lets "start" read the current engine while it stays the same function from render to render,
  // as it depends on getState alone.
  const loaded = useRef(engine);
  loaded.current = engine;
  const start = useCallback(
    (surface: Surface3d) => {
      if (typeof loaded.current !== 'object') return () => undefined;
      const made = loaded.current.createMapScene(surface, map.controlsOf(getState().device.nodesLocationMap));
      setScene(made);
      void made.ready.then(() => setReady(true));
      // Goes back to the surface as the way to end this scene: it stops the frames and frees the
      // boxes and the renderer.
      return made.end;
    },
    [getState],
  );

  // Makes a press handler from a change of the map. The change gets the latest state, so quick
  // presses add up: two on "Lengthen" take a scale of 1 to 1.2.
  const change = (by: (before: map.MapState) => map.MapState) => () => setState(by);
  const tool = (icon: MapTool['icon'], label: string, onPress: () => void): MapTool => ({icon, label, onPress});
  // Taken from the target and not from the mark, so the tools for an item stay after a second
  // press has unmarked it.
  const target = map.targetOf(state);
  // With a target come the tools for its kind, and removal for any kind; without one, the tools
  // that add a girder or a light.
  const tools = target
    ? [
        ...(target.name === 'node' ? [tool('bluetooth', t('PairBtAddr'), () => setPairing(true))] : []),
        ...(target.name === 'girder'
          ? [
              tool(
                'arrow-expand-horizontal',
                t('Lengthen'),
                change((before) => map.lengthen(before, 1)),
              ),
              tool(
                'arrow-collapse-horizontal',
                t('Shorten'),
                change((before) => map.lengthen(before, -1)),
              ),
              tool('rotate-right', t('Rotate'), change(map.rotate)),
            ]
          : []),
        tool('trash-can-outline', t('Remove'), change(map.removeMesh3d)),
      ]
    : [tool('plus', t('Girder'), change(map.newMesh3dGirder)), tool('plus', t('Light'), change(map.newMesh3dNode))];
  // Starts from the record that the store holds at this moment and replaces its innerCores, so the
  // other fields, such as orbitControls, are kept.
  const save = () => {
    actions.saveNodesLocationMap(map.mapToSave(getState().device.nodesLocationMap, state));
    say('Saved');
  };

  return (
    <View style={styles.page}>
      <View {...touch} collapsable={false} role="img" aria-label={t('Demo')} aria-busy={!isReady} style={styles.view}>
        {typeof engine === 'object' && (
          <engine.scene3d.Surface onReady={start} onMissing={() => setEngine('missing')} style={styles.view} />
        )}
        {!engine && <Loading text={t('Loading')} />}
        {engine === 'missing' && <Message picture="no-answer" title={t('DeviceNotSupport')} />}
        {engine === 'failed' && (
          <Message
            picture="no-answer"
            title={t('NetworkLinkError')}
            button={{label: t('Refresh'), onPress: () => setEngine(undefined)}}
          />
        )}
      </View>
      <MapTools mode={mode} onMode={setMode} tools={tools} onSave={save} />
      {mode !== edit && (
        <View style={styles.back}>
          <IconButton icon="arrow-left" label={t('Back')} onPress={navigation.goBack} />
        </View>
      )}
      {isPairing && <PairDialog onClose={() => setPairing(false)} />}
    </View>
  );
};

const styles = StyleSheet.create({
  // as the lower end of the sky
  page: {flex: 1, backgroundColor: '#D5D5E0'},
  view: {flex: 1, minHeight: 0},
  back: {position: 'absolute', top: size.statusBar, left: margin.page},
});
