import type {View} from 'react-native';

/** For those who hear the app, or use it with the keyboard. Phones know of themselves which page is open. */
export interface Assistance {
  /** The language in which texts are read out. */
  setLanguage(locale: string): void;
  /** The page that shows now. Its name is told, and the keyboard is where it was there, or at its beginning. */
  opened(page: View | null, title: string): void;
  /** Another page comes over it, or takes its place. */
  covered(page: View | null): void;
}
