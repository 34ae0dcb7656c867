// Pages that list, claim and remove devices, in one script for all. What several scripts have in common would come with
// the first load.

export * as VorentaNodes from './devices/tab';
export * as VorentaDeviceInfo from './devices/VorentaDeviceInfo';
export * as VorentaGroup from './devices/VorentaGroup';
export * as VorentaHome from './home/VorentaHome';
export * as DebugFwPrintLogs from './maintenance/DebugFwPrintLogs';
export * as DeveloperOptions from './maintenance/DeveloperOptions';
export * as DeviceScannedOta from './maintenance/DeviceScannedOta';
export * as DeviceVersionUpdate from './maintenance/DeviceVersionUpdate';
export * as FactoryMode from './maintenance/FactoryMode';
export * as GattLog from './maintenance/GattLog';
export * as MeshNodeGattReset from './maintenance/MeshNodeGattReset';
export * as VorentaFactoryTestDevice from './maintenance/VorentaFactoryTestDevice';
export * as VorentaFactoryWriteNfc from './maintenance/VorentaFactoryWriteNfc';
export * as VorentaInquiryDevice from './maintenance/VorentaInquiryDevice';
export * as ConfigEth from './networks/ConfigEth';
export * as ConfigLte from './networks/ConfigLte';
export * as ConfigServerDomain from './networks/ConfigServerDomain';
export * as ConfigWifi from './networks/ConfigWifi';
export * as GatewayCfgModes from './networks/GatewayCfgModes';
export * as GatewayConfiguration from './networks/GatewayConfiguration';
export * as GatewaySn from './networks/GatewaySn';
export * as GatewaySnAndClaim from './networks/GatewaySnAndClaim';
export * as GatewaySns from './networks/GatewaySns';
export * as MeshNetworks from './networks/MeshNetworks';
export * as QRCodes from './networks/QRCodes';
export * as QrCodeUser from './networks/QrCodeUser';
export * as Nfc from './nodes/Nfc';
export * as Nodes from './nodes/Nodes';
export * as NodesClaim from './nodes/NodesClaim';
export * as NodesConfig from './nodes/NodesConfig';
export * as NodesConfigByUser from './nodes/NodesConfigByUser';
export * as VorentaNfcClaim from './nodes/VorentaNfcClaim';
export * as VorentaNodesClaim from './nodes/VorentaNodesClaim';
