import './app/plainFonts';
import {registerRootComponent} from 'expo';
import {AppRegistry} from 'react-native';
import {App} from './app/App';
import {appIdentity} from './app/configs/appIdentity';

AppRegistry.registerComponent(appIdentity.name, () => App);
// The hosts that Expo makes start the component under a name of their own.
registerRootComponent(App);
