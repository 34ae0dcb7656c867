import {useEffect, useState} from 'react';
import {StyleSheet} from 'react-native';
import type {Actions} from '../../../cloud/actions';
import {busNodeAddress} from '../../../common/busNodes';
import {genHomeSetting, type HomeSetting} from '../../../common/homeSetting';
import {config} from '../../../configs/config';
import {putInUse} from '../../../configs/inUse';
import {t} from '../../../configs/t';
import {LostNetworks} from '../../../shell/lostNetworks';
import {Button, Field, Screen, Text} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {FormPage} from './FormPage';
import {serverAddressIn} from './serverAddress';

export const mapStateToProps = ({localPersistence}: RootState) => ({
  addrChangeable: localPersistence.serverAddrChangeable,
  addr: localPersistence.serverAddr,
});

/** The first mesh of the editions whose lamps hang on the buses of gateways. */
export const onBus: HomeSetting = {writeAddress: (address) => busNodeAddress('0', 0, address)};

/** Among peers there is no login: the first mesh is made at once, and that takes the page away. */
export const PeerStart = ({actions, setting}: {actions: Actions; setting?: HomeSetting}) => {
  // biome-ignore lint/correctness/useExhaustiveDependencies: once each time the page opens
  useEffect(() => actions.register(genHomeSetting(setting)), []);
  return <Screen ground="peer-start" />;
};

interface HomeStartProps extends ReturnType<typeof mapStateToProps> {
  actions: Actions;
  navigation: {navigate: (route: 'Login') => void};
}

const ServerStart = ({actions, navigation, addr, addrChangeable}: HomeStartProps) => {
  const [typed, setTyped] = useState(addr);
  const [refused, setRefused] = useState(false);
  useEffect(() => setTyped(addr), [addr]);

  const save = (): boolean => {
    const address = serverAddressIn(typed);
    setRefused(!address);
    actions.toast(t(address ? 'Save server address success' : 'InvalidAddress'));
    if (!address) return false;
    setTyped(address);
    actions.saveServerAddress(address);
    putInUse({domain: address});
    return true;
  };
  const logIn = () => {
    if (typed === addr || save()) navigation.navigate('Login');
  };

  return (
    <FormPage style={styles.page}>
      <Text kind="homeChosen" color="barText" align="center" role="heading">
        {`${t('Kq4m')} v${config.package.version}`}
      </Text>
      <LostNetworks />
      {addrChangeable && (
        <>
          <Field
            label={t('ServerAddress')}
            value={typed}
            onChangeText={(text) => {
              setTyped(text);
              setRefused(false);
            }}
            refused={refused && t('InvalidAddress')}
            autoCapitalize="none"
            autoCorrect={false}
            inputMode="url"
          />
          <Button kind="smallOnWall" label={t('Save the server address')} onPress={save} />
        </>
      )}
      <Button label={t('Please log in first')} onPress={logIn} wide />
    </FormPage>
  );
};

/** The start page of the editions for homes, which differ in the first mesh that they make. */
export const homeStart = (setting?: HomeSetting) => (props: HomeStartProps) =>
  config.ipfsBackend ? <PeerStart actions={props.actions} setting={setting} /> : <ServerStart {...props} />;

const styles = StyleSheet.create({page: {justifyContent: 'center'}});
