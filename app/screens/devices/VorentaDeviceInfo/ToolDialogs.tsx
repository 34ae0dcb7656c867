/*
 * Shows the dialog of the chosen tool for one device, or nothing while no tool is chosen. The page
 * holds the choice and takes it back through `onClose`; the work is done by `tools` or by the
 * maintenance widgets, which get the MAC. Whether a tool may be used is asked before it is opened,
 * apart from the name, which is guarded while typing.
 */
import {useState} from 'react';
import {nameLetters} from '../../../common/nameLetters';
import {nameAfter} from '../../../common/nodeName';
import type {MeshNode} from '../../../common/records';
import {t} from '../../../configs/t';
import {Dialog} from '../../../shell/widgets';
import {NameDialog} from '../../../shell/widgets/NameDialog';
import {say} from '../../../utils/say';
import {
  GatewaySettingDialog,
  type GatewaySettingDialogProps,
  VorentaGattLog,
  VorentaGattOta,
  VorentaGattReset,
} from '../../maintenance';
import type {DeviceTools} from './deviceTools';

export type Tool = 'name' | 'reboot' | 'reset' | 'upgrade' | 'log' | 'settings';

interface ToolProps {
  tools: DeviceTools;
  onClose(): void;
}

const RebootDialog = ({name, tools, onClose}: ToolProps & {name: string}) => {
  const [isSending, setSending] = useState(false);
  // `tools.reboot` gives a refusal and a success alike as text, so both take the same way: the
  // dialog closes first, then the text is shown.
  const reboot = async () => {
    setSending(true);
    const told = await tools.reboot();
    onClose();
    say(told);
  };
  return (
    <Dialog
      visible
      size="narrow"
      height={240}
      title={t('Reboot')}
      about={name}
      onClose={onClose}
      button={{label: t('Confirm'), onPress: () => void reboot(), busy: isSending}}
    />
  );
};

export interface ToolDialogsProps extends ToolProps {
  tool?: Tool;
  node: MeshNode;
  navigation: GatewaySettingDialogProps['navigation'];
  /** The device has left the mesh. */
  onReset(): void;
}

export const ToolDialogs = ({tool, node, tools, navigation, onClose, onReset}: ToolDialogsProps) => {
  switch (tool) {
    case 'name':
      // In a read-only mesh each edit gives back the text from before it, so the name can be
      // looked at but not changed.
      return (
        <NameDialog
          title={t('Name')}
          name={node.n}
          maxLength={nameLetters.device}
          textAfter={(before, typed) => (tools.isReadOnly() ? before : nameAfter(before, typed))}
          onSave={tools.saveEditNode}
          onClose={onClose}
        />
      );
    case 'reboot':
      return <RebootDialog name={node.n} tools={tools} onClose={onClose} />;
    case 'reset':
      // Closing only ends the tool, while a completed reset goes to `onReset`, as the device is
      // then no longer in the mesh.
      return (
        <Dialog visible size="narrow" height={270} title={t('Reset')} about={node.n} onClose={onClose}>
          <VorentaGattReset mac={node.m} cbAfterClaimed={onReset} />
        </Dialog>
      );
    case 'upgrade':
      return <VorentaGattOta mac={node.m} onClose={onClose} />;
    case 'log':
      return <VorentaGattLog mac={node.m} dismissModal={onClose} />;
    case 'settings':
      return <GatewaySettingDialog mac={node.m} navigation={navigation} onClose={onClose} />;
    default:
      return null;
  }
};
