/*
 * Lists the four things users can change about themselves, each of which leads to a page of its
 * own. Nothing is loaded or stored here.
 */
import {t} from '../../../configs/t';
import {MenuPage} from '../shared/MenuPage';

type Route = 'UserSettingName' | 'UserSettingPasswd' | 'UserSettingAddr' | 'UserSettingEmail';

export interface UserSettingProps {
  navigation: {goBack: () => void; navigate: (route: Route) => void};
}

export const LayoutComponent = ({navigation}: UserSettingProps) => {
  // Takes finished text rather than a key, since one label is fixed Chinese. The Route type
  // rejects a misspelt page at compile time.
  const to = (label: string, route: Route) => ({label, onPress: () => navigation.navigate(route)});
  return (
    <MenuPage
      title={t('UserSetting')}
      onBack={navigation.goBack}
      items={[
        to(t('ChangeName'), 'UserSettingName'),
        to(t('ChangePassword'), 'UserSettingPasswd'),
        to(t('City'), 'UserSettingAddr'),
        to('邮箱', 'UserSettingEmail'),
      ]}
    />
  );
};
