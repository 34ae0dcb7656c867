// What the pages of the single uplinks have in common: they hear through the settings page beneath them, which reads the
// gateway and follows up each change.

import {useEffect, useRef, useState} from 'react';
import {StyleSheet} from 'react-native';
import {useActions} from '../../../cloud/actions';
import type {NetInfoEntry, Uplink} from '../../../common/gatewayRecords';
import {t} from '../../../configs/t';
import {sendMessage} from '../../../mesh/deviceLink/conversation';
import type {LinkRequest, LinkRequests} from '../../../mesh/deviceLink/messages';
import {uptime} from '../../../platform/uptime';
import {Card, type IconName, Row, Switch, Tile} from '../../../shell/widgets';
import {LOG} from '../../../utils/log';
import {say} from '../../../utils/say';
import type {LinkedGateway} from './GatewayPage';
import type {NetSwitch} from './gatewaySettings';
import {useLinkNetWorkDialog} from './LinkNetWorkDialog';
import {useEvent} from './useEvent';

/** A gateway reports a new position about 3 s after it was told; until then it may tell the old one. */
const SETTLE_MS = 10_000;
const SWITCH_MS = 12_000;

export interface UplinkPageProps {
  navigation: {goBack(): void};
  route: {
    params: {
      peripheralData?: LinkedGateway;
      /** as last reported, empty before the first report */
      netInfo?: NetInfoEntry;
      setNetSwitchOnDelayMs2GetNetInfo?: number;
      /** shared with the settings page */
      varSetNetSwitch?: NetSwitch;
    };
  };
}

interface Uses {
  /** Takes a report; false leaves the switch as it was. */
  reported?(entry: NetInfoEntry): boolean | undefined;
  switched?(isOn: boolean): void;
}

export function useUplink(iface: Uplink, {route}: UplinkPageProps, {reported, switched}: Uses) {
  const {peripheralData: gateway = {id: ''}, netInfo = {}, varSetNetSwitch} = route.params;
  const actions = useActions();
  const [isOn, setOn] = useState(netInfo.State === 'on');
  const [asked, setAsked] = useState<boolean>();
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const link = useLinkNetWorkDialog();
  const settle = () => {
    clearTimeout(timer.current);
    setAsked(undefined);
  };
  useEffect(() => () => clearTimeout(timer.current), []);

  useEvent('GetNetInfoAck', (entry) => {
    if (entry.Iface !== iface) return;
    if (reported?.(entry) === false) return settle();
    const value = entry.State === 'on';
    setOn(value);
    if (asked === undefined) return;
    settle();
    if (asked !== value) say('Fail', {isError: true});
  });
  useEvent('DisconnectedPeripheral', (lost) => {
    if (lost?.id === gateway.id && lost.hasFailed) link.lose();
  });
  useEvent('GetNetAccessAck', (answer) => {
    if (answer.Iface === iface) link.fillNetAccess(answer);
  });

  /** False when the message could not be written, which the user is told. */
  async function send<R extends LinkRequest>(type: R, fields: LinkRequests[R]): Promise<boolean> {
    try {
      await sendMessage(gateway.id, type, fields);
      return true;
    } catch (error) {
      LOG.extend('GATEWAY').warn(`${type} could not be written:`, error);
      say('Fail', {isError: true, more: t('Disconnected')});
      return false;
    }
  }

  const resetAccess = () => link.fillNetAccess({Iface: iface});

  async function changeOnOff(value: boolean) {
    if (varSetNetSwitch) Object.assign(varSetNetSwitch, {iface, onOff: value, until: uptime() + SETTLE_MS});
    setAsked(value);
    resetAccess();
    if (!(await send('SetNetSwitch', {[iface]: value ? 'on' : 'off'}))) return settle();
    actions.clearMeshNodesOnline();
    clearTimeout(timer.current);
    timer.current = setTimeout(() => {
      settle();
      say('TimeoutPleaseTryAgain', {isError: true});
    }, SWITCH_MS);
    switched?.(value);
  }

  return {
    gateway,
    /** as asked for last, until the gateway has told */
    isOn: asked ?? isOn,
    isSwitching: asked !== undefined,
    changeOnOff,
    send,
    link,
    resetAccess,
    clearMeshNodesOnline: actions.clearMeshNodesOnline,
  };
}

interface SwitchRowProps {
  icon: IconName;
  label: string;
  uplink: Pick<ReturnType<typeof useUplink>, 'isOn' | 'isSwitching' | 'changeOnOff'>;
}

export const SwitchRow = ({icon, label, uplink: {isOn, isSwitching, changeOnOff}}: SwitchRowProps) => (
  <Card style={styles.card}>
    <Row
      start={<Tile icon={icon} />}
      label={label}
      labelKind="name"
      minHeight={64}
      end={<Switch label={label} value={isOn} running={isSwitching} onChange={changeOnOff} />}
    />
  </Card>
);

const styles = StyleSheet.create({card: {padding: 0}});
