/*
 * Shows a menu with clearing the cache and the About page, and a button for logging out. Clearing
 * reports back through callbacks, each of which ends in a toast. Logging out is left to
 * askToLogOut, which gets the actions.
 */
import type {Actions} from '../../../cloud/actions';
import {t} from '../../../configs/t';
import {askToLogOut} from '../shared/askToLogOut';
import {MenuPage} from '../shared/MenuPage';

export interface SettingProps {
  actions: Actions;
  navigation: {goBack: () => void; navigate: (route: 'About') => void};
}

export const LayoutComponent = ({actions, navigation}: SettingProps) => {
  const clearCache = () =>
    actions.clearCache({
      // The text is looked up when the outcome arrives, not when the clearing starts.
      resolved: () => actions.toast(t('CacheClearSuccess')),
      rejected: () => actions.toast(t('Fail')),
    });
  return (
    <MenuPage
      title={t('Setting')}
      onBack={navigation.goBack}
      items={[
        {label: t('ClearCache'), onPress: clearCache},
        {label: t('About'), onPress: () => navigation.navigate('About')},
      ]}
      button={{label: t('Logout'), onPress: () => askToLogOut(actions)}}
    />
  );
};
