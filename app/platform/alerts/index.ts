import {Alert} from 'react-native';
import type {Alerts, ShownAlert} from './types';

/** those that nobody has answered, the newest at the end */
const open: ShownAlert[] = [];
/** stands for what the phone shows now */
let shown: object | undefined;
let isHosted = false;

/** The phone has room for one alert, and drops the one before it unanswered. That comes back when the newer ones are closed. */
function show(alert: ShownAlert): void {
  const own = {};
  shown = own;
  const close = (onPress?: () => void) => () => {
    if (!open.includes(alert)) return;
    open.splice(open.indexOf(alert), 1);
    onPress?.();
    const next = open.at(-1);
    if (shown === own && next) show(next);
  };
  const {title, message, cancelable, buttons} = alert;
  const given = buttons?.length ? buttons : [{text: 'OK'}];
  Alert.alert(
    title,
    message,
    given.map((button) => ({...button, onPress: close(button.onPress)})),
    {cancelable, onDismiss: () => shown === own && close()()},
  );
}

export const alerts: Alerts = {
  alert(title, message, buttons, options) {
    const alert = {title, message, buttons, cancelable: options?.cancelable};
    open.push(alert);
    show(alert);
  },
  host() {
    // The system draws them, but not again in a new window of the app.
    const last = open.at(-1);
    if (isHosted && last) show(last);
    isHosted = true;
    return () => undefined;
  },
};
