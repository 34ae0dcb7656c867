/*
 * Plays the ways into and out of an account through the pages of the app: login, registration,
 * reset, change of password, choice of server, and work without any server. The journeys steer the
 * simulated cloud, which can be closed or told to answer late, wrongly or not at all, and then
 * check what the user reads. Steps build on each other within a journey, since fields keep what
 * was typed. Most waiting is done by `see` and `press`; plain counts look only once and therefore
 * follow one of these.
 */
import {expect} from 'vitest';
import {site} from '../simulator/building/site';
import {type App, journey} from './app';
import {cutTexts} from './cutTexts';
import {until} from './home';

const {account} = site();
/**
 * For journeys in which the server refuses something: a 4xx answer is then expected.
 */
const NO_LOGIN = /status of 4\d\d/;
/**
 * For journeys that close the cloud, where connections fail as well.
 */
const SERVER_GONE = /status of 4\d\d|ERR_CONNECTION_REFUSED|WebSocket/;

/**
 * The label must match exactly, because 'Password' is also a part of 'Confirm new password' and
 * 'Old password'.
 */
const fill = ({page}: App, label: string, text: string) =>
  page.getByRole('textbox', {name: label, exact: true}).fill(text);

/** As it would come by mail. */
async function enterCode(app: App, purpose: 'register' | 'reset', email: string) {
  // A function, since the code is not there until the server has dealt with the request. Codes are
  // kept by purpose and address, so one for registering is never taken for a reset.
  const code = () => app.cloud.state.codes[`${purpose} ${email}`];
  await until(async () => !!code(), true);
  // When the app has its answer too, the focus goes back to where it was before.
  await app.see(/^\d+Second$/);
  await fill(app, 'Verification code', code());
}

journey('local control wants no server, now or later', {expectedErrors: SERVER_GONE}, async (app) => {
  const {page, press, see, shoot, cloud} = app;
  // Closed before the first press, so nothing that follows can lean on a server.
  await cloud.close();
  await press('Serverless mode');
  await see(/^Local control will use bluetooth/);
  // Cancel has to lead back to the page where the mode can be chosen again.
  await press('Cancel');
  await press('Serverless mode');
  await press('Confirm');
  await page.getByRole('tab', {name: 'Dimming'}).waitFor();

  // The choice must outlast a restart, with the server still gone.
  await app.restart();
  await press('Set', 'tab');
  await see('Inquiry device');
  await shoot('accounts-local');
  // `count` does not wait. Only after the line seen above is the page known to be drawn, so that
  // zero means something.
  expect(await page.getByText('Change password').count()).toBe(0);
  await press('Login again');
  await page.getByRole('button', {name: 'Login', exact: true}).waitFor();
});

journey(
  'a login says what went wrong until it succeeds',
  {size: 'small', locale: 'ru-RU', expectedErrors: NO_LOGIN},
  async (app) => {
    const {page, press, see, shoot, cloud} = app;
    await press('Войти');
    await see('Имя пользователя нужно указать');
    // The spaces around the address are meant: the login below has to succeed in spite of them.
    await fill(app, 'Адрес эл. почты', ` ${account.email} `);
    await fill(app, 'Пароль', 'wrong');
    await press('Войти');
    await see(/Неверн/);
    await shoot('accounts-wrong-password');

    await fill(app, 'Пароль', account.password);
    // Used up by one login; the next press meets the order after it.
    cloud.order({endpoint: 'appLoginPOST', answer: 'rubbish', times: 1});
    await press('Войти');
    await see('Ошибка сетевого соединения');
    // Two seconds give the test time to find the notice and the disabled button while the login is
    // under way.
    cloud.order({endpoint: 'appLoginPOST', answer: 'late', ms: 2000, times: 1});
    await press('Войти');
    await see('Выполняется вход, подождите');
    expect(await page.getByRole('button', {name: 'Войти', exact: true}).isDisabled()).toBe(true);
    await press('Настройки', 'tab');
    await see(account.email);
    await shoot('accounts-settings');
  },
);

journey(
  'a login that got no answer goes on when the server is there again',
  {scenario: 'site', size: 'small'},
  async (app) => {
    const {press, see, shoot, cloud} = app;
    await see('Register');
    // Without `endpoint` and `times` the order stands until endOrders.
    cloud.order({answer: 'silent'});
    await fill(app, 'Email address', account.email);
    await fill(app, 'Password', account.password);
    await press('Login');
    await see('The server is silent. Trying once more…');
    await shoot('accounts-silent');
    cloud.endOrders();
    // Login is not pressed a second time: the app's own retry has to bring the user in.
    await press('Device', 'tab');
    await see('Ground floor');
  },
);

