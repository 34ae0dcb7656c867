import {type ReactNode, useState} from 'react';
import {StyleSheet} from 'react-native';
import {model_id_without_gateway} from '../../../common/models';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {colors, space, type} from '../../../shell/theme';
import {Button, Dialog, EasyCustomPicker, IconButton, type PickerOption} from '../../../shell/widgets';
import {LightsInGroups, useLightsInGroups, type Whereabouts} from './LightsInGroups';

export interface FilterProps {
  label: string;
  options: readonly PickerOption[];
  value: string | number;
  /** leaves nothing out */
  all: string | number;
  onChange(value: string | number): void;
}

/** Stands for all models; no model has this number. */
const ALL_MODELS = 1949;

export const modelFilter = (model: number | undefined, onChange: (model?: number) => void): FilterProps => ({
  label: t('Model'),
  options: [{label: t('AllModels'), value: ALL_MODELS}, ...model_id_without_gateway],
  value: model ?? ALL_MODELS,
  all: ALL_MODELS,
  onChange: (value) => onChange(value === ALL_MODELS ? undefined : Number(value)),
});

interface AddDialogProps extends Whereabouts {
  filters: readonly FilterProps[];
  onClose(): void;
  onAdd(): void;
  isBusy?: boolean;
  /** None is left to choose from. */
  areAllTaken: boolean;
  /** the lights to choose from */
  children: ReactNode;
}

export const AddDialog = ({filters, onClose, onAdd, isBusy, areAllTaken, children, ...where}: AddDialogProps) => {
  const [isFiltering, setFiltering] = useState(false);
  const [isSeeking, setSeeking] = useState(false);
  // Whoever looks for one of them would not know why it is missing here.
  const taken = useLightsInGroups(where);
  const isFiltered = filters.some(({value, all}) => value !== all);
  const endFiltering = () => setFiltering(false);
  return (
    <Dialog
      visible
      isList
      size="tall"
      title={t('AddDevices')}
      onClose={onClose}
      button={{label: t('Add'), onPress: onAdd, busy: isBusy}}
      tool={
        <IconButton
          icon={isFiltered ? 'filter' : 'filter-outline'}
          label={t('Filter')}
          pressed={isFiltered}
          onPress={() => setFiltering(true)}
        />
      }
    >
      {areAllTaken ? (
        <LightsInGroups isEverywhere={where.isEverywhere} lights={taken} title={t('EveryDeviceHasAGroup')} />
      ) : (
        children
      )}
      {!areAllTaken && config.mutexGroup && taken.length > 0 && (
        <Button kind="plain" wide label={`${t('LightsInGroups')}: ${taken.length}`} onPress={() => setSeeking(true)} />
      )}
      <Dialog
        visible={isSeeking}
        goesOn
        isList
        size="tall"
        title={t('LightsInGroups')}
        onClose={() => setSeeking(false)}
      >
        <LightsInGroups isEverywhere={where.isEverywhere} lights={taken} />
      </Dialog>
      <Dialog
        visible={isFiltering}
        goesOn
        title={t('Filter')}
        onClose={endFiltering}
        button={{label: t('Confirm'), onPress: endFiltering}}
      >
        {filters.map(({label, options, value, onChange}) => (
          <EasyCustomPicker
            key={label}
            label={label}
            fieldIndiText={`${label}:`}
            styleFieldIndiText={styles.label}
            options={options}
            itemValue={value}
            onChange={(option) => option && onChange(option.value)}
          />
        ))}
      </Dialog>
    </Dialog>
  );
};

const styles = StyleSheet.create({
  // The choice may wrap, its name may not.
  label: {...type.second, color: colors.soft, marginRight: space.s, flexShrink: 0},
});
