import {journey} from './app';

/** Runs in the page. */
const isHeardBy = (address: number) =>
  Object.keys(globalThis.simulator?.building.device(address).membership?.heard ?? {}).length > 0;

journey(
  'the phone joins a network of light strings by itself',
  {edition: 'orvik', scenario: 'strings'},
  async ({page, shoot}) => {
    await page.waitForFunction(isHeardBy, 1);
    await shoot('strings-opens');
  },
);
