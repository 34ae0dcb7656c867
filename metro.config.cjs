const {getDefaultConfig} = require('expo/metro-config');

const config = getDefaultConfig(__dirname);
// Settings are written into the compiled files, so the cache must not offer files compiled with other settings.
const settings = Object.entries(process.env).filter(([name]) => name.startsWith('EXPO_PUBLIC_'));
config.cacheVersion = JSON.stringify(settings.sort());
module.exports = process.env.PHONE_CHECK ? require('./tests/phone/metro.cjs')(config) : config;
