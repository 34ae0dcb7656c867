import {useState} from 'react';
import {useActions} from '../../../cloud/actions';
import {t} from '../../../configs/t';
import {Button, Dialog} from '../../../shell/widgets';
import type {LoraEndNode} from '../threads/loraRecord';
import {TitledField} from '../threads/TitledField';
import {type NodeRefusal, type NodeTexts, nodeIn, textsOf} from './nodeTexts';

interface NodeDialogProps {
  visible: boolean;
  /** The node as it was when the dialog opened; nothing for a new one. */
  before?: LoraEndNode;
  nodes: readonly LoraEndNode[];
  texts: NodeTexts;
  onChange(texts: NodeTexts): void;
  onSave(node: LoraEndNode): void;
  onDelete(): void;
  onClose(): void;
}

const fields = [
  {name: 'adr', label: 'NodeAddress', placeholder: '1'},
  {name: 'lat', label: 'Latitude', placeholder: '30.26'},
  {name: 'lng', label: 'Longitude', placeholder: '120.19'},
] as const;

export const NodeDialog = ({visible, before, nodes, texts, onChange, onSave, onDelete, onClose}: NodeDialogProps) => {
  const actions = useActions();
  const isChanged = !before || fields.some(({name}) => texts[name] !== textsOf(before)[name]);
  const [refusal, setRefusal] = useState<NodeRefusal>();
  const close = () => {
    setRefusal(undefined);
    onClose();
  };
  const save = () => {
    const node = nodeIn(texts, nodes, before);
    if ('why' in node) {
      setRefusal(node);
      return actions.toast(node.why);
    }
    onSave(node);
    close();
  };
  return (
    <Dialog
      visible={visible}
      size="narrow"
      title={t(before ? 'EditLightNode' : 'AddLightNode')}
      onClose={close}
      button={{label: t('Save'), onPress: save, disabled: !isChanged}}
    >
      {fields.map(({name, label, placeholder}) => (
        <TitledField
          key={name}
          label={t(label)}
          placeholder={placeholder}
          value={texts[name]}
          refused={refusal?.field === name && refusal.why}
          onChangeText={(text) => {
            onChange({...texts, [name]: text});
            setRefusal(undefined);
          }}
        />
      ))}
      {before && (
        <Button
          kind="plain"
          icon="trash-can-outline"
          label={t('DeleteLightNode')}
          onPress={() => {
            onDelete();
            close();
          }}
        />
      )}
    </Dialog>
  );
};