journey('an account is made, its password forgotten and set anew', {expectedErrors: NO_LOGIN}, async (app) => {
  const {page, press, see, shoot} = app;
  const email = 'ann@harbour.example';
  // A locator is looked up at each use, so the same one serves to wait for the refusal here and to
  // find it gone later.
  const refusal = page.getByText('Phone number or Password incorrect');
  await fill(app, 'Email address', email);
  await fill(app, 'Password', 'first-1');
  // The account does not exist yet, so this login has to be refused.
  await press('Login');
  await refusal.first().waitFor();
  await press('Register');
  await fill(app, 'Email address', email);
  await press('Get the verifying code');
  await see('Verification code sent successfully');
  // Fits 110 to 129, a countdown that has only just begun.
  await see(/^1[12]\dSecond$/);
  // Code and confirmation are both wrong at first. The mismatch is reported before the code, and
  // the code only once the passwords agree.
  await fill(app, 'Verification code', 'guess');
  await fill(app, 'Password', 'first-1');
  await fill(app, 'Confirm new password', 'first-2');
  await press('REGISTER');
  await see('Password confirm not Match');
  await fill(app, 'Confirm new password', 'first-1');
  await press('REGISTER');
  await see('Verification code error');
  await shoot('accounts-register');
  await enterCode(app, 'register', email);
  await press('REGISTER');
  await see('Register successful');
  // The refusal from the first login must not still be on the page after the registration.
  expect(await refusal.count()).toBe(0);

  await press('Forgot passwd?');
  await fill(app, 'Email address', email);
  await press('Get the verifying code');
  await enterCode(app, 'reset', email);
  await fill(app, 'Password', 'second');
  await fill(app, 'Confirm new password', 'second');
  await press('Reset');
  await see('Changed successfully');

  // The address is there already.
  await fill(app, 'Password', 'second');
  await press('Login');
  await press('Set', 'tab');
  await see(email);
  await press('About');
  // This new account has no devices, so the app gets as far as its last word; an account with
  // devices is stopped earlier, as the journey about the settings tab shows.
  await press('Delete your account');
  await press('Confirm');
  await see('Please contact developer');
});

journey('an edition for homes registers its users too', {edition: 'orvik', size: 'small'}, async (app) => {
  const {page, press, see} = app;
  const email = 'bea@harbour.example';
  // In this edition the login page is reached through a prompt, also after logging out.
  await press('Please log in first');
  await press('LOGIN');
  await see("Email address can't be empty");
  await press('Register');
  await fill(app, 'Email address', email);
  await press('Get the verifying code');
  await enterCode(app, 'register', email);
  await fill(app, 'Password', 'first-1');
  await fill(app, 'Confirm new password', 'first-1');
  await press('REGISTER');
  await see('Register successful');
  // The name is filled in, and nothing says that it is missing.
  await page.getByText("Email address can't be empty").waitFor({state: 'detached'});
  await fill(app, 'Password', 'first-1');
  await press('LOGIN');
  await see('Please add devices first');
  await press('Device');
  await see('mesh0');
  // Whoever logs out can come back.
  await press('Set', 'tab');
  await press('Login again');
  await press('Please log in first');
  // Only the password is typed: the address has to be there from the login before.
  await fill(app, 'Password', 'first-1');
  await press('LOGIN');
  await see('Login successful');
  await see('Please add devices first');
});

journey(
  'an edition for homes opens the network of an account, on a new phone too',
  {edition: 'orvik', scenario: 'site'},
  async (app) => {
    const {press, see, shoot, cloud} = app;
    // Spoils only the first list of networks, so that the next request gets a proper one.
    cloud.order({endpoint: 'networkListRequest', answer: 'rubbish', times: 1});
    await press('Please log in first');
    await fill(app, 'Email address', account.email);
    await fill(app, 'Password', account.password);
    await press('LOGIN');
    await see('Network link error');
    // It asks again by itself.
    await press('Showroom');
    await shoot('accounts-home');
    await press('Device', 'tab');
    await see('Lamp 1');
  },
);

journey(
  'a login in an edition for homes goes on too when the account storage is there again',
  {edition: 'orvik', scenario: 'site', size: 'small', expectedErrors: /ERR_FAILED/},
  async (app) => {
    const {page, press, see, shoot} = app;
    const storage = /users\.localhost/;
    // Only requests to the account storage fail; the others pass. The same pattern takes the
    // handler off again below.
    await page.route(storage, (route) => route.abort());
    await press('Please log in first');
    await fill(app, 'Email address', account.email);
    await fill(app, 'Password', account.password);
    await press('LOGIN');
    await see('The server is silent. Trying once more…');
    await shoot('accounts-storage-silent');
    await page.unroute(storage);
    // Nobody presses anything in between, so the login must have gone on by itself.
    await see('Showroom');
  },
);

journey('a changed password ends the login, on the phone at once', {expectedErrors: SERVER_GONE}, async (app) => {
  const {press, see, shoot, cloud} = app;
  await fill(app, 'Email address', account.email);
  await fill(app, 'Password', account.password);
  await press('Login');
  await press('Set', 'tab');
  await press('Change password');
  // All three fields are filled, and only the old password is wrong, so the refusal can have no
  // other reason.
  await fill(app, 'Old password', 'wrong');
  await fill(app, 'New password(at least 6 characters)', 'lights-2');
  await fill(app, 'Confirm new password', 'lights-2');
  await press('Confirm');
  await see('The old password is wrong.');
  await shoot('accounts-password');
  // The new password is not typed again: it has to survive the refusal.
  await fill(app, 'Old password', account.password);
  await press('Confirm');
  await see('Login again');

  // The login page still has the address, so the new password is enough.
  await fill(app, 'Password', 'lights-2');
  await press('Login');
  await press('Set', 'tab');
  await see(account.email);
  // From here on no server can confirm a login, so even the right password has to end in a network
  // error.
  await cloud.close();
  await press('Login again');
  await fill(app, 'Password', 'lights-2');
  await press('Login');
  await see(/^Network link error/);
});

