import type {ReactNode} from 'react';
import {StyleSheet, View} from 'react-native';
import {model_id_without_gateway} from '../../../common/models';
import {t} from '../../../configs/t';
import {colors, margin, space, type} from '../../../shell/theme';
import {Dialog, EasyCustomPicker, type PickerOption} from '../../../shell/widgets';

export interface FilterProps {
  label: string;
  options: readonly PickerOption[];
  value: string | number;
  onChange(value: string | number): void;
}

/** Stands for all models; no model has this number. */
const ALL_MODELS = 1949;

export const modelFilter = (model: number | undefined, onChange: (model?: number) => void): FilterProps => ({
  label: t('Model'),
  options: [{label: t('AllModels'), value: ALL_MODELS}, ...model_id_without_gateway],
  value: model ?? ALL_MODELS,
  onChange: (value) => onChange(value === ALL_MODELS ? undefined : Number(value)),
});

interface AddDialogProps {
  filters: readonly FilterProps[];
  onClose(): void;
  onAdd(): void;
  /** the lights to choose from */
  children: ReactNode;
}

export const AddDialog = ({filters, onClose, onAdd, children}: AddDialogProps) => (
  <Dialog
    visible
    isList
    size="tall"
    title={t('AddDevices')}
    onClose={onClose}
    button={{label: t('Add'), onPress: onAdd}}
  >
    <View style={styles.filters}>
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
    </View>
    {children}
  </Dialog>
);

const styles = StyleSheet.create({
  // The choice may wrap, its name may not.
  label: {...type.second, color: colors.soft, marginRight: space.s, flexShrink: 0},
  filters: {gap: space.s, paddingHorizontal: margin.page, paddingBottom: space.s},
});
