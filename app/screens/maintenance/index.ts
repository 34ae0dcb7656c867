// What other pages use of this room.

export {GatewaySettingDialog, type GatewaySettingDialogProps} from './GatewaySettingDialog';
export {type ClaimResult, VorentaGattReset} from './VorentaGattReset';
