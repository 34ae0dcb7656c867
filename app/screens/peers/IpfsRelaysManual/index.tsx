// Relays that the user has entered for the current mesh, over which its gateways can be found.

import {useState} from 'react';
import {ScrollView, StyleSheet} from 'react-native';
import {useSelector} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {t} from '../../../configs/t';
import {margin, size, space} from '../../../shell/theme';
import {Field, Screen} from '../../../shell/widgets';
import {currentMesh} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {arraysEqual} from '../../../utils/lists';
import {isPeerId} from '../../../utils/peerIds';
import {changeRow, peersOf, withBlankRow} from './edit';

/**
 * The longest text that a field takes, in characters.
 */
const MOST = 100;
/**
 * One shared array for a mesh without a list, so that the selector does not hand out a new one
 * each time.
 */
const none: {peer: string}[] = [];
/**
 * Compares the peers and not the arrays. When the store gets a new array with the same peers,
 * `useSelector` keeps the old one, and so the rows being typed are not thrown away by the
 * comparison of `edit.of` with `stored`.
 */
const samePeers = (a: typeof none, b: typeof none) => arraysEqual(peersOf(a), peersOf(b));

export const LayoutComponent = ({navigation}: {navigation: {goBack(): void}}) => {
  const actions = useActions();
  const stored = useSelector(({device}: RootState) => currentMesh(device)?.ipfsRelaysManual ?? none, samePeers);
  const hasMesh = useSelector(({device}: RootState) => !!currentMesh(device));
  // The rows are kept together with the list they were made from. That is how a render notices
  // that the stored list is another one and starts over from it.
  const [edit, setEdit] = useState({of: stored, rows: withBlankRow(peersOf(stored))});
  const [isRefused, setRefused] = useState(false);
  // Another phone has changed the list, or it was saved here.
  if (edit.of !== stored) setEdit({of: stored, rows: withBlankRow(peersOf(stored))});

  const save = () => {
    if (!hasMesh) return actions.toast(t('NotSaved'));
    // Drops the blank row at the end. If nothing else is left, the check below passes as well, so
    // a stored list can be emptied.
    const peers = edit.rows.filter(Boolean);
    // One wrong peer stops the whole save. The flag then marks each row that is not a peer, not
    // just the first.
    if (!peers.every(isPeerId)) return setRefused(true);
    if (arraysEqual(peers, peersOf(stored))) return actions.toast(`${t('SameWithBefore')}, ${t('NotSaved')}`);
    actions.saveIpfsRelaysManual(peers.map((peer) => ({peer})));
    actions.toast(t('Saved'));
  };

  return (
    <Screen title={t('IpfsRelays')} onBack={navigation.goBack} right={{text: t('Save'), onPress: save}}>
      <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.rows}>
        {edit.rows.map((peer, index) => (
          <Field
            // biome-ignore lint/suspicious/noArrayIndexKey: a row is known by its place alone
            key={index}
            label={t('HashOfPeer')}
            value={peer}
            refused={isRefused && !!peer && !isPeerId(peer) && t('InvalidAddress')}
            maxLength={MOST}
            autoCapitalize="none"
            autoCorrect={false}
            onChangeText={(text) => {
              // Typing "b" into the last row of "a" and a blank gives "a", "b" and a new blank
              // row. Emptying a row above the last takes it away, and those below move up.
              setEdit({...edit, rows: changeRow(edit.rows, index, text)});
              // Marks go away with the next letter typed in whatever row; rows are judged again
              // only at Save.
              setRefused(false);
            }}
          />
        ))}
      </ScrollView>
    </Screen>
  );
};

const styles = StyleSheet.create({rows: {padding: margin.page, paddingBottom: size.tabBarRoom, gap: space.s}});
