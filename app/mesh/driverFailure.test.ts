/*
 * Checks the sentence that reasonText makes of a failure, next to the message that the failure
 * itself carries. Each row of the table holds a name, the failure, the expected sentence and the
 * expected message.
 */
import {expect, test} from 'vitest';
import {ServerFailure} from '../store/serverFailure';
import {Reason} from '../utils/reason';
import {reasonText} from './driverFailure';

const texts = {
  timeout: 'InquireDeviceOnServerTimeout',
  other: 'UpdateDeviceOnServerFailed',
};
/**
 * The server's own words win over both texts above: the row with status 409 expects the sentence
 * inside this array, not the one for other.
 */
const body = '[{"error":"The gateway is offline."}]';

test.each<[string, unknown, string, string]>([
  ['a silent lamp', new Error('getNodeProfileCfg timeout'), 'Timeout, please try again', 'getNodeProfileCfg timeout'],
  [
    'a link that ends',
    new Error('no link: opcode 1b80 @5'),
    'Not yet connected, can be retried later',
    'no link: opcode 1b80 @5',
  ],
  ['what only developers understand', new Error('GATT 133'), 'It did not work, please try again', 'GATT 133'],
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
  // The message is read after reasonText has run, so a change made to the failure itself would
  // show here.
  expect([reasonText(failure, texts), (failure as Error).message]).toEqual([text, message]);
});
