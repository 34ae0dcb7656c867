import type {Actions} from '../../../cloud/actions';
import {busNodeAddress} from '../../../common/busNodes';
import {PeerStart} from '../shared/HomeStart';

const onBus = {writeAddress: (address: number) => busNodeAddress('0', 0, address)};

export const LayoutComponent = ({actions}: {actions: Actions}) => <PeerStart actions={actions} setting={onBus} />;
