import type {GatewayBus} from '../../../common/busNodes';
import {config} from '../../../configs/config';

export const idlePorts = (buses: readonly GatewayBus[]): number[] =>
  Array.from({length: config.gatewayBusesLength}, (_, port) => port).filter((port) =>
    buses.every((bus) => bus.port !== port),
  );

export const newBus = (port: number): GatewayBus =>
  config.project === 'Dravel' ? {port, type: 'lora', length: 0, pan: 0x1000, chn: 20} : {port, type: 'dali', length: 0};
