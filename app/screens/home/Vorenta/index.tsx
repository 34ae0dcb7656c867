// The first page of the app: areas, groups and single lights of the current mesh, one of them on view.

import type {NavigationProp, ParamListBase} from '@react-navigation/native';
import {useEffect, useReducer, useRef, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {shallowEqual, useSelector} from 'react-redux';
import {isValid, nodesOf} from '../../../common/nodeStatus';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {useWatchedLamps} from '../../../shell/useLamps';
import {BluetoothOff, OverSide, Screen, SIDE, useLying} from '../../../shell/widgets';
import {Uncovered} from '../../../shell/widgets/Uncovered';
import {cloudFlags} from '../../../store/cloudFlags';
import {validMeshes} from '../../../store/device/meshes';
import {isKnown, openNetwork} from '../../../store/openNetwork';
import type {RootState} from '../../../store/rootReducer';
import {AreasPage} from '../areas';
import {GroupsPage} from '../groups';
import {LightsPage} from '../lights';
import type {TabPageHandle} from '../shared/tabPage';
import {useUnfinishedChanges} from '../shared/useUnfinishedChanges';
import {EmptyHome} from './EmptyHome';
import {HomeTitles, type PageName} from './HomeTitles';
import {useCloudData} from './useCloudData';

function homeView(state: RootState) {
  const {device} = state;
  const {isCloudLogin, isCloudCtrl} = cloudFlags(state);
  const {mesh, knowledge} = openNetwork(state);
  const meshs = validMeshes(device.ndata, {...device, isCloudLogin});
  return {
    isCloudLogin,
    isCloudCtrl,
    isBluetoothOn: device.bluetoothEnabled,
    gotData: device.gotDataFromServer,
    hasMesh: !!mesh && isKnown(knowledge),
    /** The server has told of its groups, but not yet of its lamps. */
    hasGroupsAlone: !!mesh && !isKnown(knowledge) && isCloudCtrl,
    /** belongs to this server and login */
    isOwnMesh: !!mesh && meshs.includes(mesh),
    hasGroups: !!mesh?.b_screen_groups.some(({is_all_group}) => !is_all_group),
    hasNodes: nodesOf(mesh).length > 0,
    isConnecting: !isCloudCtrl && !device.connected && nodesOf(mesh).some(isValid),
  };
}

/** The value, or the one before while something is touched that a new one would move. */
function useHeldBack<T>(value: T): [T, (isTouched: boolean) => void] {
  const held = useRef(value);
  const isTouched = useRef(false);
  // A touch alone draws nothing anew.
  const [, draw] = useReducer((count: number) => count + 1, 0);
  if (!isTouched.current) held.current = value;
  const touch = (isOn: boolean) => {
    isTouched.current = isOn;
    if (!isOn && held.current !== value) draw();
  };
  return [held.current, touch];
}

/** Whoever has seen a page for so long is about to touch it. */
const SEEN_MS = 1000;

interface VorentaProps {
  navigation: NavigationProp<ParamListBase>;
  locale: string;
}

export const LayoutComponent = ({navigation, locale}: VorentaProps) => {
  const view = useSelector(homeView, shallowEqual);
  useWatchedLamps(view.isCloudCtrl);
  useUnfinishedChanges();
  const {isCloudLogin, isBluetoothOn, gotData, hasMesh, isConnecting} = view;
  // Before the first answer of the server the records may be empty, or those of another login.
  const [hasStored] = useState(!isCloudLogin || (view.isOwnMesh && (view.hasGroups || view.hasNodes)));
  const [chosen, setChosen] = useState<PageName>();
  /** The page on view at the first touch. As a state it would draw all pages again before the touch shows. */
  const touched = useRef<PageName>(undefined);

  const areas = useRef<TabPageHandle>(null);
  const lights = useRef<TabPageHandle>(null);
  const onFocus = () => {
    areas.current?.onFocusTabNavigation();
    lights.current?.onFocusTabNavigation();
  };
  const cloud = useCloudData(onFocus);
  const {isRunning, hasFailed, refresh} = cloud;
  // Nor does the page of areas go while it is in use.
  const isInAreas = (chosen ?? touched.current) === 'area';
  const lastMapId = useRef(cloud.mapId);
  if (cloud.mapId !== undefined || !isInAreas) lastMapId.current = cloud.mapId;
  const [mapId, setTitleTouched] = useHeldBack(lastMapId.current);

  // biome-ignore lint/correctness/useExhaustiveDependencies: it reads the references alone
  useEffect(() => {
    const ends = [
      navigation.addListener('focus', onFocus),
      navigation.addListener('blur', () => {
        areas.current?.onBlurTabNavigation();
        lights.current?.onBlurTabNavigation();
      }),
    ];
    return () => {
      for (const end of ends) end();
    };
  }, [navigation]);

  /** Whether there are groups is not known before the first answer either. */
  const firstPlace = useRef<number>(undefined);
  // Once they are on view they stay: the lamps are there a moment before all has been read.
  const hasPages = view.hasGroupsAlone || (hasMesh && (gotData || hasStored || firstPlace.current !== undefined));
  if (hasPages) firstPlace.current ??= view.hasGroups ? 0 : 1;

  const pages: PageName[] = mapId === undefined ? ['group', 'single'] : ['area', 'group', 'single'];
  const shown = chosen ?? touched.current ?? pages[firstPlace.current ?? 0];
  const choose = (page: PageName) => {
    setChosen(page);
    areas.current?.[page === 'area' ? 'focusTabView' : 'blurTabView']();
    lights.current?.[page === 'single' ? 'focusTabView' : 'blurTabView']();
  };
  /** The page of areas comes late, and takes no page away that is in use. */
  const keepPage = () => {
    touched.current ??= shown;
    return false;
  };
  const isFirstPage = shown !== 'area' && hasPages;
  useEffect(() => {
    if (!isFirstPage) return undefined;
    const timer = setTimeout(() => {
      touched.current ??= shown;
    }, SEEN_MS);
    return () => clearTimeout(timer);
  }, [isFirstPage, shown]);
  // On a phone that lies the titles stand beside the list, which has all the height.
  const isLying = useLying();
  const [titlesHeight, setTitlesHeight] = useState(0);
  const look = (page: PageName) => (page === shown ? styles.shown : styles.hidden);

  if (!isBluetoothOn) return <BluetoothOff name={t('Dimming')} />;
  return (
    <Screen name={t('Dimming')}>
      <Uncovered style={styles.page}>
        {hasPages ? (
          <>
            <View
              style={isLying && styles.titlesBeside}
              onLayout={({nativeEvent}) => setTitlesHeight(nativeEvent.layout.height)}
            >
              <HomeTitles
                pages={pages}
                shown={shown}
                onChoose={choose}
                onTouch={setTitleTouched}
                running={isRunning ? t('FetchingDataFromServer') : isConnecting ? t('Connecting') : undefined}
              />
            </View>
            <OverSide value={isLying ? titlesHeight : 0}>
              {/* Rows remember how they were drawn, in whatever language. */}
              <View key={locale} style={styles.shown} onStartShouldSetResponderCapture={keepPage}>
                {mapId !== undefined && (
                  <View style={look('area')}>
                    <AreasPage ref={areas} {...{mapId, navigation}} isShown={shown === 'area'} />
                  </View>
                )}
                <View style={look('group')}>
                  <GroupsPage
                    {...{navigation, hasFailed}}
                    onRefresh={refresh}
                    isReading={isRunning}
                    isShown={shown === 'group'}
                  />
                </View>
                <View style={look('single')}>
                  <LightsPage ref={lights} navigation={navigation} isShown={shown === 'single'} />
                </View>
              </View>
            </OverSide>
          </>
        ) : (
          <EmptyHome {...{cloud, navigation}} />
        )}
      </Uncovered>
    </Screen>
  );
};

const styles = StyleSheet.create({
  page: {flex: 1, paddingBottom: config.tabBarStyle.height},
  titlesBeside: {position: 'absolute', zIndex: 1, top: 0, left: 0, width: SIDE},
  shown: {flex: 1},
  hidden: {display: 'none'},
});
