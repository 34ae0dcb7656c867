/*
 * Draws the shared start page with the bus setting, from actions alone.
 */
import type {Actions} from '../../../cloud/actions';
import {onBus, PeerStart} from '../shared/HomeStart';

export const LayoutComponent = ({actions}: {actions: Actions}) => <PeerStart actions={actions} setting={onBus} />;
