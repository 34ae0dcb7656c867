import {type Ref, useImperativeHandle, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {space} from '../../../shell/theme';
import {Button, Dialog, EasyCustomPicker, Text} from '../../../shell/widgets';

/** Empty: no filter. */
export interface NodesFilter {
  filterMeshName: string;
  filterGroupName: string;
  /** value of one of the statuses */
  filterLightStatus: string;
}

export interface NodesFilterRequest extends NodesFilter {
  meshNames: string[];
  groupNames: string[];
  lightStatuses: {label: string; value: string}[];
  /** hears of values that differ from those handed in */
  saveCb?(filter: NodesFilter): void;
  /** everything was emptied */
  clearCb?(): void;
  /** only the server can filter by mesh and status */
  isCloudCtrl: boolean;
}

export interface NodesFilterDialogHandle {
  show(request: NodesFilterRequest): void;
  hide(): void;
}

const nothing: NodesFilter = {filterMeshName: '', filterGroupName: '', filterLightStatus: ''};
const fields = ['filterMeshName', 'filterGroupName', 'filterLightStatus'] as const;

const isEmpty = (filter: NodesFilter) => fields.every((field) => !filter[field]);
const areSame = (one: NodesFilter, other: NodesFilter) => fields.every((field) => one[field] === other[field]);

/** Languages whose labels are short enough for the larger type. */
const isShort = () => ['zh-CN', 'th-TH'].includes(config.locale);

interface ChoiceProps {
  label: string;
  options: readonly {label: string; value: string}[];
  value: string;
  /** what an empty field stands for */
  all: string;
  onChange(value: string): void;
}

const Choice = ({label, options, value, all, onChange}: ChoiceProps) => (
  <View style={styles.choice}>
    <Text kind={isShort() ? 'body' : 'model'}>{`${label}: `}</Text>
    <EasyCustomPicker
      label={label}
      options={options}
      itemValue={value}
      fieldPlaceholderText={all}
      onChange={(option) => option && onChange(option.value)}
    />
  </View>
);

const named = (names: string[]) => names.map((name) => ({label: name, value: name}));

/** Chooses what the list of lights shows. It keeps no filter: whoever opens it hands the values over, and gets them back. */
export const NodesFilterDialog = ({ref}: {ref?: Ref<NodesFilterDialogHandle>}) => {
  const [request, setRequest] = useState<NodesFilterRequest>();
  const [isShown, setShown] = useState(false);
  const [filter, setFilter] = useState(nothing);
  const [origin, setOrigin] = useState(nothing);
  // A picker holds on to what was picked; emptied, it begins anew.
  const [clearings, setClearings] = useState(0);
  const hide = () => setShown(false);

  useImperativeHandle(
    ref,
    () => ({
      show(next) {
        const {filterMeshName, filterGroupName, filterLightStatus} = next;
        const handedIn = {filterMeshName, filterGroupName, filterLightStatus};
        setRequest(next);
        setFilter(handedIn);
        setOrigin(handedIn);
        setShown(true);
      },
      hide: () => setShown(false),
    }),
    [],
  );

  if (!request) return null;
  const {meshNames, groupNames, lightStatuses, saveCb, clearCb, isCloudCtrl} = request;
  const set = (field: keyof NodesFilter) => (value: string) => setFilter((before) => ({...before, [field]: value}));

  const save = () => {
    if (!areSame(filter, origin)) saveCb?.(filter);
    hide();
  };
  const clear = () => {
    if (isEmpty(origin) && isEmpty(filter)) return;
    setOrigin(nothing);
    setFilter(nothing);
    setClearings((count) => count + 1);
    clearCb?.();
  };

  return (
    <Dialog visible={isShown} title={t('Filter')} onClose={hide} button={{label: t('Confirm'), onPress: save}}>
      <View key={clearings} style={styles.choices}>
        {isCloudCtrl && (
          <Choice
            label={t('MeshName')}
            all={t('AllMeshes')}
            options={named(meshNames)}
            value={filter.filterMeshName}
            onChange={set('filterMeshName')}
          />
        )}
        <Choice
          label={t('GroupName')}
          all={t('AllGroups')}
          options={named(groupNames)}
          value={filter.filterGroupName}
          onChange={set('filterGroupName')}
        />
        {isCloudCtrl && (
          <Choice
            label={t('Status')}
            all={t('AllStatuses')}
            options={lightStatuses}
            value={filter.filterLightStatus}
            onChange={set('filterLightStatus')}
          />
        )}
      </View>
      <Button kind="plain" label={t('Clear')} onPress={clear} />
    </Dialog>
  );
};

const styles = StyleSheet.create({
  choices: {gap: space.m},
  choice: {gap: space.xs},
});
