export default {
  name: 'Vorenta',
  slug: 'vorenta',
  scheme: 'vorenta',
  platforms: ['android', 'web'],
  android: {package: 'net.example.vorenta'},
  web: {bundler: 'metro', output: 'single'},
};
