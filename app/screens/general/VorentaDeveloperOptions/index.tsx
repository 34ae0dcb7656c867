/*
 * Offers a scrolling page with one menu row, which leads to the route VorentaInquiryDevice. It
 * keeps no state and reads nothing from the store; both ways out go through the navigation object
 * it is given.
 */
import {ScrollView, StyleSheet} from 'react-native';
import {t} from '../../../configs/t';
import {margin} from '../../../shell/theme';
import {MenuRow, RowFrame, Screen} from '../../../shell/widgets';

export interface DeveloperOptionsProps {
  navigation: {goBack: () => void; navigate: (route: 'VorentaInquiryDevice') => void};
}

export const LayoutComponent = ({navigation}: DeveloperOptionsProps) => (
  <Screen title={t('DeveloperOptions')} onBack={navigation.goBack}>
    <ScrollView contentContainerStyle={styles.page}>
      <RowFrame first last>
        <MenuRow label={t('InquiryDevice')} onPress={() => navigation.navigate('VorentaInquiryDevice')} />
      </RowFrame>
    </ScrollView>
  </Screen>
);

const styles = StyleSheet.create({page: {padding: margin.page}});
