import {StyleSheet, View} from 'react-native';
import {nameLetters} from '../../../common/nameLetters';
import type {MeshGroup} from '../../../common/records';
import {t} from '../../../configs/t';
import {margin, space} from '../../../shell/theme';
import {Field, IconButton, SearchField, Text, useTypeScale} from '../../../shell/widgets';

interface GroupHeadProps {
  group: MeshGroup;
  /** The server has addresses of its own for the group, and a new one gets its address with its first lamp. */
  hasAddress: boolean;
  name: string;
  onName(name: string): void;
  onNameEnd(): void;
  onBack(): void;
  onDelete(): void;
  isBusy: boolean;
}

const LEAST_NAME = 130;

const addressText = ({group_address}: MeshGroup) => `@${(group_address & 0xffff).toString(16).padStart(4, '0')} `;

export const GroupHead = (props: GroupHeadProps) => {
  const {group, hasAddress, name, onName, onNameEnd, onBack, onDelete, isBusy} = props;
  // In large type the name takes the line, and the rest stands below it.
  const flexBasis = LEAST_NAME * useTypeScale();
  return (
    <View style={[styles.line, styles.head]}>
      <View style={styles.back}>
        <IconButton icon="arrow-left" label={t('Back')} color="barText" onPress={onBack} />
      </View>
      <Field
        label={t('GroupName')}
        value={name}
        onChangeText={onName}
        onBlur={onNameEnd}
        maxLength={nameLetters.group}
        style={{...styles.name, flexBasis}}
      />
      {hasAddress && (
        <Text kind="second" color="barSoft" style={styles.address}>
          {addressText(group)}
        </Text>
      )}
      <IconButton
        icon="trash-can-outline"
        label={t('DeleteGroup')}
        color="barText"
        disabled={isBusy}
        onPress={onDelete}
      />
    </View>
  );
};

interface GroupToolsProps extends Pick<GroupHeadProps, 'isBusy'> {
  search: string;
  onSearch(text: string): void;
  onAdd(): void;
  /** the empty page has a main button of its own */
  isEmpty: boolean;
}

export const GroupTools = ({search, onSearch, onAdd, isBusy, isEmpty}: GroupToolsProps) => (
  <View style={styles.line}>
    <SearchField label={t('PleaseEnterLightName')} value={search} onChange={onSearch} />
    <IconButton
      kind={isEmpty ? 'outlined' : 'filled'}
      icon="plus"
      label={t('AddLight')}
      disabled={isBusy}
      onPress={onAdd}
    />
  </View>
);

const styles = StyleSheet.create({
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: margin.between,
    paddingHorizontal: margin.page,
    paddingTop: space.s,
  },
  back: {marginLeft: -space.s, marginRight: -space.s},
  head: {flexWrap: 'wrap', justifyContent: 'flex-end'},
  name: {flexGrow: 1, flexShrink: 1},
  address: {marginLeft: 'auto'},
});
