/*
 * Draws the account tab and connects its entries with the dialogs they open. The entries depend on
 * the kind of login, on whether the server's data has arrived and on the developer switch. The log
 * takes the longest way: the head flushes and shows it, the viewer's button asks for consent, and
 * only then is it uploaded.
 */
import {useRef, useState} from 'react';
import {useStore} from 'react-redux';
import type {Actions} from '../../../cloud/actions';
import {t} from '../../../configs/t';
import {alerts} from '../../../platform/alerts';
import {leave} from '../../../shell/endLogin';
import {useTaps} from '../../../shell/useTaps';
import {Text} from '../../../shell/widgets';
import {validMeshes} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {flushLog, logFileFullPath} from '../../../utils/log';
import {say} from '../../../utils/say';
import {deleteAccount} from '../../general';
import {AccountPage, accountProps} from '../shared/AccountPage';
import {Entry} from '../shared/Entry';
import {LanguageDialog, type LanguageDialogHandle} from '../shared/LanguageDialog';
import {languageEntry} from '../shared/languageEntry';
import {AboutDialog} from './AboutDialog';
import {ChangePasswordDialog, type DialogHandle} from './ChangePasswordDialog';
import {FileViewerDialog, type FileViewerHandle} from './FileViewerDialog';
import {shareLogs} from './shareLogs';

export const mapStateToProps = (state: RootState) => ({
  ...accountProps(state),
  allowUserRegister: state.user.allowUserRegister,
  sysName: state.user.sysName,
  forceBtDimming: state.localPersistence.forceBtDimming,
});

/**
 * Built from the return type, so a field added to mapStateToProps becomes a prop without a second
 * declaration.
 */
export interface VorentaManageProps extends ReturnType<typeof mapStateToProps> {
  actions: Actions;
  navigation: {navigate: (route: 'VorentaInquiryDevice' | 'DeveloperOptions') => void};
}

/** The tab with what concerns the user and the app itself. */
export const LayoutComponent = (props: VorentaManageProps) => {
  const {actions, navigation, isCloudLogin, gotDataFromServer} = props;
  // Handlers read the store at the moment of the press; the page needs no render for changes that
  // only they care about.
  const {getState} = useStore<RootState>();
  const [isAboutOpen, setAboutOpen] = useState(false);
  // Lasts only as long as this page is mounted. The developer entry also shows while
  // forceBtDimming is set in the store.
  const [isDeveloper, setDeveloper] = useState(false);
  // A ref and not state, because a second confirmation must see the change at once and not after
  // the next render.
  const isSharing = useRef(false);
  // These three dialogs hold their own open state and are opened through their handles; only the
  // About dialog is steered by state of this page.
  const viewer = useRef<FileViewerHandle>(null);
  const languages = useRef<LanguageDialogHandle>(null);
  const passwords = useRef<DialogHandle>(null);

  const ownMeshes = () => {
    const {device} = getState();
    return validMeshes(device.ndata, {...device, isCloudLogin: true});
  };
  const onVersion = useTaps(() => {
    setDeveloper(true);
    say('Dev', {ms: 500});
  });
  const share = async () => {
    // A confirmation that comes while an upload is still running is dropped, so the same log is
    // not sent twice side by side.
    if (isSharing.current) return;
    isSharing.current = true;
    await shareLogs(getState().utils.appBaseCfg);
    isSharing.current = false;
  };
  // The log leaves the phone with this step, hence the question first; Cancel ends it without any
  // upload.
  const askToShare = () =>
    alerts.alert(t('Remind'), t('TheContentHereWillBeUploadedToOurServerAndReturnTheLinkForYouToShare'), [
      {text: t('Cancel'), style: 'cancel'},
      {text: t('Confirm'), onPress: share},
    ]);
  const showLog = async () => {
    // Lines that are still held back must reach the file first, as the viewer reads it just once,
    // when it opens.
    await flushLog();
    // The viewer reports its own read failures, so nothing is awaited here. For an empty log it
    // leaves out the share button.
    void viewer.current?.show({filePath: logFileFullPath, buttonFunc: askToShare});
  };

  // With a cloud login whose data has not arrived, the page shows the fetching text and hides the
  // device inquiry. Without a cloud login the inquiry is there at once, while changing the
  // password and deleting the account are not offered.
  return (
    <AccountPage
      {...props}
      onHead={showLog}
      headHint={t('AppDebugLogs')}
      onLeave={() => leave(getState(), actions)}
      underTabBar
      dialogs={
        <>
          <AboutDialog
            visible={isAboutOpen}
            onClose={() => setAboutOpen(false)}
            sysName={props.sysName}
            onVersion={onVersion}
            onDelete={isCloudLogin ? () => deleteAccount(ownMeshes) : undefined}
          />
          <FileViewerDialog ref={viewer} />
          <LanguageDialog ref={languages} actions={actions} />
          <ChangePasswordDialog ref={passwords} actions={actions} />
        </>
      }
    >
      {isCloudLogin && !gotDataFromServer && (
        <Text color="barSoft" align="center">
          {t('FetchingDataFromServer')}
        </Text>
      )}
      <Entry icon="translate" label={languageEntry()} onPress={() => languages.current?.show()} />
      {isCloudLogin && props.allowUserRegister && (
        <Entry icon="lock-outline" label={t('ChangePassword')} onPress={() => passwords.current?.show()} />
      )}
      {(gotDataFromServer || !isCloudLogin) && (
        <Entry
          icon="text-search"
          label={t('InquiryDevice')}
          onPress={() => navigation.navigate('VorentaInquiryDevice')}
        />
      )}
      <Entry icon="information-outline" label={t('About')} onPress={() => setAboutOpen(true)} />
      {(isDeveloper || props.forceBtDimming) && (
        <Entry
          icon="cog-outline"
          label={t('DeveloperOptions')}
          onPress={() => navigation.navigate('DeveloperOptions')}
        />
      )}
    </AccountPage>
  );
};
