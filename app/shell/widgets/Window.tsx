import {Modal, type ModalProps} from 'react-native';
import {ToastHost} from '../toasts/ToastHost';
import {Shield} from './Shield';

/** What lies over the page and takes its touches; phones make a window of its own of it. Toasts lie above it. */
export const Window = ({children, ...modal}: ModalProps) => (
  <Modal transparent statusBarTranslucent {...modal}>
    {children}
    <ToastHost />
    <Shield />
  </Modal>
);
