// A page that claims devices by their tags: it looks for tags as long as it is open, and takes one after the other.

import {replaceMeshSetting} from '../../../common/meshHandOver';
import {t} from '../../../configs/t';
import {alerts} from '../../../platform/alerts';
import {nfc} from '../../../platform/nfc';
import type {NfcTag} from '../../../platform/nfc/types';
import type {ClaimContext} from '../../../runtime/claims/context';
import {createTagClaim, type TagClaimOptions, type TagOutcome} from '../../../runtime/tags/tagClaim';
import {LOG} from '../../../utils/log';

interface Discovery {
  /** for systems that draw their own prompt */
  prompt: string;
  found(tag: NfcTag): void;
  /** Tags are looked for, and the page has to say so itself. */
  ready?(): void;
  /** They cannot be looked for. */
  unable?(why: string): void;
  /** The user was told already why not. */
  isKnown?: boolean;
}

/** Looks for tags until the reader is stopped, or tells the user why it cannot. */
export function findTags({prompt, found, ready, unable, isKnown}: Discovery): void {
  const refuse = (why: string) => {
    if (!isKnown) alerts.alert(t('Remind'), why);
    unable?.(why);
  };
  nfc.discover({
    found,
    systemPrompt: prompt,
    promptNeeded: () => ready?.(),
    missing: () => refuse(t('NfcIsNotSupportedOnYourPhone')),
    disabled: () => refuse(t('PleaseEnableNfcOfYourPhoneThenTryAgain')),
    failed(error) {
      LOG.extend('NFC').warn('initNfc:', error);
      unable?.(t('Fail'));
    },
  });
}

interface TagReader extends TagClaimOptions, Omit<Discovery, 'found'> {
  ended(outcome: TagOutcome): void;
}

/** The phone has one reader; whoever opened it last may close it. */
let latest = 0;

/** The driver knows a device that has joined without it from now on. */
function handOver({view}: Pick<ClaimContext, 'view'>): void {
  const {mesh, device} = view();
  if (mesh && device.meshModule) replaceMeshSetting({mesh, meshModule: device.meshModule});
}

export function openTagReader({prompt, ready, unable, isKnown, ended, ...options}: TagReader) {
  const {view, actions} = options;
  const own = ++latest;
  const claims = createTagClaim(options);
  let running: Promise<unknown> = Promise.resolve();
  let isOpen = true;
  let hasClaimed = false;

  findTags({
    prompt,
    unable,
    isKnown,
    ready: () => isOpen && ready?.(),
    found(tag) {
      const claim = claims.found(tag).then((outcome) => {
        hasClaimed ||= !!outcome?.node;
        if (isOpen && outcome) ended(outcome);
      });
      running = Promise.all([running, claim]);
    },
  });

  return {
    /** A claim that has begun keeps the reader to its end: what is written in part helps nobody. */
    async close(): Promise<void> {
      if (!isOpen) return;
      isOpen = false;
      claims.close();
      await running;
      if (own === latest) await nfc.stop();
      if (!hasClaimed) return;
      handOver(options);
      const {isCloudCtrl, mesh} = view();
      if (isCloudCtrl) actions.getLightTotalCnt({meshCloudId: mesh?.cloudId});
    },
  };
}
