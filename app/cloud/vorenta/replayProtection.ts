// A node drops messages whose sequence number it has passed already. What it answers reaches the store by itself.

import type {MeshModule} from '../../common/meshModule';
import {messageTo} from './messages';

export const getRplInfo = ({meshModule, src}: {meshModule: MeshModule; src: number}) =>
  meshModule.sendCommand(messageTo(src, 'VD_NODE_RPL_GET', {src}));

export const setRplInfo = ({
  meshModule,
  src,
  old_iv,
  seq: sno,
  iv_index: ivIndex,
}: {
  meshModule: MeshModule;
  src: number;
  old_iv: boolean;
  seq: number;
  iv_index: number;
}) => meshModule.sendCommand(messageTo(src, 'VD_NODE_RPL_SET', {src, oldIv: old_iv ? 1 : 0, sno, ivIndex}));
