import {useSelector} from 'react-redux';
import {t} from '../configs/t';
import type {RootState} from '../store/rootReducer';
import {Message, type MessageProps} from './widgets';

export const lostTitle = (names: readonly string[]) =>
  [names.join(', '), t('NetworkCannotBeRead')].filter(Boolean).join(': ');

/** For a user without any network: why it is so, if the phone had one. */
export const NoNetwork = ({title, ...props}: MessageProps) => {
  const lost = useSelector(({device}: RootState) => device.lostNetworks);
  if (!lost.length) return <Message title={title} {...props} />;
  return <Message title={lostTitle(lost)} text={t('GetNetworkFromServerOrShare')} {...props} />;
};
