// Everything that an Android phone puts under the app's JavaScript, before any of it runs.
import './engine';
import './clock';
import './screen';
import './reactNative';
import './expo';
