/*
 * Lays out an account page: the head, the entries of the caller, then the button for logging in
 * again. Dialogs stand beside the scrolled part, so they do not move with it. `accountProps` picks
 * the values from the store, and the caller hands them on with its own handlers.
 */
import type {ReactNode} from 'react';
import {ScrollView, StyleSheet, View} from 'react-native';
import {t} from '../../../configs/t';
import {margin, size, space} from '../../../shell/theme';
import {Button, Screen} from '../../../shell/widgets';
import {cloudFlags} from '../../../store/cloudFlags';
import type {RootState} from '../../../store/rootReducer';
import {AccountHead} from './AccountHead';

/**
 * The secret is turned into a yes or no here, so it does not travel on in the props; an empty one
 * counts as not logged in.
 */
export const accountProps = (state: RootState) => ({
  isCloudLogin: cloudFlags(state).isCloudLogin,
  isLoggedIn: !!state.user.secret,
  userPhone: state.localPersistence.userPhone,
  gotDataFromServer: state.device.gotDataFromServer,
});

interface AccountPageProps extends Pick<ReturnType<typeof accountProps>, 'isCloudLogin' | 'isLoggedIn'> {
  userPhone: string;
  onHead: () => void;
  /** what a press on the head does */
  headHint?: string;
  onLeave: () => void;
  /**
   * Swaps the bottom padding for `tabBarRoom`, since the later style wins, and the end of the page
   * can be scrolled clear of the bar.
   */
  underTabBar?: boolean;
  /** `Entry` by `Entry` */
  children: ReactNode;
  /** closed ones take no room */
  dialogs: ReactNode;
}

/** Who is logged in, what there is to set, and the way out. */
export const AccountPage = (props: AccountPageProps) => (
  <Screen name={t('Set')}>
    <ScrollView contentContainerStyle={[styles.page, props.underTabBar && styles.underTabBar]}>
      <AccountHead
        isCloudLogin={props.isCloudLogin}
        name={props.userPhone}
        onPress={props.onHead}
        hint={props.headHint}
      />
      {props.children}
      {/* Some editions know no login. */}
      {props.isLoggedIn && (
        <View style={styles.leave}>
          <Button kind="plainOnWall" label={t('LoginAgain')} onPress={props.onLeave} />
        </View>
      )}
    </ScrollView>
    {props.dialogs}
  </Screen>
);

/**
 * `flexGrow` lets short content fill the height, which gives the auto margin of `leave` room to
 * push the button to the bottom.
 */
const styles = StyleSheet.create({
  page: {flexGrow: 1, paddingHorizontal: margin.page, paddingBottom: space.l, gap: margin.between},
  underTabBar: {paddingBottom: size.tabBarRoom},
  leave: {marginTop: 'auto', alignItems: 'center'},
});
