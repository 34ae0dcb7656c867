/*
 * Fills the shared about page with a brand, the maker's web address, a picture and its own message
 * for the moment the developer switch opens. While addrChangeable is true, the right slot of the
 * bar leads to FactoryMode; otherwise the slot stays empty.
 */
import {settings} from '../../../configs/settings';
import {t} from '../../../configs/t';
import {Picture} from '../../../shell/widgets';
import {AboutPage, type AboutPageProps, aboutProps} from '../shared/AboutPage';

export const mapStateToProps = aboutProps;

interface PeerAboutProps extends ReturnType<typeof mapStateToProps>, Pick<AboutPageProps, 'actions'> {
  navigation: {goBack(): void; navigate(route: 'FactoryMode'): void};
}

/** Both editions with gateway buses are versions of one product, and say so. */
export const LayoutComponent = ({navigation, ...page}: PeerAboutProps) => (
  <AboutPage
    {...page}
    brand="Halvane"
    maker={settings.makerWebAddress}
    opened={t('CanEnterFactoryMode')}
    right={
      page.addrChangeable ? {text: t('FactoryMode'), onPress: () => navigation.navigate('FactoryMode')} : undefined
    }
    onBack={navigation.goBack}
  >
    <Picture name="bus-lamp" width={140} height={50} />
  </AboutPage>
);
