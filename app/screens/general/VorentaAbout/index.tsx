/*
 * Puts the shared about page together with a button for deleting the account, which is there only
 * while the user has a secret. The remaining store values pass straight through to the page.
 */
import {StyleSheet, View} from 'react-native';
import {t} from '../../../configs/t';
import {Button} from '../../../shell/widgets';
import {listedMeshes} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {deleteAccount} from '../deleteAccount';
import {AboutPage, type AboutPageProps, aboutProps} from '../shared/AboutPage';

export const mapStateToProps = (state: RootState) => ({
  ...aboutProps(state),
  ndata: state.device.ndata,
  isLoggedIn: !!state.user.secret,
});

interface AboutProps extends ReturnType<typeof mapStateToProps>, Pick<AboutPageProps, 'actions'> {
  navigation: {goBack: () => void};
}

export const LayoutComponent = ({navigation, ndata, isLoggedIn, ...page}: AboutProps) => {
  // The networks are listed when the user confirms, from the ndata of the render whose button was
  // pressed.
  const delAccount = () => deleteAccount(() => listedMeshes(ndata));
  return (
    <AboutPage {...page} brand="Corvash" onBack={navigation.goBack}>
      {isLoggedIn && (
        <View style={styles.foot}>
          <Button kind="plainOnWall" label={t('DeleteYourAccount')} onPress={delAccount} />
        </View>
      )}
    </AboutPage>
  );
};

/**
 * The automatic margin takes up the free height, which pushes the button to the bottom of a short
 * page.
 */
const styles = StyleSheet.create({foot: {marginTop: 'auto'}});
