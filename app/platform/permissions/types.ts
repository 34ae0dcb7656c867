export type Permission =
  | 'bluetoothScan'
  | 'bluetoothConnect'
  | 'bluetoothAdvertise'
  | 'fineLocation'
  | 'camera'
  | 'microphone'
  | 'writeStorage';

/** A permission that does not exist on this phone counts as granted. */
export interface Permissions {
  check(permission: Permission): Promise<boolean>;
  request(permission: Permission): Promise<boolean>;
  requestMultiple(permissions: Permission[]): Promise<Partial<Record<Permission, boolean>>>;
  /** The page of the system where the user permits what he has refused; phones ask twice at most. */
  openSettings(): Promise<void>;
}
