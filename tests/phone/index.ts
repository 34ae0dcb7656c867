// Runs one step of a user in the engine of the phone, and prints how it went.

import './standIns';
import 'expo';
import {answerAsCloud} from './servers';
import {live} from './standIns/clock';
import {errors, fail, missing} from './standIns/engine';
import {watchAbsence} from './standIns/guards';
import {serve} from './standIns/internet';
import {openWindow} from './standIns/reactNative';
import {leave} from './standIns/storage';
import {steps} from './steps';

declare global {
  /** number of the step */
  var stepNumber: number;
}

async function run() {
  const {title, run} = steps[stepNumber];
  serve(answerAsCloud);
  try {
    require('../../index');
    watchAbsence();
    openWindow();
    await live(5000);
    await run();
  } catch (error) {
    fail(title, error);
  }
  const next = steps[stepNumber + 1];
  const left = next && !next.isNew ? leave() : {};
  const settings = next && {left, apiLevel: next.apiLevel, refusedService: next.refusedService};
  print(`\n${JSON.stringify({title, errors, missing: [...missing], next: settings})}`);
  quit();
}

run();
