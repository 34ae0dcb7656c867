import {ScrollView, StyleSheet, View} from 'react-native';
import type {Actions} from '../../../cloud/actions';
import {appIdentity, config} from '../../../configs/config';
import {isVorenta} from '../../../configs/project';
import {t} from '../../../configs/t';
import {space} from '../../../shell/theme';
import {useTaps} from '../../../shell/useTaps';
import {DriftingCircles, Picture, Press, Screen, Text} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';

export const mapStateToProps = ({localPersistence, user}: RootState) => ({
  /** the developer switch is open */
  addrChangeable: localPersistence.serverAddrChangeable,
  email: user.secret?.email,
});

interface AboutProps extends ReturnType<typeof mapStateToProps> {
  actions: Pick<Actions, 'saveServerAddressChangeable' | 'toast'>;
  navigation: {goBack: () => void; navigate: (route: 'FactoryMode' | 'DeveloperOptions') => void};
}

/** ms */
const NOTE = 500;
const isOrvik = config.project === 'Orvik';

export const LayoutComponent = ({actions, navigation, addrChangeable, email}: AboutProps) => {
  const onVersion = useTaps(() => {
    actions.saveServerAddressChangeable(true);
    actions.toast(t(isOrvik ? 'CanEnterFactoryMode' : 'Dev'), NOTE);
  });
  const developers = isOrvik
    ? {text: t('FactoryMode'), onPress: () => navigation.navigate('FactoryMode')}
    : {text: t('Dev'), onPress: () => navigation.navigate('DeveloperOptions')};
  const version = ` v${config.package.version}`;

  return (
    <Screen title={t('About')} onBack={navigation.goBack} right={addrChangeable ? developers : undefined}>
      <DriftingCircles />
      <ScrollView contentContainerStyle={styles.page}>
        <View style={styles.title}>
          <Text color="barText" style={styles.brand}>
            Wiskel
          </Text>
          <Press label={version} onPress={onVersion}>
            <Text kind="bar" color="barText">
              {version}
            </Text>
          </Press>
        </View>
        {addrChangeable && (
          <Text kind="bar" color="barText">
            {`sha${config.package.gitSha}`}
          </Text>
        )}
        <Text color="barText">{`© ${appIdentity.displayName}`}</Text>
        {typeof email === 'string' && <Text color="barSoft">{email}</Text>}
        <Picture name={isVorenta() ? 'logo' : 'orvik-logo'} width={140} height={50} />
      </ScrollView>
    </Screen>
  );
};

const styles = StyleSheet.create({
  page: {flexGrow: 1, alignItems: 'center', padding: space.xl, gap: space.m},
  title: {flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', alignItems: 'center'},
  brand: {fontSize: 30, lineHeight: 38},
});
