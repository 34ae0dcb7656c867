import {createHmac} from 'node:crypto';
import type {Account, State} from './state';

/** id and secret of the build with the simulated building */
const BUILD_KEY = 'simulator';
const TEMPORARY = 'temporary-';

const derive = ({password}: Account, purpose: string) =>
  createHmac('sha256', password.hash).update(purpose).digest('hex');

/** Good until the password changes. */
export const temporaryKeys = (account: Account) => ({
  region: 'local',
  bucket: 'users',
  accessKeyId: TEMPORARY + account.id,
  accessKeySecret: derive(account, 'secret'),
  stsToken: derive(account, 'token'),
});

interface Access {
  secret: string;
  /** that has to come with the key */
  token?: string;
}

export function accessOf({accounts}: State, keyId: string | null | undefined): Access | undefined {
  if (keyId === BUILD_KEY) return {secret: BUILD_KEY};
  const account = accounts.find(({id}) => keyId === TEMPORARY + id);
  return account && {secret: derive(account, 'secret'), token: derive(account, 'token')};
}
