/*
 * Draws the account page for factory and maintenance work. While a cloud login still lacks the
 * server's data, it has the networks fetched and holds back the entries that need them. The
 * factory entries depend on the project in the config, and the address editor on a developer flag
 * in the store that repeated taps on the head set.
 */
import {useState} from 'react';
import {useStore} from 'react-redux';
import type {Actions} from '../../../cloud/actions';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {localeCodes} from '../../../i18n';
import {alerts} from '../../../platform/alerts';
import {leave} from '../../../shell/endLogin';
import {useTaps} from '../../../shell/useTaps';
import {ActionSheet} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {languageSelect} from '../../../utils/localisedNames';
import {AccountPage, accountProps} from '../shared/AccountPage';
import {chooseLanguage} from '../shared/chooseLanguage';
import {Entry, type EntryProps} from '../shared/Entry';
import {languageEntry} from '../shared/languageEntry';
import {AddressEditor} from './AddressEditor';
import {useAccountNetworks} from './useAccountNetworks';

export const mapStateToProps = (state: RootState) => ({
  ...accountProps(state),
  isDeveloper: state.localPersistence.serverAddrChangeable,
});

/**
 * The routes this page may open; a name that is not listed here fails to compile.
 */
type Route =
  'DeviceScannedOta' | 'VorentaInquiryDevice' | 'VorentaFactoryWriteNfc' | 'VorentaFactoryTestDevice' | 'VorentaAbout';

export interface VorentaMineProps extends ReturnType<typeof mapStateToProps> {
  actions: Actions;
  navigation: {navigate: (route: Route) => void};
}

/**
 * Handed to leave, which gets to decide whether the warning is needed. Going on hangs on the
 * Confirm button, the only one offered.
 */
const warnAndLeave = (goOn: () => void) =>
  alerts.alert(
    t('Remind'),
    t('IfYouAccountLoginLaterYourDataInLocalControlWillBeUploadedAutomaticallyAndBeReadOnlyByDefault'),
    [{text: t('Confirm'), onPress: goOn}],
  );

const languageText = (code: string) => {
  const text = languageSelect({config, localeRegion: code});
  // Marks the language in use: with the locale 'en' its row reads '->  English  <-', provided that
  // is its name in the list.
  return code === config.locale ? `->  ${text}  <-` : text;
};

/** Home of the build for factory and maintenance. */
export const LayoutComponent = (props: VorentaMineProps) => {
  const {actions, navigation, isCloudLogin, isDeveloper} = props;
  const {getState} = useStore<RootState>();
  const [isChoosing, setChoosing] = useState(false);
  const [isEditing, setEditing] = useState(false);
  // The first argument is true only for a cloud login without data, so it turns false once the
  // data is there.
  useAccountNetworks(isCloudLogin && !props.gotDataFromServer, actions);
  const onHead = useTaps(() => {
    // Kept in the store and not in this component, so the flag outlives the page.
    actions.saveServerAddressChangeable(true);
    actions.toast(t('Dev'), 500);
  });

  const to = (icon: EntryProps['icon'], label: string, route: Route) => (
    <Entry icon={icon} label={label} onPress={() => navigation.navigate(route)} />
  );
  const closeSheet = () => setChoosing(false);
  // Built anew on each render, so the mark follows config.locale as it is at that time.
  const languages = localeCodes.map((code) => ({
    text: languageText(code),
    onPress: () => {
      // Not awaited: the sheet closes at once, even if the change of language takes longer.
      void chooseLanguage(code, actions);
      closeSheet();
    },
  }));
  // False in just one case, a cloud login whose data has not arrived. Without a cloud login there
  // is nothing to wait for.
  const canMaintain = props.gotDataFromServer || !isCloudLogin;
  const isFactory = config.project === 'tTemberVorenta';

  // The address editor is mounted only while it is open, so each opening starts from the mesh and
  // address of that moment. The action sheet stays mounted and is steered by its visible prop.
  return (
    <AccountPage
      {...props}
      onHead={onHead}
      onLeave={() => leave(getState(), actions, warnAndLeave)}
      dialogs={
        <>
          <ActionSheet visible={isChoosing} data={languages} onRequestClose={closeSheet} onOutSidePress={closeSheet} />
          {isEditing && <AddressEditor actions={actions} onClose={() => setEditing(false)} />}
        </>
      }
    >
      {canMaintain && to('refresh', t('UpdateFirmware'), 'DeviceScannedOta')}
      {canMaintain && to('text-search', t('InquiryDevice'), 'VorentaInquiryDevice')}
      {isFactory && to('nfc-variant', t('FactoryWriteNfc'), 'VorentaFactoryWriteNfc')}
      {isFactory && to('tune-variant', t('FactoryTestDevice'), 'VorentaFactoryTestDevice')}
      <Entry icon="translate" label={languageEntry()} onPress={() => setChoosing(true)} />
      {isDeveloper && <Entry icon="cog-outline" label={t('ModifyAddressOfApp')} onPress={() => setEditing(true)} />}
      {to('information-outline', t('About'), 'VorentaAbout')}
    </AccountPage>
  );
};
