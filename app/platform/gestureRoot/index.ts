/** What gestures of the navigation kit need around them. */
export {GestureHandlerRootView as GestureRoot} from 'react-native-gesture-handler';
