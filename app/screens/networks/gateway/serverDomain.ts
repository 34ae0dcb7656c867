// The host of the server that a gateway reports to.

import {sendMessage} from '../../../mesh/deviceLink/conversation';
import {sleepMs} from '../../../utils/timing';
import {awaitEvent} from './awaitEvent';

const ANSWER_MS = 7000;
const NO_ANSWER = 'getServerDomain timeout';
/** A gateway that was told its first server drops the link, and is found again within this time. */
const RETURN_MS = 15_000;

export async function getServerDomain(id: string): Promise<string> {
  const {message} = await awaitEvent('GatewayMessage', {
    timeoutMs: ANSWER_MS,
    timeoutText: NO_ANSWER,
    accepts: (heard) => heard.id === id && heard.message.MsgType === 'GetServerDomainAck',
    send: () => sendMessage(id, 'GetServerDomain', {}),
  });
  return message.URL ?? '';
}

/** Tells whether the gateway has it now; it does not answer to the message itself, so it is asked after `settleMs`. */
export async function writeServerDomain(id: string, url: string, settleMs: number): Promise<boolean> {
  await sendMessage(id, 'SetServerDomain', {URL: url});
  await sleepMs(settleMs);
  try {
    return (await getServerDomain(id)) === url;
  } catch (error) {
    if (error instanceof Error && error.message === NO_ANSWER) throw error;
    const isIt = (gateway: {id: string}) => gateway.id === id;
    await awaitEvent('ConnectedPeripheral', {timeoutMs: RETURN_MS, timeoutText: 'no way back', accepts: isIt});
    return (await getServerDomain(id)) === url;
  }
}
