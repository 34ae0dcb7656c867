/*
 * Draws an empty screen titled Login whose back button leaves the page.
 */
import {t} from '../../../configs/t';
import {Screen} from '../../../shell/widgets';

export const LayoutComponent = ({navigation}: {navigation: {goBack: () => void}}) => (
  <Screen title={t('Login')} onBack={navigation.goBack} />
);
