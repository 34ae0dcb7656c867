// The radio lamps of a gateway, and where they stand.

import {useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {t} from '../../../configs/t';
import {margin} from '../../../shell/theme';
import {useHiddenTabBar} from '../../../shell/useHiddenTabBar';
import {List, Row, Screen} from '../../../shell/widgets';
import type {LoraEndNode} from '../threads/loraRecord';
import {PowerOfAll} from '../threads/PowerOfAll';
import {type ThreadPage, threadOf} from '../threads/page';
import {useThread} from '../threads/useThread';
import {NodeDialog} from './NodeDialog';
import {type NodeTexts, nextAddress, textsOf, withNode, without} from './nodeTexts';

export const LayoutComponent = ({navigation, route}: ThreadPage) => {
  const {settings, faces, refresh, write, isWriting} = useThread(threadOf(route).id);
  const nodes = settings?.end ?? [];
  useHiddenTabBar(navigation);
  const [texts, setTexts] = useState<NodeTexts>({adr: '1', lat: '30.26', lng: '120.19'});
  const [isOpen, setOpen] = useState(false);
  /** as it was when it was pressed; nothing for a new one */
  const [before, setBefore] = useState<LoraEndNode>();
  const open = (node: LoraEndNode | undefined, shown: NodeTexts) => {
    setBefore(node);
    setTexts(shown);
    setOpen(true);
  };
  const add = {
    label: t('AddLightNode'),
    onPress: () => open(undefined, {...texts, adr: nextAddress(nodes)}),
  };

  return (
    <Screen title={t('LightNodesState')} onBack={navigation.goBack} right={settings && {image: 'plus', ...add}}>
      <View style={styles.list}>
        <List
          rows
          items={nodes}
          keyOf={({adr}) => String(adr)}
          draw={(node) => (
            <Row
              label={`${t('NodeAddress')} ${node.adr}`}
              note={`act ${node.act}`}
              value={`${node.lat},${node.lng}`}
              minHeight={60}
              onPress={() => open(node, textsOf(node))}
            />
          )}
          {...faces}
          refreshing={isWriting}
          onRefresh={refresh}
          empty={{title: `${t('LightNodesState')}: 0`, button: add}}
        />
      </View>
      <PowerOfAll settings={settings} write={write} />
      <NodeDialog
        visible={isOpen}
        before={before}
        nodes={nodes}
        texts={texts}
        onChange={setTexts}
        onSave={(node) => write(({end}) => ({end: withNode(end, node, before)}))}
        onDelete={() => write(({end}) => ({end: without(end, before)}))}
        onClose={() => setOpen(false)}
      />
    </Screen>
  );
};

const styles = StyleSheet.create({list: {flex: 1, paddingTop: margin.page}});
