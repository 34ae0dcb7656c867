/*
 * Draws the about page that several editions share: they pass in a brand, texts, a button for the
 * bar and children, while aboutProps takes the account and the developer switch from the store.
 * Enough taps on the version save the switch as open and show a short message. The page does not
 * remember this itself; it shows the additional line once addrChangeable comes back as true.
 */
import type {ReactNode} from 'react';
import {ScrollView, StyleSheet, View} from 'react-native';
import type {Actions} from '../../../cloud/actions';
import {appIdentity, config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {space} from '../../../shell/theme';
import {useTaps} from '../../../shell/useTaps';
import {DriftingCircles, type NavSlot, Press, Screen, Text} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';

/**
 * Editions spread this into their own mapStateToProps or use it as it is. The email is undefined
 * where nobody is logged in.
 */
export const aboutProps = ({localPersistence, user}: RootState) => ({
  /** the developer switch is open */
  addrChangeable: localPersistence.serverAddrChangeable,
  email: user.secret?.email,
});

export interface AboutPageProps extends ReturnType<typeof aboutProps> {
  actions: Pick<Actions, 'saveServerAddressChangeable' | 'toast'>;
  brand: string;
  /** who has made the app; its own name where absent */
  maker?: string;
  /** told when the developer switch opens */
  opened?: string;
  right?: NavSlot;
  onBack(): void;
  /** below the account */
  children?: ReactNode;
}

/** ms */
const NOTE = 500;

/** Which app this is, in which version, and whose account; seven taps on the version open the developer switch. */
export const AboutPage = (props: AboutPageProps) => {
  // The defaults step in for undefined alone; an empty maker would leave its line blank.
  const {actions, brand, maker = `© ${appIdentity.displayName}`, opened = t('Dev'), right, onBack} = props;
  const {addrChangeable, email, children} = props;
  const onVersion = useTaps(() => {
    actions.saveServerAddressChangeable(true);
    actions.toast(opened, NOTE);
  });
  // Serves as the label of the press and as its text. The leading space sets it apart from the
  // brand, and tests find the button by this exact string.
  const version = ` v${config.package.version}`;
  return (
    <Screen title={t('About')} onBack={onBack} right={right}>
      <DriftingCircles />
      <ScrollView contentContainerStyle={styles.page}>
        <View style={styles.title}>
          <Text color="barText" style={styles.brand}>
            {brand}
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
        <Text color="barText">{maker}</Text>
        {typeof email === 'string' && <Text color="barSoft">{email}</Text>}
        {children}
      </ScrollView>
    </Screen>
  );
};

/**
 * flexGrow makes the content at least as high as the screen, without which a child with an
 * automatic top margin could not reach the bottom.
 */
const styles = StyleSheet.create({
  page: {flexGrow: 1, alignItems: 'center', padding: space.xl, gap: space.m},
  title: {flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', alignItems: 'center'},
  brand: {fontSize: 30, lineHeight: 38},
});
