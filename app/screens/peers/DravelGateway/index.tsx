// What a gateway with radio lamps was told, newest first, and its radio settings.

import {useState} from 'react';
import {StyleSheet, View} from 'react-native';
import type {ReadFile} from '../../../cloud/services/p2pService';
import {t} from '../../../configs/t';
import {margin} from '../../../shell/theme';
import {useHiddenTabBar} from '../../../shell/useHiddenTabBar';
import {List, Row, Screen} from '../../../shell/widgets';
import {asRecord} from '../../../store/device/input';
import {getDate, getTime} from '../../../utils/dates';
import {NEWEST, settingsIn} from '../threads/loraRecord';
import {PowerOfAll} from '../threads/PowerOfAll';
import {type ThreadPage, threadOf} from '../threads/page';
import {useThread} from '../threads/useThread';
import {RadioDialog} from './RadioDialog';
import {type RadioTexts, textsAfter} from './radioTexts';

/** Other files in the thread are those of the mesh, or of nobody known. */
function nameOf(file: ReadFile): string {
  const pan = settingsIn(file)?.pan;
  if (pan !== undefined) return `0x${pan.toString(16)}`;
  return asRecord<{p: string}>(file.content).p === 'tf' ? t('Config') : '–';
}

export const LayoutComponent = ({navigation, route}: ThreadPage) => {
  const {files, settings, faces, refresh, write, isWriting} = useThread(threadOf(route).id);
  useHiddenTabBar(navigation);
  const [texts, setTexts] = useState<RadioTexts>({pan: '1000', chn: '20'});
  const [isEditing, setEditing] = useState(false);
  const edit = () => {
    setTexts(textsAfter(texts, files ?? []));
    setEditing(true);
  };
  return (
    <Screen
      title={t('GatewayHistory')}
      onBack={navigation.goBack}
      right={settings && {image: 'cog-outline', label: t('ModifyAttribute'), onPress: edit}}
    >
      <View style={styles.list}>
        <List
          rows
          items={files?.slice(0, NEWEST) ?? []}
          keyOf={({date}, place) => `${date} ${place}`}
          draw={(file) => (
            <Row
              label={nameOf(file)}
              value={String(file.date)}
              note={`${getDate(file.date)} ${getTime(file.date)}`}
              minHeight={60}
            />
          )}
          {...faces}
          refreshing={isWriting}
          onRefresh={refresh}
          empty={{title: `${t('GatewayHistory')}: 0`}}
        />
      </View>
      <PowerOfAll settings={settings} write={write} />
      <RadioDialog
        visible={isEditing}
        texts={texts}
        onChange={setTexts}
        onSave={write}
        onClose={() => setEditing(false)}
      />
    </Screen>
  );
};

const styles = StyleSheet.create({list: {flex: 1, paddingTop: margin.page}});
