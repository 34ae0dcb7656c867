import {useEffect, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {useSelector} from 'react-redux';
import type {LightPages} from '../../../cloud/vorenta/lightPages';
import {modelLabel} from '../../../common/models';
import {checkNodeIsGateway} from '../../../common/nodeKinds';
import type {MeshGroup, MeshNode} from '../../../common/records';
import {t} from '../../../configs/t';
import {useNoAnswer} from '../../../shell/noAnswer';
import {margin, size} from '../../../shell/theme';
import {useAgain} from '../../../shell/useAgain';
import {List, Picture, Row, TickBox} from '../../../shell/widgets';
import {validMeshes} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import {say} from '../../../utils/say';
import {AddDialog, type FilterProps, modelFilter} from './AddDialog';
import {noCandidates} from './faces';
import type {CandidateFilters} from './serverMembership';

interface CandidateDialogProps {
  /** that they are to join */
  group: MeshGroup;
  pages: LightPages;
  filters: CandidateFilters;
  onFilter(filters: CandidateFilters): void;
  onRefresh(): void;
  onEnd(): void;
  onClose(): void;
  onAdd(lights: readonly MeshNode[]): void;
}

interface Choice {
  /** also those that the server has yet to list */
  areAllMeant: boolean;
  /** MACs of those of whom the opposite holds */
  pressed: ReadonlySet<string>;
}

const nobody: Choice = {areAllMeant: false, pressed: new Set()};
const everybody: Choice = {...nobody, areAllMeant: true};

const meshNames = (state: RootState) => {
  const {device, isCloudLogin} = viewOf(state);
  const meshs = validMeshes(device.ndata, {...device, isCloudLogin});
  return meshs.map(({c_client_config}) => c_client_config.name).join('\n');
};

/** Lights of the account that may join the group, as the server lists them. */
export const CandidateDialog = (props: CandidateDialogProps) => {
  const {group, pages, filters, onFilter, onRefresh, onEnd, onClose, onAdd} = props;
  const names = useSelector(meshNames).split('\n');
  const hasLights = useSelector((state: RootState) => viewOf(state).nodesFetched.length > 0);
  const [choice, choose] = useState(nobody);
  const {areAllMeant, pressed} = choice;
  const lights = pages.lights ?? [];
  const isTicked = ({m}: MeshNode) => pressed.has(m) !== areAllMeant;
  const chosen = lights.filter(isTicked);
  const isFiltered = !!(filters.meshName || filters.status || filters.model !== undefined);
  const areAllTicked = lights.length > 0 && chosen.length === lights.length;

  const whyNone = noCandidates(hasLights, isFiltered);
  const areAllTaken = !whyNone && !lights.length && !pages.isLoading && !pages.hasFailed;

  // biome-ignore lint/correctness/useExhaustiveDependencies: one page after the other, and none again that did not come
  useEffect(() => {
    if (areAllMeant && pages.hasMore) onEnd();
  }, [areAllMeant, lights.length]);

  useAgain(pages.hasFailed && !pages.isLoading, onRefresh);
  const {button, ...noAnswer} = useNoAnswer(onRefresh, pages.isLoading);

  const change = (changes: Partial<CandidateFilters>) => {
    choose(nobody);
    onFilter({...filters, ...changes});
  };
  const tick = (mac: string) => {
    const next = new Set(pressed);
    if (!next.delete(mac)) next.add(mac);
    choose({areAllMeant, pressed: next});
  };
  const add = () => {
    if (!chosen.length) return say('SelectAOrMore');
    if (!areAllMeant || !pages.hasMore) return onAdd(chosen);
    // The others would stay outside without a word.
    say('FetchingDataFromServer');
    onEnd();
  };
  const choices: FilterProps[] = [
    {
      label: t('MeshName'),
      options: [{label: t('AllMeshes'), value: ''}, ...names.map((name) => ({label: name, value: name}))],
      value: filters.meshName,
      all: '',
      onChange: (value) => change({meshName: String(value)}),
    },
    {
      label: t('Status'),
      options: [
        {label: t('AllStatuses'), value: ''},
        {label: t('Online'), value: 'online'},
        {label: t('Offline'), value: 'offline'},
      ],
      value: filters.status,
      all: '',
      onChange: (value) => change({status: String(value)}),
    },
    modelFilter(filters.model, (model) => change({model})),
  ];

  return (
    <AddDialog
      {...{group, areAllTaken, onClose}}
      isEverywhere
      filters={choices}
      onAdd={add}
      isBusy={areAllMeant && pages.isLoading}
    >
      <View style={styles.all}>
        <Row
          label={t('SelectAll')}
          start={<TickBox checked={areAllTicked} />}
          checked={areAllTicked}
          disabled={!lights.length}
          onPress={() => choose(chosen.length ? nobody : everybody)}
        />
      </View>
      <List
        items={lights}
        keyOf={({m}) => m}
        extraData={choice}
        draw={(light) => (
          <Row
            ground="apart"
            minHeight={size.deviceRow}
            checked={isTicked(light)}
            start={
              <>
                <TickBox checked={isTicked(light)} />
                <Picture
                  name={checkNodeIsGateway({node: light}) ? 'device-gateway' : 'device-node'}
                  width={28}
                  height={28}
                />
              </>
            }
            label={modelLabel(light.t) ?? ''}
            labelKind="second"
            // Each mesh may have a "Lamp 1".
            note={filters.meshName ? undefined : light.mn}
            value={[light.if === 1 && '🎭', light.n].filter(Boolean).join(' ')}
            onPress={() => tick(light.m)}
          />
        )}
        refreshing={pages.isLoading}
        onRefresh={onRefresh}
        onEndReached={onEnd}
        loading={pages.isLoading ? t('Waiting') : undefined}
        failed={pages.hasFailed ? {...noAnswer, button: {...button, kind: 'small'}} : undefined}
        empty={whyNone ?? {}}
      />
    </AddDialog>
  );
};

const styles = StyleSheet.create({all: {paddingHorizontal: margin.page}});
