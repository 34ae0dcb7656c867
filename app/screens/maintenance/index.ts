// What other pages use of this room.

export {FoundDevices} from './FoundDevices';
export {GatewaySettingDialog, type GatewaySettingDialogProps} from './GatewaySettingDialog';
export {VorentaGattLog} from './GattLog/VorentaGattLog';
export {useDeviceCode} from './useDeviceCode';
export {VorentaGattOta} from './VorentaGattOta';
export {VorentaGattReset} from './VorentaGattReset';
