/** Status codes of nodes and of a mesh firmware update. */
export const moduleStatus = {
  virtualScreen: {
    valid: {val: 1, explain: 'member of the mesh'},
    invalid: {val: 2, explain: 'released, kept for recovery'},
  },
  /** what the phone does: "idle" neither updates nor answers offers of an update */
  otaSnd: {
    idle: {val: 'idle', explain: 'not updating'},
    meshOta: {val: 'meshOta', explain: 'about to send firmware through the mesh'},
    continueMeshOta: {val: 'continueMeshOta', explain: 'resuming an update'},
  },
  /** what the mesh stack reports */
  otaRcv: {
    idle: {val: 'idle', explain: 'no update'},
    slave: {val: 'slave', explain: 'receiving and storing'},
    master: {val: 'master', explain: 'sending'},
    onlyRelay: {val: 'onlyRelay', explain: 'relaying without storing, as the version does not fit'},
    complete: {val: 'complete', explain: 'done'},
  },
} as const;

export type OtaSndState = keyof typeof moduleStatus.otaSnd;

/** Role ids of the server's users. */
export const User = {
  Type: {sysadmin: 101, engineer: 102, owner: 105, operator: 106, user: 107},
} as const;
