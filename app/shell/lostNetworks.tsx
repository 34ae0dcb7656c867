import {useSelector} from 'react-redux';
import {t} from '../configs/t';
import {hiddenNetworks} from '../store/openNetwork';
import type {RootState} from '../store/rootReducer';
import {Card, Message, type MessageProps, Text} from './widgets';

/** What to say of networks that cannot be read. Without a name, none that the phone had can be. */
export function lostWords(lost: readonly string[]) {
  const names = lost.filter(Boolean).join(', ');
  return names
    ? {title: `${names}: ${t('NetworkCannotBeRead')}`, text: t('GetNetworkFromServerOrShare')}
    : {title: t('StoredNetworksCannotBeRead'), text: t('GetNetworksFromServerOrOldPhone')};
}

export const namesOfHidden = (state: RootState): string =>
  hiddenNetworks(state)
    .map(({c_client_config}) => c_client_config.name)
    .join(', ');

/** For a user without any network: why it is so, if the phone had one or has it elsewhere. */
export const NoNetwork = ({title, ...props}: MessageProps) => {
  const lost = useSelector(({device}: RootState) => device.lostNetworks);
  const hidden = useSelector(namesOfHidden);
  if (lost.length) return <Message {...lostWords(lost)} {...props} />;
  const text = hidden && `${hidden}: ${t('OfflineNetworksAreInServerlessMode')}`;
  return <Message title={title} text={text} {...props} />;
};

/** The same for a page that has something else to ask. */
export const LostNetworks = () => {
  const lost = useSelector(({device}: RootState) => device.lostNetworks);
  const hasNetwork = useSelector(({device}: RootState) => device.ndata.some(({sn}) => sn));
  if (!lost.length || hasNetwork) return null;
  const {title, text} = lostWords(lost);
  return (
    <Card>
      <Text kind="strong">{title}</Text>
      <Text kind="second" color="soft">
        {text}
      </Text>
    </Card>
  );
};
