export type Permission =
  'bluetoothScan' | 'bluetoothConnect' | 'bluetoothAdvertise' | 'fineLocation' | 'camera' | 'microphone';

/** A permission that does not exist on this phone counts as granted. */
export interface Permissions {
  check(permission: Permission): Promise<boolean>;
  request(permission: Permission): Promise<boolean>;
  requestMultiple(permissions: Permission[]): Promise<Partial<Record<Permission, boolean>>>;
}
