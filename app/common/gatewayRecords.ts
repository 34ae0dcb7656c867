// What a gateway tells of its ways to the server. Fields stand as it sends them; any may be missing.

/** Wi-Fi, Ethernet and the mobile network, in the order in which they are read. */
export const uplinks = ['WIFI', 'ETH', 'LTE'] as const;
export type Uplink = (typeof uplinks)[number];

/** One way to the server, as it is set and what came of it. */
export interface NetInfoEntry {
  Iface?: string;
  /** "on"; anything else is off */
  State?: string;
  /** empty while it has none */
  IP?: string;
  /** "enable" or "disable" */
  DHCP?: string;
  Netmask?: string;
  Gateway?: string;
  DNS?: string;
  SSID?: string;
  /** tells only whether the network is open (empty) or protected */
  Passwd?: string;
  /** "success" while the mobile link is up */
  DialState?: string;
  /** "removed" without a SIM card */
  SimPlug?: string;
  APN?: string;
  PIN?: string;
}

/** How far the gateway came: "OK" or "FAIL", absent until that is known. */
export interface NetAccess {
  Iface?: string;
  /** to its router or the mobile network */
  Local?: string;
  Server?: string;
}

export interface WifiScanEntry {
  SSID?: string;
  /** dBm */
  RSSI?: number;
  /** "yes" or "no" */
  Encryption?: string;
}

/** How joining a Wi-Fi network ended. */
export interface WifiCfg {
  StatusDesc?: string;
  /** text key */
  StatusDescFull?: string;
}
