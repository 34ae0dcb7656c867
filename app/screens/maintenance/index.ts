// What other pages use of this room.

export {GatewaySettingDialog, type GatewaySettingDialogProps} from './GatewaySettingDialog';
export {VorentaGattLog} from './GattLog/VorentaGattLog';
export {VorentaGattOta} from './VorentaGattOta';
export {type ClaimResult, VorentaGattReset} from './VorentaGattReset';
