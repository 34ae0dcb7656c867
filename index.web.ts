// In a browser there are no lamps in reach. Builds made with EXPO_PUBLIC_SIMULATOR bring a simulated building along;
// all others hold nothing of it.
async function start() {
  if (process.env.EXPO_PUBLIC_SIMULATOR) {
    if (new URLSearchParams(location.search).has('gallery')) {
      const {showGallery}: typeof import('./tools/gallery') = require('./tools/gallery');
      showGallery();
      return;
    }
    const {install}: typeof import('./simulator/install') = require('./simulator/install');
    await install();
  }
  // With its ending, since without one this file would be meant.
  require('./index.ts');
}

start();
