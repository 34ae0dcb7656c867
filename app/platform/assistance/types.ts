import type {View} from 'react-native';

/** For those who hear the app, or use it with the keyboard. Phones know of themselves which page is open. */
export interface Assistance {
  /** The keyboard begins a page at its heading, so one without a title needs one that nobody sees. */
  beginsAtHeading: boolean;
  /** The language in which texts are read out. */
  setLanguage(locale: string): void;
  /** The page that shows now. Its name is told, and the keyboard is where it was there, or at its beginning. */
  opened(page: View | null, title: string): void;
}
