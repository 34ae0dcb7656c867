/*
 * Switches the app from English to Russian in its settings and checks that the open page and the
 * tabs follow at once, and stay so after a restart.
 */
import {journey} from './app';

journey('another language shows at once, on the open page and in the tabs', {}, async ({page, press, see, restart}) => {
  await press('Serverless mode');
  await press('Confirm');
  await press('Set', 'tab');
  await press(/^Select language/);
  await press('Language, English');
  await press(/^Русский/, 'menuitem');
  await press('Confirm');
  await page.getByRole('tab', {name: 'Настройки'}).waitFor();
  await see('О приложении');
  await restart();
  await page.getByRole('tab', {name: 'Диммирование'}).waitFor();
});
