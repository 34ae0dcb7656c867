/*
 * Puts the colour plane into a dialog; changes reach the owner at once, and closing takes none
 * back.
 */
import {ColorPlane, type ColorPlaneProps} from './ColorPlane';
import {Dialog} from './Dialog';

interface ColorDialogProps extends ColorPlaneProps {
  visible: boolean;
  onClose(): void;
}

export const ColorDialog = ({visible, onClose, ...plane}: ColorDialogProps) => (
  <Dialog visible={visible} title="请选择灯光颜色" onClose={onClose}>
    <ColorPlane {...plane} />
  </Dialog>
);
