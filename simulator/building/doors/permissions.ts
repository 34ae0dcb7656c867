import type {Permissions} from '../../../app/platform/permissions/types';
import type {Building} from '../building';

/** The phone asks once for all, and its user answers as the building says. */
export function createPermissions({state: {phone}, setPhone}: Building): Permissions {
  const request = async () => {
    if (phone.consents && !phone.permission) setPhone({permission: true});
    return phone.permission;
  };
  return {
    check: async () => phone.permission,
    request,
    requestMultiple: async (permissions) => {
      const isGranted = await request();
      return Object.fromEntries(permissions.map((permission) => [permission, isGranted]));
    },
    /** Whoever goes there permits it. */
    openSettings: async () => setPhone({permission: true, consents: true}),
  };
}
