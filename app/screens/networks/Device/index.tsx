// The keys of a mesh, which can be changed while it has no devices.

import {useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {isSameNetwork} from '../../../common/networkKey';
import {isValid, nodesOf} from '../../../common/nodeStatus';
import type {MeshConfig} from '../../../common/records';
import {t} from '../../../configs/t';
import {margin, space} from '../../../shell/theme';
import {ActivityIndicatorModal, Button, Field, Screen} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import {say} from '../../../utils/say';

interface DevicePageProps {
  navigation: {goBack(): void};
  route: {params: {id?: number; data?: Partial<MeshConfig>}};
}

const secret = {secureTextEntry: true, autoCapitalize: 'none', autoCorrect: false} as const;

export const LayoutComponent = ({navigation, route}: DevicePageProps) => {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const {id, data} = route.params;
  const {name = '', user_mesh_name = '', user_mesh_pwd = ''} = data?.c_client_config ?? {};
  const [meshName, setMeshName] = useState(user_mesh_name);
  const [meshPwd, setMeshPwd] = useState(user_mesh_pwd);
  const [isSaving, setSaving] = useState(false);

  const save = () => {
    if (!name) return say('NameNotEmpty');
    if (!meshName) return say('MeshNameNotEmpty');
    if (!meshPwd) return say('MeshPasswordNotEmpty');
    const {mesh, device} = viewOf(getState());
    const edited = device.ndata.find((each) => isSameNetwork(each, data as MeshConfig));
    // They would not hear the new keys.
    if ([mesh, edited].some((each) => nodesOf(each).some(isValid))) return say('RemoveAllDevices');
    setSaving(true);
    const saved = () => {
      setSaving(false);
      device.meshModule?.setNetworkPassPhrase?.({passPhrase: meshPwd});
      actions.updateDevices({});
      say('SetSuccessfully');
      navigation.goBack();
    };
    actions.configDev(id, {name, meshName, meshPwd}, undefined, saved, () => setSaving(false));
  };

  return (
    <Screen title={t('MyMeshSetting')} onBack={navigation.goBack}>
      <ActivityIndicatorModal visible={isSaving} text={t('Saving')} onRequestClose={() => setSaving(false)} />
      <View style={styles.page}>
        <Field {...secret} label={t('MeshName')} value={meshName} onChangeText={setMeshName} />
        <Field {...secret} label={t('MeshPass')} value={meshPwd} onChangeText={setMeshPwd} />
        <Button label={t('Save')} onPress={save} />
      </View>
    </Screen>
  );
};

const styles = StyleSheet.create({page: {gap: space.l, padding: margin.page, paddingTop: space.xl}});
