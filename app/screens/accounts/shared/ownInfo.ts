import type {PublicInfo, UserState} from '../../../store/user';

/** The server's answer wraps what it knows of the user; what was changed since lies beside the wrapping. */
export const ownInfo = ({publicInfo}: Pick<UserState, 'publicInfo'>): PublicInfo | undefined => {
  if (!publicInfo) return undefined;
  const {data, ...own} = publicInfo as PublicInfo & {data?: {user?: PublicInfo}};
  return {...data?.user, ...own};
};
