// Measures in the engine of the phone how long a login to an account with a thousand lights keeps everything else waiting.

import './standIns';
import 'expo';
import {createScenario} from '../../simulator/building/scenarios';
import {bigSite} from '../../simulator/building/site';
import {enterBuilding} from './building';
import {answerAsCloud} from './servers';
import {live, longestBlock, worked} from './standIns/clock';
import {fail} from './standIns/engine';
import {serve} from './standIns/internet';
import {openWindow} from './standIns/reactNative';
import {press, texts, type} from './standIns/screen';

// Who pauses now and then in long work must see that time passes.
const {now} = performance;
performance.now = () => now() + worked();

async function measure() {
  enterBuilding(createScenario('fresh').building);
  serve(answerAsCloud);
  require('../../index');
  openWindow();
  await live(5000);
  const {email, password} = bigSite().account;
  await type('Email address', email);
  await type('Password', password);
  longestBlock();
  await press('Login');
  await live(10_000);
  if (!texts().includes('Tower')) throw new Error('The login has failed.');
  print(JSON.stringify({login: longestBlock()}));
}

measure()
  .catch((error) => fail('the measurement', error))
  .finally(quit);