journey('a server is typed, refused, saved and chosen', {}, async (app) => {
  const {page, press, see} = app;
  // Collects the addresses of all requests from now on, to show below that the refused entry was
  // never asked for.
  const asked: string[] = [];
  page.on('request', (request) => void asked.push(request.url()));
  await press('Please enter server address');
  await fill(app, 'Please enter server address', 'harbour.example');
  await press('Save');
  await see('Invalid address');
  // The entry lacks its scheme. It must be turned down by the app itself, before any request goes
  // out.
  expect(asked.filter((url) => url.includes('harbour'))).toEqual([]);
  // Spaces and the slash at the end are typed on purpose; the button pressed next shows the
  // address without them.
  await fill(app, 'Please enter server address', ' https://harbour.vorenta.example/ ');
  await press('Save');
  await press('Server address, https://harbour.vorenta.example');
  await press('http://vorenta-server.local', 'menuitem');
  await fill(app, 'Email address', account.email);
  await fill(app, 'Password', account.password);
  await press('Login');
  await press('Set', 'tab');
  await see('http://192.168.7.5');
});

journey(
  'the settings tab shares the log, and shows developers what is theirs',
  {expectedErrors: NO_LOGIN},
  async (app) => {
    const {page, press, see, shoot, cloud} = app;
    await fill(app, 'Email address', account.email);
    // A wrong password that is easy to search for: the log must mention the failed login but not
    // this text.
    await fill(app, 'Password', 'sesame-1');
    await press('Login');
    await see(/incorrect$/);
    await fill(app, 'Password', account.password);
    await press('Login');
    await press('Set', 'tab');
    await press(`${account.email}, https://cloud.vorenta.example`);
    await see('APP debug logs');
    await press('Share');
    await press('Confirm');
    await see('Copied to clipboard');
    // Takes the first object stored under logs/; if the app had shared nothing, the destructuring
    // itself would fail.
    const [[name, log]] = Object.entries(cloud.state.objects).filter(([key]) => key.startsWith('logs/'));
    expect(name).toMatch(/^logs\/installer-vorenta\.example-cloud\.vorenta\.example-[\d-]+T\d+\.\d+Z\.log\.txt$/);
    // The log is stored as base64 and has to be decoded before it can be searched.
    expect(atob(log)).toContain('The login failed');
    expect(atob(log)).not.toContain('sesame');
    await press('Cancel');

    // With this the account's networks have arrived.
    await see('Inquiry device');
    await press('About');
    await press('Delete your account');
    await press('Confirm');
    await see('Please delete all devices first');
    // Shows that the entry is hidden at first; otherwise finding it after the seven presses on the
    // version would prove nothing.
    expect(await page.getByText('Developer options').count()).toBe(0);
    for (let i = 0; i < 7; i++) await press(/ V\d/);
    await press('Cancel');
    await see('Developer options');
    await shoot('accounts-developer');
    await press('Developer options');
    await press('Force dimming by bluetooth of phone', 'switch');
    await page.getByRole('switch', {checked: true}).waitFor();
    await press('Back');
    // The developer entry has to be there after a restart without the seven presses.
    await app.restart();
    await press('Set', 'tab');
    await see('Developer options');
  },
);

for (const locale of ['zh-CN', 'en-US', 'fr-FR', 'ru-RU', 'th-TH']) {
  journey(
    `the account pages fit on a small phone in ${locale}`,
    {size: 'small', locale, font: 'wide'},
    async ({page, shoot}) => {
      // Buttons and fields are found by position, counted from 0, because their names differ with
      // the language. A button added to or taken from one of these pages shifts the numbers below.
      const buttons = page.getByRole('button');
      // Comparing with an empty list, instead of its length, makes a failure show which texts are
      // cut.
      const check = async () => expect(await cutTexts(page)).toEqual([]);
      // Waiting for the seventh button makes sure that the page is drawn before its texts are
      // measured; the later checks wait for a late element in the same way.
      await buttons.nth(6).waitFor();
      await check();
      await buttons.nth(5).click();
      await page.getByRole('textbox').nth(3).waitFor();
      await check();
      await buttons.first().click();
      await page.getByRole('textbox').nth(0).fill(account.email);
      await page.getByRole('textbox').nth(1).fill(account.password);
      await buttons.nth(4).click();
      await page.getByRole('tab').nth(2).click();
      await page.getByText(account.email).waitFor();
      await check();
      await buttons.nth(2).click();
      // The third field appears with the page for changing the password, which asks for the old
      // one and twice for the new one.
      await page.getByRole('textbox').nth(2).waitFor();
      await check();
      await shoot(`accounts-fit-${locale}`);
    },
  );
}
