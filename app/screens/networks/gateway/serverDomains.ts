import {useSelector} from 'react-redux';
import type {RootState} from '../../../store/rootReducer';
import {addr2Domain} from '../../../utils/texts';

/** Hosts of the servers that the app knows, and of the one it uses. */
export function useServerDomains() {
  const {serverAddr, serverAddresses} = useSelector(({localPersistence}: RootState) => localPersistence);
  const optionsDomains = serverAddresses.map((address) => {
    const domain = addr2Domain(address);
    return {label: domain, value: domain};
  });
  return {appDomain: addr2Domain(serverAddr), optionsDomains};
}
