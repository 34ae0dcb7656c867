// Shows a QR code by which another phone takes over the current mesh.

import {useEffect, useState} from 'react';
import {ScrollView, StyleSheet, useWindowDimensions, View} from 'react-native';
import {useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {Outdated} from '../../../cloud/exchange';
import {giveShare, tellGateway} from '../../../cloud/networks/giveShare';
import {t} from '../../../configs/t';
import {reasonText} from '../../../mesh/driverFailure';
import {clipboard} from '../../../platform/clipboard';
import {usePictureSide} from '../../../shell/CodeReader';
import {colors, radius, space} from '../../../shell/theme';
import {Button, Loading, Press, Screen, Text, useLying} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import {LOG} from '../../../utils/log';
import {say} from '../../../utils/say';
import {drawCode, QrCode, type QrDrawing} from './QrCode';

const UPLOADING_MS = 4000;
/** points that the code leaves free beside it, and inside its frame */
const BESIDE = 50;
/**
 * Taken off on both sides: a frame of 300 points holds a code of 268. The drawing has no quiet
 * edge itself, so this margin supplies it.
 */
const QUIET = 16;

/**
 * The fields are filled separately, so a code can stand beside a gateway problem. With neither a
 * drawing nor a failure the page shows that it is loading.
 */
interface Shared {
  code?: string;
  drawing?: QrDrawing;
  /** The record has not reached the others. */
  isFailed?: boolean;
  /** The gateway has not learned of the mesh, and why. */
  gatewayProblem?: string;
}

export const LayoutComponent = ({navigation}: {navigation: {goBack(): void}}) => {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  // A window 390 points wide offers 340 to usePictureSide, which settles the side of the frame.
  const side = usePictureSide(useWindowDimensions().width - BESIDE);
  const isLying = useLying();
  const [shared, setShared] = useState<Shared>({});
  // Merges into the latest state, since give and inform finish at different times and must not
  // undo each other. A field passed as undefined is overwritten, which is how a gateway problem is
  // cleared.
  const add = (more: Shared) => setShared((before) => ({...before, ...more}));
  // Made in the state's initialiser, so that one controller lasts through all renders and the
  // cleanup aborts the same signal that giveShare was handed.
  const [closing] = useState(() => new AbortController());

  // Gets the code, draws it, and keeps both. A failure of either step ends in isFailed and is not
  // thrown on, so what is chained after it still runs. The refresh button calls it again, without
  // inform.
  const give = async () => {
    // Takes away the earlier failure first, so that the refresh button gives way to the loading
    // sign during a new try.
    add({isFailed: false});
    const {mesh} = viewOf(getState());
    if (!mesh) return;
    try {
      const stalled = () => say('ServerSilentTryingAgain');
      const code = await giveShare(getState(), mesh, {signal: closing.signal, stalled});
      // The code and its drawing go in together once the drawing is done, so the line about expiry
      // does not appear ahead of the picture.
      add({code, drawing: await drawCode(code)});
    } catch (failure) {
      LOG.warn('The mesh was not shared:', failure);
      add({isFailed: true});
    }
  };
  // Tells the gateway of the mesh and keeps a failure as text for the page. It touches neither
  // code nor drawing, so a code already shown stays usable on the page whatever comes of this.
  const inform = async () => {
    say('Uploading', {ms: UPLOADING_MS});
    try {
      await tellGateway(getState());
      say('UploadSuccessful');
      // Reached only when tellGateway has succeeded; updateDisGroup follows for the same reason.
      add({gatewayProblem: undefined});
      actions.updateDisGroup({});
    } catch (failure) {
      // An Outdated failure leaves the page as it is and tells the user nothing.
      if (failure instanceof Outdated) return;
      // The text is kept ready to show: it is drawn below without passing through t, unlike the
      // failure of the code.
      add({gatewayProblem: reasonText(failure, {timeout: 'TimeoutPleaseTryAgain', other: 'NetworkLinkError'})});
    }
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: once, as the page opens
  useEffect(() => {
    const {gateways, isCloudLogin} = viewOf(getState());
    // The first gateway must have an sn. Without one the page goes back before anything was
    // started, so this way out needs no cleanup.
    if (!gateways[0]?.sn) {
      say('PleaseCfgGatewayBtMeshFirst');
      navigation.goBack();
      return;
    }
    // Without an account there is no server that the gateway would listen to.
    void give().then(() => (isCloudLogin ? inform() : undefined));
    // Leaving the page aborts through the signal that give passed to giveShare. tellGateway gets
    // no signal, so this does not reach it.
    return () => closing.abort();
  }, []);

  const {code, drawing, isFailed, gatewayProblem} = shared;
  const copy = () => {
    // A problem goes before the code: with a code and a gateway problem both present, the problem
    // is copied. While there is neither, a press does nothing.
    const text = (isFailed && 'NetworkError') || gatewayProblem || code;
    if (text) void clipboard.setText(text).then(() => say('CopiedToClipboard'));
  };
  // filter drops false and undefined, leaving the texts that are there, with the failure of the
  // code ahead of that of the gateway.
  const problems = [isFailed && t('NetworkError'), gatewayProblem].filter(Boolean);
  return (
    <Screen title={t('QRCode')} onBack={navigation.goBack}>
      <ScrollView contentContainerStyle={[styles.page, isLying && styles.lying]}>
        <View style={[styles.frame, {width: side, height: side}]}>
          {drawing ? (
            <QrCode drawing={drawing} side={side - 2 * QUIET} color="black" label={t('QRCode')} />
          ) : isFailed ? (
            <Button label={t('Refresh')} onPress={give} />
          ) : (
            <Loading text={t('GeneratingQRCode')} />
          )}
        </View>
        <Press
          label={t('UseAppScanQRCodeToShareSetting')}
          onPress={copy}
          style={[styles.words, isLying && styles.beside]}
        >
          <Text kind="name" color="barText" align="center">
            {t('UseAppScanQRCodeToShareSetting')}
          </Text>
          <View aria-live="polite" style={styles.state}>
            {problems.map((problem) => (
              <Text key={String(problem)} color="failureText" align="center">
                {problem}
              </Text>
            ))}
            {!!code && (
              <View style={styles.socket}>
                <Text kind="smallStrong" color="warning">
                  {t('QRCodeExpireIn3Days')}
                </Text>
              </View>
            )}
          </View>
        </Press>
      </ScrollView>
    </Screen>
  );
};

/**
 * When lying, the page becomes a row, and the words may shrink beside the frame, whose width is
 * fixed.
 */
const styles = StyleSheet.create({
  page: {alignItems: 'center', gap: space.xl, padding: space.xl},
  lying: {flexDirection: 'row', justifyContent: 'center'},
  beside: {flexShrink: 1},
  frame: {
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderColor: colors.edge,
    borderRadius: radius.row,
    backgroundColor: '#F2F2F2',
  },
  words: {gap: space.m},
  state: {alignItems: 'center', gap: space.s},
  socket: {
    paddingVertical: space.s,
    paddingHorizontal: space.l,
    borderRadius: radius.pill,
    backgroundColor: colors.socket,
  },
});
