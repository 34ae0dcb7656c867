import {useEffect, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {VorentaController} from '../../../cloud/vorenta';
import {nameLetters} from '../../../common/nameLetters';
import {nameAfter} from '../../../common/nodeName';
import {refusesEdits} from '../../../common/readOnlyMesh';
import type {MeshNode} from '../../../common/records';
import {t} from '../../../configs/t';
import {space} from '../../../shell/theme';
import {Dialog, Field, Text} from '../../../shell/widgets';
import {getDate} from '../../../utils/dates';
import {homeState} from '../shared/homeState';
import {rename} from './rename';
import type {LightsContext} from './tellLight';
import {useOnline} from './useOnline';

type Drive = Parameters<typeof VorentaController.getDriveModel>[0];

interface PropertiesDialogProps {
  light: MeshNode;
  context: LightsContext;
  onClose(): void;
}

/** What the light is, as it tells itself, and its name, which can be changed here. */
export const PropertiesDialog = ({light, context, onClose}: PropertiesDialogProps) => {
  const [name, setName] = useState(light.n);
  const [isSaving, setSaving] = useState(false);
  const online = useOnline(light.m);

  // biome-ignore lint/correctness/useExhaustiveDependencies: asked once; the answer comes through the store
  useEffect(() => {
    void VorentaController.getNodeStaticInfo({...homeState(context.getState()), actions: context.actions, node: light});
  }, []);

  const change = (typed: string) => {
    const {mesh, isCloudLogin} = homeState(context.getState());
    if (!refusesEdits(mesh, isCloudLogin)) setName(nameAfter(name, typed));
  };
  const save = async () => {
    setSaving(true);
    const isNamed = await rename(context, light, name);
    setSaving(false);
    if (isNamed) onClose();
  };

  const made = Number(online?.manuDate);
  const rows = [
    [t('LightSn'), online?.sn || light.sn],
    [t('MacAddress'), light.m],
    [t('DriveModel'), VorentaController.getDriveModel((online ?? {}) as Drive)],
    [t('ProductionDate'), made ? getDate(made * 1000) : ''],
    [t('Hwvr'), online?.hwvr],
    [t('Swvr'), online?.swvr],
  ];
  return (
    <Dialog
      visible
      title={t('Properties')}
      onClose={onClose}
      button={{label: t('Save'), onPress: () => void save(), busy: isSaving}}
    >
      <Field label={t('Name')} value={name} onChangeText={change} maxLength={nameLetters.device} />
      {rows.map(([label, value]) => (
        <View key={label} style={styles.row}>
          <Text color="soft">{`${label}: `}</Text>
          <Text kind="strong" selectable style={styles.value}>
            {value}
          </Text>
        </View>
      ))}
    </Dialog>
  );
};

const styles = StyleSheet.create({
  row: {flexDirection: 'row', flexWrap: 'wrap', columnGap: space.s},
  value: {marginLeft: 'auto', flexShrink: 1, minWidth: 0},
});
