import type {Actions} from '../../../cloud/actions';
import {config} from '../../../configs/config';
import type {RootState} from '../../../store/rootReducer';

/** The start screen opens these pages for the server that it shows, other pages for the one that is stored. */
export interface AccountPageProps {
  actions: Actions;
  navigation: {goBack: () => void};
  route: {params?: {serverAddr?: string}};
  storedServerAddr: string;
}

export const mapStateToProps = ({localPersistence}: RootState) => ({storedServerAddr: localPersistence.serverAddr});

type AccountRequest = 'registerRequestPOST' | 'registerVerifyPOST' | 'forgotPasswordPOST' | 'resetPasswordPOST';

export const addressOf = ({route, storedServerAddr}: AccountPageProps, request: AccountRequest): string =>
  (route.params?.serverAddr ?? storedServerAddr) + config.api.apiPath + config.api[request].path;
