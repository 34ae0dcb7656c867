import {useEffect, useRef, useState} from 'react';
import {useWindowDimensions, type ViewStyle} from 'react-native';
import type {Actions} from '../../../cloud/actions';
import {busNodeAddress} from '../../../common/busNodes';
import {genHomeSetting, type HomeSetting} from '../../../common/homeSetting';
import {config} from '../../../configs/config';
import {putInUse} from '../../../configs/inUse';
import {t} from '../../../configs/t';
import {LostNetworks} from '../../../shell/lostNetworks';
import {size} from '../../../shell/theme';
import {Button, Field, Screen, Text, useLying} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {FormPage} from './FormPage';
import {LanguageButton} from './LanguageButton';
import {LanguageDialog, type LanguageDialogHandle} from './LanguageDialog';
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

/** The lamp in the ground hangs this far down the window. */
const LAMP_END = 0.42;

/** Words and buttons stand in its light; a phone that lies has no room below it. */
function useInLight(): ViewStyle {
  const {height} = useWindowDimensions();
  const isLying = useLying();
  return {justifyContent: 'center', paddingTop: isLying ? size.touch : height * LAMP_END - size.statusBar};
}

interface HomeStartProps extends ReturnType<typeof mapStateToProps> {
  actions: Actions;
  navigation: {navigate: (route: 'Login') => void};
}

const ServerStart = ({actions, navigation, addr, addrChangeable}: HomeStartProps) => {
  const [typed, setTyped] = useState(addr);
  const [refused, setRefused] = useState(false);
  const languages = useRef<LanguageDialogHandle>(null);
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
    <FormPage ground="peer-start" style={useInLight()}>
      <LanguageButton onPress={() => languages.current?.show()} />
      <LanguageDialog ref={languages} actions={actions} />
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
