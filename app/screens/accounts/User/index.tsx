/*
 * Shows the user's own page: name, ways to the password, the mesh and the About page, and the
 * logout. On opening it asks for fresh user data, and for storage access if the store has none.
 * Until there is user data, an error page stands in its place, and a press on that asks again. The
 * effect must stay above that early return, because hooks have to run in the same order on each
 * drawing.
 */
import {useEffect} from 'react';
import {useStore} from 'react-redux';
import type {Actions} from '../../../cloud/actions';
import type {MeshConfig} from '../../../common/records';
import {t} from '../../../configs/t';
import {Screen} from '../../../shell/widgets';
import {currentMesh} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {askToLogOut} from '../shared/askToLogOut';
import {ErrorHandle} from '../shared/ErrorHandle';
import {MenuPage} from '../shared/MenuPage';
import {ownInfo} from '../shared/ownInfo';

/**
 * Storage counts as known only with both parts: a bucket without a region gives false, and the
 * page asks for a token.
 */
export const mapStateToProps = ({user, alioss}: RootState) => ({
  userInfo: user.publicInfo,
  hasStorage: !!(alioss.bucket && alioss.region),
});

export interface UserProps extends ReturnType<typeof mapStateToProps> {
  actions: Actions;
  navigation: {
    goBack: () => void;
    navigate: (route: 'UserSettingPasswd' | 'Device' | 'About', parameters?: {id: number; data: MeshConfig}) => void;
  };
}

export const LayoutComponent = ({actions, navigation, userInfo, hasStorage}: UserProps) => {
  const {getState} = useStore<RootState>();
  // Reads the store at the moment of the call, so that a later retry sends the user as it is then,
  // not as it was at the first drawing.
  const fetchInfo = () => actions.updateClientUserInfo(getState().user);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once each time the page opens
  useEffect(() => {
    fetchInfo();
    if (!hasStorage) actions.getAliOSSToken({});
  }, []);

  const info = ownInfo({publicInfo: userInfo});
  if (!info) {
    return (
      <Screen>
        <ErrorHandle onPress={fetchInfo} />
      </Screen>
    );
  }
  const openMesh = () => {
    // Also read at the press, so the page needs no redrawing when the mesh changes. Without a
    // current mesh the press does nothing.
    const data = currentMesh(getState().device);
    if (data) navigation.navigate('Device', {id: data.id, data});
  };
  // The first of name, phone and email that is not empty is shown: with an empty name and a phone
  // number, the number.
  return (
    <MenuPage
      title={t('UserHome')}
      onBack={navigation.goBack}
      items={[
        {label: t('Username'), value: info.name || info.phone || info.email},
        {label: t('ChangePassword'), onPress: () => navigation.navigate('UserSettingPasswd')},
        {label: t('MyMeshSetting'), onPress: openMesh},
        {label: t('About'), onPress: () => navigation.navigate('About')},
      ]}
      button={{label: t('Logout'), onPress: () => askToLogOut(actions)}}
    />
  );
};
