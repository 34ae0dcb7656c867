// In a browser there are no lamps in reach. Builds made with EXPO_PUBLIC_SIMULATOR bring a simulated building along;
// all others hold nothing of it.
async function start() {
  // On phones the pages of other tabs are out of the way by themselves; here keyboards would walk through them.
  const {enableScreens}: typeof import('react-native-screens') = require('react-native-screens');
  enableScreens(true);
  if (process.env.EXPO_PUBLIC_SIMULATOR) {
    const search = new URLSearchParams(location.search);
    const isGallery = search.has('gallery');
    // The gallery has lamps in reach only when a scenario is named.
    if (!isGallery || search.has('scenario')) {
      const {install}: typeof import('./simulator/install') = require('./simulator/install');
      await install();
    }
    if (isGallery) {
      const {showGallery}: typeof import('./tools/gallery') = require('./tools/gallery');
      await showGallery();
      return;
    }
  }
  // With its ending, since without one this file would be meant.
  require('./index.ts');
}

void start();
