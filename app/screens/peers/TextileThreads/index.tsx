// The threads that this phone shares with others. Each stands for a gateway.

import {useCallback, useEffect, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {useSelector} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {HalvaneController} from '../../../cloud/peers/HalvaneController';
import {t} from '../../../configs/t';
import type {PeerThread} from '../../../platform/peerNode/types';
import {margin} from '../../../shell/theme';
import {List, Screen} from '../../../shell/widgets';
import {outcome} from '../../../store/outcome';
import type {RootState} from '../../../store/rootReducer';
import {type ThreadRoute, ThreadRow} from './ThreadRow';

/**
 * Keeps only how the asking goes. The threads themselves land in the store, from where the page
 * reads them.
 */
function useThreads() {
  const actions = useActions();
  // Begins as loading because the first listing starts with the page, so "0" is not shown before
  // anything was asked.
  const [state, setState] = useState<'loading' | 'failed' | 'listed'>('loading');
  // Tells by its result whether it worked and does not throw, so it can be called from a button,
  // from the effect and from `look`. `useCallback` keeps it the same function; otherwise the
  // effect below would list again after each render.
  const list = useCallback(async () => {
    setState('loading');
    try {
      await outcome(actions.textileThreadslist, {});
      setState('listed');
      return true;
    } catch {
      setState('failed');
      return false;
    }
  }, [actions]);
  // `void` hides the promise, as React takes what an effect returns for its cleanup.
  useEffect(() => void list(), [list]);
  return {
    state,
    list,
    /** Gateways that were set up meanwhile come from the other nodes of the account. */
    async look() {
      // Set here already, since `list` does so only after the sync, which can take a while.
      setState('loading');
      // Has to be over before the listing, or gateways that it brings would be missing from it.
      await HalvaneController.textileAccountSync();
      // `list` has set the failed state by then; the toast is added only where the user asked for
      // new gateways, not at the first listing.
      if (!(await list())) actions.toast(t('NetworkLinkError'));
    },
  };
}

interface ThreadsProps {
  /**
   * Each of the three routes gets the whole thread as `data`, not just its id.
   */
  navigation: {goBack(): void; navigate(route: ThreadRoute, params: {data: PeerThread}): void};
}

export const LayoutComponent = ({navigation}: ThreadsProps) => {
  // Read from the store, so threads listed earlier are there to draw while a new listing runs.
  const threads = useSelector(({textile}: RootState) => textile.threads);
  const {state, list, look} = useThreads();
  // Offered where the list is empty. After a failure the button calls `list` instead, which asks
  // again without the sync.
  const lookForNew = {label: t('NewGateway'), onPress: look};
  return (
    <Screen title={t('Gateways')} onBack={navigation.goBack} right={{text: t('NewGateway'), onPress: look}}>
      <View style={styles.list}>
        <List
          underTabBar
          rows
          items={threads}
          keyOf={({id}) => id}
          draw={(thread) => (
            <ThreadRow thread={thread} onOpen={(route) => navigation.navigate(route, {data: thread})} />
          )}
          refreshing={state === 'loading'}
          onRefresh={look}
          loading={state === 'loading' ? t('Loading') : undefined}
          failed={
            state === 'failed'
              ? {title: t('NetworkLinkError'), button: {label: t('Refresh'), onPress: list}}
              : undefined
          }
          empty={{title: `${t('Gateways')}: 0`, button: lookForNew}}
        />
      </View>
    </Screen>
  );
};

const styles = StyleSheet.create({list: {flex: 1, paddingTop: margin.page}});
