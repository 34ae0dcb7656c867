const {join} = require('node:path');
const {getDefaultConfig} = require('expo/metro-config');

const config = getDefaultConfig(__dirname);
// Settings are written into the compiled files, so the cache must not offer files compiled with other settings.
const settings = Object.entries(process.env).filter(([name]) => name.startsWith('EXPO_PUBLIC_'));
config.cacheVersion = JSON.stringify(settings.sort());

// The stack navigator asks for React Native as a whole to get one thing, and browsers would load all of it at the start.
const interactions = join(__dirname, 'app/platform/interactions.web.ts');
config.resolver.resolveRequest = (context, name, platform) =>
  platform === 'web' && name === '../InteractionManager' && context.originModulePath.includes('@react-navigation')
    ? {type: 'sourceFile', filePath: interactions}
    : context.resolveRequest(context, name, platform);

module.exports = process.env.PHONE_CHECK ? require('./tests/phone/metro.cjs')(config) : config;
