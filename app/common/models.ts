// The device models. The number is the node type, the label is what servers and devices call the model.

export interface ModelIdEntry {
  label: string;
  value: number;
}

export const model_id_light: readonly ModelIdEntry[] = [
  {label: 'QM_T7_D0L0', value: 0},
  {label: 'QM_T7_D0L1', value: 1},
  {label: 'QM_T7_D0L2', value: 2},
  {label: 'QM_T7_D1L0', value: 3},
  {label: 'QM_T7_D1L1', value: 4},
  {label: 'QM_T7_D1L2', value: 5},
  {label: 'QM_T7_D1LX', value: 6},
  {label: 'QM_T7_D2LX', value: 7},
  {label: 'QM_T7_M0L3', value: 8},
];

export const model_id_sensor: readonly ModelIdEntry[] = [{label: 'QM_T7_B2S0', value: 32}];

export const model_id_flexModule: readonly ModelIdEntry[] = [{label: 'QM_T7_D2FM', value: 48}];

export const model_id_gateway: readonly ModelIdEntry[] = [
  {label: 'GW_VELK_ESA0', value: 64},
  {label: 'GW_VELK_ESB0', value: 65},
  {label: 'GW_VELK_ESC0', value: 66},
  {label: 'GW_VELK_ESC1', value: 67},
  {label: 'MD_T7_BBA0', value: 128},
];

export const model_id_without_gateway = [...model_id_light, ...model_id_sensor, ...model_id_flexModule];
export const model_id = [...model_id_without_gateway, ...model_id_gateway];

export const modelLabel = (type: number | undefined): string | undefined =>
  model_id.find(({value}) => value === type)?.label;

export const modelType = (label: string | undefined): number | undefined =>
  model_id.find((model) => model.label === label)?.value;

/** Types of devices whose model is yet to be learned: a light, a gateway, anything. */
export const typeIndicateOldLight = 0xff00;
export const typeIndicateOldGateway = 0xff40;
export const typeIndicateUnknown = 0xffff;

/** The preferred firmware; from it on effect speeds are sent as delays of one byte. */
export const fwVersionPreferred = '60';
