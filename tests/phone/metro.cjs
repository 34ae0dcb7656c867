const path = require('node:path');

const own = (name) => path.join(__dirname, name);

/** Puts the stand-ins for a phone under an app that is built for the engine alone. */
module.exports = (config) => {
  const {resolveRequest} = config.resolver;
  config.resolver.resolveRequest = (context, name, platform) =>
    name.startsWith('node:')
      ? {type: 'sourceFile', filePath: own('nodeModules.ts')}
      : (resolveRequest ?? context.resolveRequest)(context, name, platform);

  // Before anything of React Native. The serializer knows this object, not a copy.
  const {getModulesRunBeforeMainModule} = config.serializer;
  config.serializer.getModulesRunBeforeMainModule = (entry) => [
    own('standIns/index.ts'),
    ...getModulesRunBeforeMainModule(entry),
  ];
  return config;
};
