/*
 * Fills the shared about page with a brand, a logo and a button for developers. The configured
 * project decides where that button leads, and it is handed over only while `page.addrChangeable`
 * is set.
 */
import {config} from '../../../configs/config';
import {isVorenta} from '../../../configs/project';
import {t} from '../../../configs/t';
import {Picture} from '../../../shell/widgets';
import {AboutPage, type AboutPageProps, aboutProps} from '../shared/AboutPage';

export const mapStateToProps = aboutProps;

/**
 * Follows the return type of `mapStateToProps`, so a field added to the shared props arrives here
 * by itself.
 */
interface AboutProps extends ReturnType<typeof mapStateToProps>, Pick<AboutPageProps, 'actions'> {
  navigation: {goBack: () => void; navigate: (route: 'FactoryMode' | 'DeveloperOptions') => void};
}

const isOrvik = config.project === 'Orvik';

export const LayoutComponent = ({navigation, ...page}: AboutProps) => {
  const developers = isOrvik
    ? {text: t('FactoryMode'), onPress: () => navigation.navigate('FactoryMode')}
    : {text: t('Dev'), onPress: () => navigation.navigate('DeveloperOptions')};
  return (
    <AboutPage
      {...page}
      brand="Wiskel"
      opened={isOrvik ? t('CanEnterFactoryMode') : undefined}
      right={page.addrChangeable ? developers : undefined}
      onBack={navigation.goBack}
    >
      <Picture name={isVorenta() ? 'logo' : 'orvik-logo'} width={140} height={50} />
    </AboutPage>
  );
};
