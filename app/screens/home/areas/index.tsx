// The areas of the account: sets of groups that are switched and dimmed as one, over the server alone.

import {type Ref, useEffect, useRef, useState} from 'react';
import {useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {VorentaController} from '../../../cloud/vorenta';
import type {AreaRecord} from '../../../common/cloudRecords';
import {type LightState, stateOfGroup} from '../../../common/lightState';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {useNoAnswer} from '../../../shell/noAnswer';
import {StaleNotice} from '../../../shell/StaleNotice';
import {useAgain} from '../../../shell/useAgain';
import {ActivityIndicatorModal, List, ListFrame} from '../../../shell/widgets';
import {pick} from '../../../store/device/keep';
import {currentMesh} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {type AppEvents, eventEmitter} from '../../../utils/eventEmitter';
import {ChannelsDialog} from '../shared/ChannelsDialog';
import {queueOf} from '../shared/queue';
import {type TabPageHandle, useTabPage} from '../shared/tabPage';
import {useDrawnWhenShown} from '../shared/useDrawnWhenShown';
import {createWishes} from '../shared/wishes';
import {AreaCard} from './AreaCard';
import {createAreaControl, keyOfArea} from './areaControl';
import {type AreaList, createAreaList, firstAreaList} from './areaList';

interface AreasPageProps {
  mapId: number;
  navigation: {navigate(route: string, parameters?: object): void};
  /** false while the home shows another of its pages */
  isShown?: boolean;
  ref?: Ref<TabPageHandle>;
}

/**
 * Only these fields are taken from a status report. The groups of the area are left as they are,
 * and the gateway counts have an event of their own.
 */
const reported = ['name', 'onOff', 'level', 'chnCfg', 'transitionTime', 'groupIntervalTime'] as const;

export const AreasPage = ({mapId, navigation, isShown = true, ref}: AreasPageProps) => {
  const actions = useActions();
  const store = useStore<RootState>();
  const {getState} = store;
  // Without a current mesh that has an `sn` the list is drawn empty, even if areas are known.
  const hasMesh = useSelector(({device}: RootState) => !!currentMesh(device)?.sn);
  // Starts with the areas already in the store, so they can be shown before the server answers. If
  // there are none, `areas` stays undefined and the loading text appears instead.
  const [first] = useState(() => ({...firstAreaList, areas: getState().user.areaMap?.areas}));
  const [{areas, isLoading, hasFailed}, show] = useState<AreaList>(first);
  const [openId, setOpenId] = useState<number>();
  const [isSaving, setSaving] = useState(false);

  // These objects hold on to each other and to running commands, so they are made once and live as
  // long as the page. They also keep the `mapId` and `navigation` of the first drawing; another
  // map needs a newly mounted page.
  const [{list, wishes, control, open, adjust}] = useState(() => {
    // May reject: the list catches that, keeps its areas and sets `hasFailed`. The store is given
    // the areas only after a successful answer.
    const load = async () => {
      const areas = await VorentaController.getAreaList({mapId});
      actions.saveAreaMap({id: mapId, areas});
      return areas;
    };
    const list = createAreaList(load, show, first);
    const wishes = createWishes<LightState>(queueOf(store));
    const control = createAreaControl({getState, actions, wishes, list});
    return {
      list,
      wishes,
      control,
      open: (area: AreaRecord) => navigation.navigate('VorentaArea', {area}),
      adjust: (area: AreaRecord) => control.canOpen(area) && setOpenId(area.id),
    };
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: they are the records
  useEffect(wishes.follow, [areas]);
  useTabPage(ref, list.reload, true);
  // Runs once per mounted page, since `list` never changes.
  useEffect(() => {
    void list.reload();
    // Goes through `list.change`, so a report that arrives during a reload is applied again to the
    // answer, which may be older.
    const takeStatus = ({areaId, ...report}: AppEvents['WebSocketAreaStatus']) =>
      list.change(areaId, (area) => ({...area, ...pick(report as Partial<AreaRecord>, reported)}));
    const takeCounts = ({areaId, onlineCnt, offlineCnt}: AppEvents['WebSocketAreaGatewayCount']) =>
      list.change(areaId, (area) => ({...area, gatewayOnlineCnt: onlineCnt, gatewayOfflineCnt: offlineCnt}));
    eventEmitter.on('WebSocketAreaStatus', takeStatus);
    eventEmitter.on('WebSocketAreaGatewayCount', takeCounts);
    // `off` needs the very functions given to `on`, which is why both handlers have names.
    return () => {
      eventEmitter.off('WebSocketAreaStatus', takeStatus);
      eventEmitter.off('WebSocketAreaGatewayCount', takeCounts);
    };
  }, [list]);

  // Asks again only while the page is shown, the last answer failed and no request is running.
  useAgain(isShown && hasFailed && !isLoading, () => void list.reload());

  /** what is being saved while nothing else can be pressed */
  const saving = useRef<object>(undefined);
  // Also used by the back button. Clearing `saving` tells a `keep` that is still running that its
  // end no longer concerns the page.
  const leave = () => {
    saving.current = undefined;
    setSaving(false);
    setOpenId(undefined);
  };
  // An undefined `transitionMs` closes without storing anything, whereas null counts as a value
  // and is stored. While something is being saved, further calls are ignored.
  const close = async (area: AreaRecord, transitionMs?: number | null) => {
    if (saving.current) return;
    if (transitionMs === undefined) return leave();
    // A fresh object marks this one saving. If the user goes back during `keep` and opens another
    // area, the marks differ when `keep` ends, and the newly opened dialog is not closed.
    const own = {};
    saving.current = own;
    setSaving(true);
    await control.keep(area, transitionMs);
    if (saving.current === own) leave();
  };
  const refresh = () => {
    // Failures of earlier commands are dropped first, so the cards do not go on showing them
    // beside fresh records.
    wishes.forgetFailures();
    void list.reload();
  };
  const button = {label: t('Refresh'), onPress: refresh, busy: isLoading};
  const noAnswer = useNoAnswer(refresh, isLoading);
  // Looked up at each drawing rather than stored, so the dialog follows reports, and disappears if
  // a reload no longer lists the area.
  const opened = areas?.find(({id}) => id === openId);
  return useDrawnWhenShown(isShown, () => (
    <>
      <ListFrame
        foot={!!areas?.length && <StaleNotice hasFailed={hasFailed} onRefresh={refresh} isLoading={isLoading} />}
      >
        <List
          items={(hasMesh && areas) || []}
          keyOf={keyOfArea}
          draw={(area) => <AreaCard {...{area, wishes, control}} onOpen={open} onChannels={adjust} />}
          refreshing={isLoading}
          onRefresh={refresh}
          hasRefreshButton={hasFailed}
          loading={areas ? undefined : t('FetchingDataFromServer')}
          failed={hasFailed ? noAnswer : undefined}
          empty={{picture: 'add-area', title: t('PleaseAddSomeAreasOnTheWebpage'), text: config.domain, button}}
        />
      </ListFrame>
      {opened && (
        <ChannelsDialog
          name={opened.name ?? ''}
          known={stateOfGroup(opened)}
          wishes={wishes}
          wishKey={keyOfArea(opened)}
          adjust={(changes, isStep) => control.adjust(opened, changes, isStep)}
          onClose={(transitionMs) => void close(opened, transitionMs)}
        />
      )}
      {/* The back button takes the box away, but not the request. */}
      <ActivityIndicatorModal visible={isSaving} text={t('Saving')} onRequestClose={leave} />
    </>
  ));
};
