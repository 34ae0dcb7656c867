/** Lets a list be pulled down to have it read again. */
export {RefreshControl} from 'react-native';
