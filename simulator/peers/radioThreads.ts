// Gateways with radio lamps that are set up by files in threads of their own.

import {shortPeer} from '../../app/common/busNodes';
import type {PeerNetworkState} from './network';

/** The app stores its files as Base64. */
export const fileText = (content: object) =>
  btoa(String.fromCharCode(...new TextEncoder().encode(JSON.stringify(content))));

/** ms, when the account began */
export const FIRST_DAY = 1_700_000_000_000;
const HOUR_MS = 3_600_000;

const switchAll = (isOn: boolean) => ({dst: 0xffff, opc: 2, opd: [isOn ? 1 : 0]});
const settings = {
  pan: 0x1a2b,
  chn: 7,
  end: [
    {adr: 1, lat: 30.26, lng: 120.19, act: 1},
    {adr: 2, lat: 30.27, lng: 120.2, act: 0},
    {adr: 7, lat: 30.25, lng: 120.18, act: 1},
  ],
};

/** One gateway has a history, whose newest file is the configuration of a mesh; the other one is new. */
export function addRadioThreads(
  {nodes, threads, files}: PeerNetworkState,
  {initiator, seed, configuration}: {initiator: string; seed: string; configuration: string},
): void {
  const members = nodes.filter((node) => node.seed === seed);
  const message = (block: string, name: string, body: string) => ({
    block,
    user: {name},
    body,
    date: {seconds: FIRST_DAY / 1000, nanos: 0},
  });
  const messages = [
    message('hello1', shortPeer(initiator), 'Lamp 2 does not answer.'),
    message('hello0', 'Gardener', 'All lamps are up.'),
  ];
  const common = {peer_count: 0, initiator, seed};
  threads.push(
    {...common, id: 'radio0', key: String(FIRST_DAY + 1), name: 'Greenhouse', messages},
    {...common, id: 'radio1', key: String(FIRST_DAY + 2), name: 'Car park', messages: []},
  );
  const contents = [
    fileText({cmd: switchAll(true), sta: {...settings, pan: 0x1000}}),
    fileText({cmd: switchAll(false), sta: settings}),
    configuration,
  ];
  for (const [place, content] of contents.entries()) {
    const hash = `radio${place}`;
    files.push({hash, thread: 'radio0', date: FIRST_DAY - (contents.length - place) * HOUR_MS, content});
    for (const member of members) member.files.push(hash);
  }
  for (const member of members) member.threads.push('radio0', 'radio1');
}
