import {useRef, useState} from 'react';
import {useActions} from '../../../cloud/actions';
import type {ReadFile} from '../../../cloud/services/p2pService';
import {t} from '../../../configs/t';
import {outcome} from '../../../store/outcome';
import {currentSettings, type LoraChange, type LoraSettings, recordAfter} from './loraRecord';
import {useListed} from './useListed';
import {usePoll} from './usePoll';

const MOST = 10;
const EVERY_MS = 5000;

/** The gateway behind a thread: what it was told last, how it is set up, and the way to tell it more. */
export function useThread(thread: string) {
  const actions = useActions();
  const files = useListed<ReadFile>(thread, 'files');
  const [hasFailed, setFailed] = useState(false);
  /** what this page has written since the last listing began */
  const [written, setWritten] = useState<LoraSettings>();
  const settings = written ?? (files && currentSettings(files));
  const latest = useRef(settings);
  latest.current = settings;
  const writes = useRef(0);

  const list = async () => {
    const before = writes.current;
    try {
      await outcome(actions.textileFilesList, {thread, limit: MOST});
      setFailed(false);
      if (before === writes.current) setWritten(undefined);
    } catch {
      setFailed(true);
    }
  };
  const refresh = usePoll(list, EVERY_MS);

  const lastWrite = useRef(Promise.resolve());
  /** Every record replaces all settings, so each is made from those that the one before has left. */
  const write = (change: LoraChange | ((settings: LoraSettings) => LoraChange)): Promise<void> => {
    const writeNext = async () => {
      const before = latest.current;
      if (!before) return;
      const data = recordAfter(before, typeof change === 'function' ? change(before) : change);
      try {
        await outcome(actions.textileFilesAddData, {thread, data, caption: 'crenvia'});
      } catch {
        actions.toast(t('InvalidParameter'));
        return;
      }
      writes.current++;
      latest.current = data.sta;
      setWritten(data.sta);
      refresh();
    };
    lastWrite.current = lastWrite.current.then(writeNext);
    return lastWrite.current;
  };

  return {files, settings, hasFailed, refresh, write};
}

export type GatewayThread = ReturnType<typeof useThread>;
