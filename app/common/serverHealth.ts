import {failureMode2IsFailure} from './driverTypes';

/** How the server says that a device is there; a faulty one is. */
export const isOnlineStatus = (status: unknown): boolean => status === 'online' || status === 'faulty';

export const healthOf = ({status, failureMode}: {status?: unknown; failureMode?: unknown}) => ({
  isOnline: isOnlineStatus(status),
  isFailure: status === 'faulty' || failureMode2IsFailure({failureMode: Array.isArray(failureMode) ? failureMode : []}),
});
