import {useEffect, useRef} from 'react';
import {useStore} from 'react-redux';
import type {RootState} from '../../store/rootReducer';
import {eventEmitter} from '../../utils/eventEmitter';
import {type Actions, connectComponent} from '../actions';
import {session} from '../session';
import {LATE_MS, openChannel} from './channel';
import {reportReader} from './reports';

interface Props {
  pids: RootState['device']['pids'];
  actions: Actions;
}

/** Asks for everything that reports would have told in the meantime. */
function readAgain({device}: RootState, actions: Actions) {
  const mesh = device.ndata[device.current];
  // A claim under way has nodes that the server does not know yet.
  if (!mesh?.cloudId || device.meshConfiging) return;
  actions.getDevConfig({
    meshCloudId: mesh.cloudId,
    resolved: () => actions.updateDisGroup({}),
  });
}

/** Keeps the store up to date under cloud control, for as long as it is mounted. It shows nothing. */
function LayoutComponent({pids, actions}: Props) {
  const store = useStore<RootState>();
  const latestPids = useRef(pids);
  latestPids.current = pids;
  useEffect(
    () =>
      openChannel({
        pids: () => latestPids.current,
        message: reportReader(actions, session()),
        // The home reads all that its pages show.
        resumed: () => {
          if (!eventEmitter.emit('ReportsMissed', {toleratedMs: LATE_MS})) readAgain(store.getState(), actions);
        },
      }),
    [store, actions],
  );
  return null;
}

export const WebsocketClient = connectComponent({
  LayoutComponent,
  mapStateToProps: ({device: {pids}}) => ({pids}),
});
