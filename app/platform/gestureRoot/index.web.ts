/** A browser's pages are not swiped, and its first load is much smaller without the gesture kit. */
export {View as GestureRoot} from 'react-native';
