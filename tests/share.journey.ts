import {journey} from './app';
import {openRoute} from './routes';

journey('a mesh is shared', {scenario: 'gatewayOffline'}, async (app) => {
  await openRoute(app, 'QrCodeUser');
  await app.see('QR code expire in 3 days');
  await app.shoot('share');
});
