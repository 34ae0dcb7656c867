// One bus of a gateway: how many devices it has, each of them to be switched, and the radio settings where it has them.

import {useEffect, useMemo, useRef, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {useSelector} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {type GatewayBus, parseBusNodeAddress, peerGatewaysOf, shortPeer} from '../../../common/busNodes';
import {isValid, nodesOf} from '../../../common/nodeStatus';
import {t} from '../../../configs/t';
import type {DaliDriver} from '../../../mesh/dali';
import {alerts} from '../../../platform/alerts';
import {margin, size, space} from '../../../shell/theme';
import {Button, Field, Icon, ListFrame, Message, Screen, Text} from '../../../shell/widgets';
import {currentMesh} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {MeshNodeList, type MeshNodeListProps} from '../../nodes';
import {AmountDialog} from './AmountDialog';
import {textsOf, withRadio} from './radioSettings';

/** A lamp that can do all that lamps on a bus can do. */
const LAMP = 8;
const DALI_MOST = 64;

/** What is asked of the bus as it is left. */
type Parting = 'save' | 'delete';

function useBus(given: GatewayBus, peer: string) {
  const mesh = useSelector(({device}: RootState) => currentMesh(device));
  const gateway = peerGatewaysOf(mesh).find((each) => each.peer === peer);
  const stored = gateway?.buses.find(({port}) => port === given.port);
  const nodes = useMemo(
    () =>
      nodesOf(mesh)
        .filter(isValid)
        .filter(({a}) => {
          const place = parseBusNodeAddress(a);
          return place?.p === shortPeer(peer) && place.b === given.port;
        }),
    [mesh, peer, given.port],
  );
  return {gateway, stored, bus: stored ?? given, nodes};
}

const noBus: GatewayBus = {port: 0, length: 0};

interface BusProps {
  navigation: NonNullable<MeshNodeListProps['navigation']> & {goBack(): void};
  route: {params: {bus?: GatewayBus; peer?: string}};
}

export const LayoutComponent = ({navigation, route}: BusProps) => {
  const {bus: given = noBus, peer = ''} = route.params;
  const actions = useActions();
  const driver = useSelector(({device}: RootState) => device.meshModule) as Partial<DaliDriver> | undefined;
  const {gateway, stored, bus, nodes} = useBus(given, peer);
  const {port} = bus;
  const [texts, setTexts] = useState(() => textsOf(bus));
  const [isAsking, setAsking] = useState(false);

  const parting = useRef<Parting>('save');
  const leave = useRef(() => {});
  leave.current = () => {
    if (parting.current === 'delete') return actions.delBusOfGateway({peer, busPort: port});
    const changed = withRadio(bus, texts);
    if (typeof changed === 'string') return actions.toast(changed);
    if (!gateway || changed === bus) return undefined;
    return actions.saveGateway({peer, buses: gateway.buses.map((each) => (each.port === port ? changed : each))});
  };
  useEffect(() => () => leave.current(), []);

  // What the dialog has begun ends later, when the bus may be gone.
  const isStored = useRef(false);
  isStored.current = !!stored;
  const remove = () => {
    if (!isStored.current) return actions.toast(t('NotDeleted'));
    parting.current = 'delete';
    navigation.goBack();
  };
  const askToRemove = () =>
    alerts.alert(t('Remind'), t(nodes.length ? 'RemoveDevicesFromBusThenDeleteBus' : 'DeleteBus'), [
      {text: t('Cancel')},
      {text: t('Confirm'), onPress: remove},
    ]);

  const most = (driver?.MESH_ADDRESS_MAX ?? DALI_MOST - 1) + 1;
  const field = (key: keyof typeof texts, label: string, placeholder: string) =>
    texts[key] !== undefined && (
      <View style={styles.setting}>
        <Text color="barText" style={styles.label}>
          {label}
        </Text>
        <Field
          label={label}
          placeholder={placeholder}
          value={texts[key]}
          maxLength={4}
          autoCapitalize="none"
          autoCorrect={false}
          onChangeText={(text) => setTexts({...texts, [key]: text.trim()})}
          style={styles.field}
        />
      </View>
    );
  const path = driver?.getDevPathFromBusIndex?.(port);

  return (
    <Screen
      title={`${t('Bus')} ${port} ${t('AndDevices')}`}
      onBack={navigation.goBack}
      right={{image: 'trash-can-outline', label: t('DeleteBus'), onPress: askToRemove}}
    >
      <View style={styles.settings}>
        {field('pan', `${t('PanId')}: 0x`, '1000')}
        {field('chn', `${t('ChannelNumber')}: `, '20')}
        {!!path && <Text color="barSoft">{`Linux: ${path}`}</Text>}
      </View>
      <ListFrame
        foot={
          <View style={styles.amount}>
            <Button wide label={t('SetAmountOfDevicesOnBus')} onPress={() => setAsking(true)} />
          </View>
        }
      >
        {nodes.length ? (
          <MeshNodeList
            isClaimed
            navigation={navigation}
            nodesInGroup={nodes}
            headerTitle="DevicesOnBus"
            noCheckBox
            iconOpen={<Icon name="lightbulb" />}
            iconClose={<Icon name="lightbulb-outline" />}
          />
        ) : (
          <Message title={`${t('DevicesOnBus')}: 0`} />
        )}
      </ListFrame>
      <AmountDialog
        visible={isAsking}
        limit={bus.type === 'dali' ? Math.min(most, DALI_MOST) : most}
        onSave={(nodesLength) => {
          // Another phone may have removed it.
          if (!gateway || !stored) actions.toast(t('BusGone'));
          else actions.initBusNodes({gateway, busPort: port, nodesLength, nodeType: LAMP});
        }}
        onClose={() => setAsking(false)}
      />
    </Screen>
  );
};

const styles = StyleSheet.create({
  settings: {paddingHorizontal: margin.page, paddingTop: margin.page, gap: space.s},
  setting: {flexDirection: 'row', alignItems: 'center', gap: space.m},
  label: {flex: 1},
  field: {flex: 1, minWidth: 120},
  amount: {padding: margin.page, paddingBottom: size.tabBarRoom},
});
