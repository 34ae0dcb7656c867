// What the pages of the single uplinks have in common. The settings page beneath them reads the gateway, and follows up
// each change.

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
import {gatewayOf, noteAccess, noteChange, settingOf, useGateway, useNews} from './gatewayState';
import {LinkNetWorkDialog} from './LinkNetWorkDialog';

/** A gateway reports a new position about 3 s after it was told; until then it may tell the old one. */
const SETTLE_MS = 10_000;
const SWITCH_MS = 12_000;

export interface UplinkPageProps {
  navigation: {goBack(): void};
  route: {params: {peripheralData?: LinkedGateway}};
}

interface Uses {
  /** Takes a report; false leaves the page as it was. */
  reported?(entry: NetInfoEntry): boolean | undefined;
  switched?(isOn: boolean): void;
}

export function useUplink(iface: Uplink, {route}: UplinkPageProps, {reported, switched}: Uses) {
  const {peripheralData: gateway = {id: ''}} = route.params;
  const {uplinks, untaken} = useGateway(gateway.id);
  const [shown, setShown] = useState(uplinks[iface]);
  const actions = useActions();
  const [isOn, setOn] = useState(uplinks[iface].State === 'on');
  const [asked, setAsked] = useState<boolean>();
  const [edits, setEdits] = useState<NetInfoEntry>({});
  const areEditsSent = useRef(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const [isLinkShown, setLinkShown] = useState(false);
  /** What is typed stays whatever the gateway tells, until it was sent and is told back. */
  const edit = (changes?: NetInfoEntry) => {
    areEditsSent.current = false;
    setEdits((before) => (changes ? {...before, ...changes} : {}));
  };
  const settle = () => {
    clearTimeout(timer.current);
    setAsked(undefined);
  };
  useEffect(() => () => clearTimeout(timer.current), []);

  useNews(uplinks[iface], (entry) => {
    if (entry.Iface !== iface) return;
    if (reported?.(entry) === false) return settle();
    setShown(entry);
    if (areEditsSent.current && untaken !== iface) edit();
    const value = entry.State === 'on';
    setOn(value);
    if (asked === undefined) return;
    settle();
    if (asked !== value) say('Fail', {isError: true});
  });

  /** False when the message could not be written, which the user is told. */
  async function send<R extends LinkRequest>(type: R, fields: LinkRequests[R]): Promise<boolean> {
    const setting = settingOf[iface];
    const isSetting = type === setting;
    const {Passwd: _, PIN: __, ...shown} = fields as NetInfoEntry;
    if (type !== 'GetWifiScan') noteChange(gateway.id, isSetting ? {type: setting, iface, fields: shown} : undefined);
    try {
      await sendMessage(gateway.id, type, fields);
      areEditsSent.current ||= isSetting;
      return true;
    } catch (error) {
      LOG.extend('GATEWAY').warn(`${type} could not be written:`, error);
      if (isSetting) gatewayOf(gateway.id).set({sent: undefined});
      say('Fail', {isError: true, more: t('Disconnected')});
      return false;
    }
  }

  const resetAccess = () => noteAccess(gateway.id, iface, {});

  async function changeOnOff(value: boolean) {
    gatewayOf(gateway.id).set({netSwitch: {iface, onOff: value, until: uptime() + SETTLE_MS}});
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
    /** as the gateway has told it, with what is typed */
    entry: {...shown, ...edits},
    edit,
    /** as asked for last, until the gateway has told */
    isOn: asked ?? isOn,
    isSwitching: asked !== undefined,
    changeOnOff,
    send,
    showLink: () => setLinkShown(true),
    linkDialog: (
      <LinkNetWorkDialog
        gatewayId={gateway.id}
        iface={iface}
        visible={isLinkShown}
        onClose={() => setLinkShown(false)}
      />
    ),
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
