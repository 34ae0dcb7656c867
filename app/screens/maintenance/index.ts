// What other pages use of this room.

export {GatewaySettingDialog, type GatewaySettingDialogProps} from './GatewaySettingDialog';
export {VorentaGattLog} from './GattLog/VorentaGattLog';
export type {ClaimResult} from './useResetAndClaim';
export {VorentaGattOta} from './VorentaGattOta';
export {VorentaGattReset} from './VorentaGattReset';
