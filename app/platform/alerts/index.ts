import {Alert} from 'react-native';
import type {Alerts} from './types';

export const alerts: Alerts = {
  alert: Alert.alert,
  host: () => () => undefined,
};
