import {StyleSheet, View} from 'react-native';
import type {MeshGroup} from '../../../common/records';
import {GROUP_NAME_LETTERS} from '../../../common/saveNewGroup';
import {t} from '../../../configs/t';
import {margin, space} from '../../../shell/theme';
import {Field, IconButton, SearchField, Text} from '../../../shell/widgets';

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

const addressText = ({group_address}: MeshGroup) => `@${(group_address & 0xffff).toString(16).padStart(4, '0')} `;

export const GroupHead = (props: GroupHeadProps) => {
  const {group, hasAddress, name, onName, onNameEnd, onBack, onDelete, isBusy} = props;
  return (
    <View style={styles.line}>
      <View style={styles.back}>
        <IconButton icon="arrow-left" label={t('Back')} color="barText" onPress={onBack} />
      </View>
      <Field
        label={t('GroupName')}
        value={name}
        onChangeText={onName}
        onBlur={onNameEnd}
        maxLength={GROUP_NAME_LETTERS}
        style={styles.name}
      />
      {hasAddress && (
        <Text kind="second" color="barSoft">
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
  name: {flex: 1},
});
