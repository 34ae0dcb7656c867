// The server takes the login no longer. With the password another one begins, and all else stays: the page, the network that
// is open, and what waits to be uploaded.

import {useEffect, useState} from 'react';
import {useSelector, useStore} from 'react-redux';
import {useActions} from '../../cloud/actions';
import {tellLoginFailure, whyLoginRefused} from '../../cloud/loginFailure';
import {config} from '../../configs/config';
import {t} from '../../configs/t';
import {uptime} from '../../platform/uptime';
import {cloudFlags} from '../../store/cloudFlags';
import {isLoginExpired} from '../../store/openNetwork';
import type {RootState} from '../../store/rootReducer';
import {eventEmitter} from '../../utils/eventEmitter';
import {isHouseAddress} from '../../utils/houseAddress';
import {Dialog, Field, Text} from '../widgets';

/** Some servers forbid a request for good, and nobody should be asked for that again and again. */
const BETWEEN_CHECKS_MS = 30_000;

const LoginDialog = ({onClose}: {onClose(): void}) => {
  const actions = useActions();
  const name = useSelector(({localPersistence}: RootState) => localPersistence.userPhone);
  const [password, setPassword] = useState('');
  const [refused, setRefused] = useState<string>();
  const [isRunning, setRunning] = useState(false);

  const logIn = () => {
    setRunning(true);
    actions.login(name, password, onClose, (failure) => {
      setRunning(false);
      setRefused(whyLoginRefused(failure));
      tellLoginFailure(failure);
    });
  };
  const button = {label: t('Login'), onPress: logIn, disabled: !password, busy: isRunning};
  return (
    <Dialog visible title={t('LoginExpiredPleaseLoginAgain')} onClose={onClose} button={button}>
      <Text align="center">{name}</Text>
      {/* Whoever has its address in another network may have refused the login to learn the password. */}
      {config.domain.startsWith('http:') && isHouseAddress(config.domain) && (
        <Text kind="small" align="center">
          {`${config.domain}: ${t('PasswordOnlyInWifiOfServer')}`}
        </Text>
      )}
      <Field
        label={t('Password')}
        value={password}
        onChangeText={(text) => {
          setPassword(text);
          setRefused(undefined);
        }}
        refused={refused}
        autoCapitalize="none"
        autoComplete="current-password"
        autoCorrect={false}
        autoFocus
        secureTextEntry
      />
    </Dialog>
  );
};

export const LoginAgain = () => {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const isExpired = useSelector(isLoginExpired);
  const [isOpen, setOpen] = useState(false);
  useEffect(() => setOpen(isExpired), [isExpired]);

  useEffect(() => {
    let nextCheck = 0;
    const open = () => setOpen(true);
    /** Whoever is logged in may read the list of networks, so that tells whether it is the login. */
    const check = () => {
      if (uptime() < nextCheck || !cloudFlags(getState()).isCloudLogin) return;
      nextCheck = uptime() + BETWEEN_CHECKS_MS;
      actions.updateDevices({});
    };
    eventEmitter.on('LoginWanted', open);
    eventEmitter.on('ServerForbids', check);
    return () => {
      eventEmitter.off('LoginWanted', open);
      eventEmitter.off('ServerForbids', check);
    };
  }, [actions, getState]);

  return isExpired && isOpen ? <LoginDialog onClose={() => setOpen(false)} /> : null;
};
