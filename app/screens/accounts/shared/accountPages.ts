import type {Actions} from '../../../cloud/actions';
import type {RootState} from '../../../store/rootReducer';

/** The start screen opens these pages for the server that it shows, other pages for the one that is stored. */
export interface AccountPageProps {
  actions: Actions;
  navigation: {goBack: () => void};
  route: {params?: {serverAddr?: string}};
  storedServerAddr: string;
}

export const mapStateToProps = ({localPersistence}: RootState) => ({storedServerAddr: localPersistence.serverAddr});

export const serverOf = ({route, storedServerAddr}: AccountPageProps): string =>
  route.params?.serverAddr ?? storedServerAddr;
