/*
 * Shows one switch that takes its value from the store and passes a change straight to an action.
 * There is no local copy, so the switch moves when the store does.
 */
import {ScrollView, StyleSheet} from 'react-native';
import {useSelector} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {t} from '../../../configs/t';
import {margin, size} from '../../../shell/theme';
import {Row, RowFrame, Screen, Switch} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';

export const LayoutComponent = ({navigation}: {navigation: {goBack(): void}}) => {
  const actions = useActions();
  const isForced = useSelector(({localPersistence}: RootState) => localPersistence.forceBtDimming);
  // Used twice: as the text of the row and as the label of the switch at its end.
  const label = t('ForceDimmingByBluetoothOfPhone');
  return (
    <Screen title={t('DeveloperOptions')} onBack={navigation.goBack}>
      <ScrollView contentContainerStyle={styles.page}>
        <RowFrame first last>
          <Row
            label={label}
            minHeight={64}
            end={<Switch label={label} value={isForced} onChange={actions.saveForceBtDimming} />}
          />
        </RowFrame>
      </ScrollView>
    </Screen>
  );
};

/**
 * `paddingBottom` takes precedence over `padding` on that side.
 */
const styles = StyleSheet.create({page: {padding: margin.page, paddingBottom: size.tabBarRoom}});
