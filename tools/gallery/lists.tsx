/*
 * Draws cards, rows and lists from fixed sample data, with hardly any state of their own. The
 * components go out in one record, which the gallery page spreads together with the records of its
 * sibling files and draws in order. A key of that record is both the heading and the React key of
 * its section, so a name used again in a later record would replace the component here. Texts are
 * asked for with `t` during rendering, which lets them follow a change of language.
 */
import {type ComponentType, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {t} from '../../app/configs/t';
import {
  Button,
  Card,
  CardHead,
  CardRows,
  Counts,
  FactRow,
  IconButton,
  Level,
  List,
  MenuRow,
  MovingBar,
  OpenBlueTooth,
  Picture,
  Row,
  StatusDot,
  Switch,
  TickBox,
  Tile,
} from '../../app/shell/widgets';

/**
 * Stands in wherever a widget takes a handler but the sample has nothing to change, so a press
 * leaves the page as it was.
 */
const nothing = () => undefined;

/**
 * `start` sets only the first state of the switch; after that the card keeps its own. Switch and
 * level are stored apart, so switching off changes the face to "off" but keeps the value: 80 is
 * still there when the card is switched on again. The switch's label carries the same value, so it
 * follows the slider.
 */
const GroupCard = ({start}: {start: boolean}) => {
  const [on, setOn] = useState(start);
  const [value, setValue] = useState(80);
  const name = `${t('Group')} 1`;
  return (
    <Card onPress={nothing}>
      <CardHead
        picture="group"
        name={name}
        onPress={nothing}
        right={<Switch label={`${name}, ${value}%`} value={on} onChange={setOn} />}
      />
      <Level label={name} value={value} face={on ? 'on' : 'off'} onDone={setValue} />
      <View style={styles.foot}>
        <Counts
          counts={[
            {label: t('All'), value: 24},
            {label: t('Online'), value: 22},
            {label: t('Fault'), value: 2, color: 'failure'},
          ]}
        />
        <Button kind="small" icon="tune-variant" label={t('Channel')} onPress={nothing} />
      </View>
    </Card>
  );
};

const Cards = () => (
  <>
    <GroupCard start />
    <GroupCard start={false} />
  </>
);

/**
 * The same lamp in three states. Only "failed" has the dot and the coloured note, and only
 * "offline" turns the switch off and disables the level; "online" has an undefined note, which
 * shows the head without one.
 */
const Lights = () => (
  <CardRows>
    {(['online', 'failed', 'offline'] as const).map((status) => (
      <View key={status} style={styles.light}>
        <CardHead
          picture="light"
          name="C4:4F:33:1A:20:B1"
          badge={status === 'failed' && <StatusDot status={status} />}
          note={{online: undefined, failed: t('TimeoutPleaseTryAgain'), offline: t('DeviceOffline')}[status]}
          noteColor={status === 'failed' ? 'failureText' : 'soft'}
          right={
            <Switch label={t('Light')} value={status !== 'offline'} offline={status === 'offline'} onChange={nothing} />
          }
        />
        <Level
          kind="digits"
          label={t('Light')}
          value={35}
          face={status === 'offline' ? 'disabled' : 'on'}
          onDone={nothing}
        />
      </View>
    ))}
  </CardRows>
);

/**
 * The status picks the key for `t` from a small table, so a status added to the list needs an
 * entry there as well. The online row doubles as the gateway, with its own picture and value; the
 * other two are plain nodes.
 */
const Devices = () => (
  <CardRows>
    {(['online', 'offline', 'failed'] as const).map((status) => (
      <Row
        key={status}
        start={<Picture name={status === 'online' ? 'device-gateway' : 'device-node'} width={32} height={32} />}
        label="QM_T7_D2FM"
        labelKind="second"
        labelColor="soft"
        value={status === 'online' ? t('Gateway') : 'C4:4F:33:1A:20:B1'}
        state={t({online: 'Online', offline: 'Offline', failed: 'Fault'}[status])}
        sign={<StatusDot status={status} />}
        onPress={nothing}
      />
    ))}
  </CardRows>
);

/**
 * The note alone decides how a row looks. The first two rows are ticked and set apart, one with an
 * error and one without a note, while the last is unticked and marked. `String(note)` makes the
 * key, so the notes must stay different from one another.
 */
const Claims = () => (
  <View style={styles.claims}>
    {[t('ClaimFail'), undefined, ''].map((note) => (
      <Row
        key={String(note)}
        ground={note === '' ? 'marked' : 'apart'}
        checked={note !== ''}
        start={
          <>
            <TickBox checked={note !== ''} />
            <Picture name="device-node" width={32} height={32} />
          </>
        }
        label="QM_T7_D0L2"
        labelKind="second"
        note={note}
        noteColor="failureText"
        value="C4:4F:33:1A:22:18"
        onPress={nothing}
      />
    ))}
    <MovingBar />
  </View>
);

const Settings = () => (
  <>
    {(['SelectLanguage', 'ChangePassword', 'InquiryDevice'] as const).map((key) => (
      <CardRows key={key}>
        <MenuRow start={<Tile icon="cog-outline" />} label={t(key)} minHeight={60} onPress={nothing} />
      </CardRows>
    ))}
  </>
);

const Facts = () => (
  <CardRows>
    <FactRow
      label={t('Name')}
      value={t('kitchen')}
      end={<IconButton icon="pencil-outline" label={t('EditDeviceName')} onPress={nothing} />}
    />
    <FactRow label={t('DriverTotalOperationTime')} value="12d 04h 31m 00s" />
    <FactRow label={t('PowerFactor')} value="0.96" />
  </CardRows>
);

/**
 * A function and not a constant, because `t` has to run while drawing. Texts in a constant would
 * be fixed at import, before the page has put its language in use.
 */
const faces = () => ({
  full: {items: [1, 2, 3]},
  loading: {items: [], loading: t('FetchingDataFromServer')},
  failed: {items: [], failed: {title: t('NetworkLinkError'), text: t('PullToRefresh')}},
  empty: {items: []},
});

/**
 * Each face is spread last over the same list, so what differs between the four is just items,
 * `loading` and `failed`. The last face sets neither of these two and has no items, which leaves
 * the `empty` text and its button to be shown.
 */
const FourFaces = () => (
  <>
    {Object.entries(faces()).map(([name, face]) => (
      <View key={name} style={styles.face}>
        <List
          rows
          keyOf={String}
          draw={(item) => <Row label={`${t('Light')} ${item}`} />}
          empty={{
            picture: 'man-add-light',
            title: t('NoDeviceInThisGroup'),
            button: {label: t('ClaimDevice'), onPress: nothing},
          }}
          {...face}
        />
      </View>
    ))}
  </>
);

const BluetoothOff = () => (
  <View style={styles.face}>
    <OpenBlueTooth />
  </View>
);

export const lists: Record<string, ComponentType> = {
  Cards,
  Lights,
  Devices,
  Claims,
  Settings,
  Facts,
  FourFaces,
  BluetoothOff,
};

/**
 * The page scrolls and so gives its content no height to fill; `face` sets a fixed one for the
 * lists. In `light`, `paddingVertical` wins over `padding` above and below: 8 there, 16 at the
 * sides.
 */
const styles = StyleSheet.create({
  foot: {flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 8},
  light: {padding: 16, paddingVertical: 8},
  claims: {gap: 4},
  face: {height: 440},
});
