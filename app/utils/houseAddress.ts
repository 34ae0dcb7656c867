/** Numbers and names that only the own network knows. */
const PRIVATE =
  /^(localhost|[^.[]+|.+\.local|(127|10)(\.\d+){3}|192\.168(\.\d+){2}|169\.254(\.\d+){2}|172\.(1[6-9]|2\d|3[01])(\.\d+){2}|\[(::1|f[cde].*)\])$/;

/** Whether the server stands in the user's own network. */
export function isHouseAddress(address: string): boolean {
  const [, host = ''] = /^https?:\/\/(?:[^/?#]*@)?(\[[^\]]*\]|[^/?#:]*)/i.exec(address) ?? [];
  return PRIVATE.test(host.toLowerCase());
}

/** Others on the way can read what goes there. In the own network there is nobody else. */
export const isOpenToOthers = (address: string): boolean => /^http:/i.test(address) && !isHouseAddress(address);
