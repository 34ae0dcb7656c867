/*
 * Lists the groups of one area and narrows them by a name typed above the list. The area comes
 * whole with the route and nothing is read from the store or the server, so later changes to it do
 * not show here. What is typed is the only state; the rows follow from it at each drawing.
 */
import {useState} from 'react';
import {StyleSheet, View} from 'react-native';
import type {AreaRecord} from '../../../common/cloudRecords';
import {isNamedLike} from '../../../common/nodeFilters';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {margin, space} from '../../../shell/theme';
import {useHiddenTabBar} from '../../../shell/useHiddenTabBar';
import {Counts, List, ListFrame, Row, Screen, SearchField} from '../../../shell/widgets';

interface VorentaAreaProps {
  navigation: Parameters<typeof useHiddenTabBar>[0] & {goBack(): void};
  route: {params?: {area?: Partial<AreaRecord>}};
}

/** The groups of an area, as they were when it was opened. */
export const LayoutComponent = ({navigation, route}: VorentaAreaProps) => {
  // An absent area, name or list of groups gives an empty title and the hint for an area without
  // groups. The defaults stand in for undefined alone, not for null.
  const {name = '', groups = []} = route.params?.area ?? {};
  const [groupName, setGroupName] = useState('');
  useHiddenTabBar(navigation);

  const isFound = isNamedLike(groupName);
  // The count above the list takes all groups, not these: with 12 groups and 3 found it stays at
  // 12. When none is found, the length of groups decides between the button that clears the search
  // and the hint to add groups.
  const found = groups.filter((group) => isFound(group.name));
  return (
    <Screen title={name} onBack={navigation.goBack}>
      <ListFrame
        head={
          <>
            <View style={styles.head}>
              <SearchField label={t('PleaseEnterGroupName')} value={groupName} onChange={setGroupName} />
            </View>
            <View style={styles.count}>
              <Counts counts={[{label: t('GroupAmount'), value: groups.length}]} />
            </View>
          </>
        }
      >
        <List
          rows
          items={found}
          keyOf={({id}, place) => String(id ?? place)}
          draw={(group) => <Row label={group.name ?? ''} />}
          empty={
            groups.length
              ? {
                  title: `${t('Group')}: 0`,
                  text: groupName,
                  button: {label: t('Clear'), onPress: () => setGroupName('')},
                }
              : {picture: 'man-add-light', title: t('PleaseAddGroupInAreaFirstOnTheWebpage'), text: config.domain}
          }
        />
      </ListFrame>
    </Screen>
  );
};

const styles = StyleSheet.create({
  head: {flexDirection: 'row', paddingHorizontal: margin.page, paddingTop: space.m},
  count: {paddingHorizontal: margin.page + space.s, paddingVertical: space.m},
});
