import {expect, test} from 'vitest';
import {ServerFailure} from '../store/serverFailure';
import {Reason} from '../utils/reason';
import {reasonText} from './driverFailure';

const texts = {
  timeout: 'InquireDeviceOnServerTimeout',
  other: 'UpdateDeviceOnServerFailed',
};
const body = '[{"error":"The gateway is offline."}]';

test.each<[string, unknown, string, string]>([
  ['a silent lamp', new Error('getNodeProfileCfg timeout'), 'Timeout, please try again', 'getNodeProfileCfg timeout'],
  ['a reason that speaks of one', new Reason('Server timeout'), 'Server timeout', 'Server timeout'],
  ['a silent server', new ServerFailure({isTimeout: true}), 'Inquire device on server timeout', 'Network link error'],
  [
    'no network',
    new ServerFailure({cause: new Error('offline')}),
    'Update device on server failed',
    'Network link error',
  ],
  ['a refusal', new ServerFailure({status: 409, body}), 'The gateway is offline.', 'The gateway is offline.'],
])('%s is told in the words of the user, also by those who know its message alone', (_, failure, text, message) => {
  expect([reasonText(failure, texts), (failure as Error).message]).toEqual([text, message]);
});
