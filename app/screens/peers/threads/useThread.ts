import {useRef, useState} from 'react';
import {useActions} from '../../../cloud/actions';
import {findFile, type ReadFile} from '../../../cloud/services/p2pService';
import {t} from '../../../configs/t';
import {outcome} from '../../../store/outcome';
import {currentSettings, type LoraChange, type LoraSettings, NEWEST, recordAfter, recordLister} from './loraRecord';
import {useListing} from './useListing';

const EVERY_MS = 5000;

/** The gateway behind a thread: what it was told last, how it is set up, and the way to tell it more. */
export function useThread(thread: string) {
  const actions = useActions();
  const [list] = useState(() =>
    recordLister(
      (limit) => outcome(actions.textileFilesList, {thread, limit}),
      (isWanted) => findFile({thread, skip: NEWEST}, isWanted),
    ),
  );
  const {items: files, turn, lastTurn, ...listing} = useListing<ReadFile>(list, EVERY_MS);
  /** Holds until a listing that has begun later. */
  const [written, setWritten] = useState<{settings: LoraSettings; turn: number}>();
  const settings = written && written.turn >= turn ? written.settings : files && currentSettings(files);
  const latest = useRef(settings);
  latest.current = settings;

  const [waiting, setWaiting] = useState(0);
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
      latest.current = data.sta;
      setWritten({settings: data.sta, turn: lastTurn.current});
      listing.refresh();
    };
    setWaiting((count) => count + 1);
    lastWrite.current = lastWrite.current.then(writeNext).finally(() => setWaiting((count) => count - 1));
    return lastWrite.current;
  };

  return {files, settings, write, isWriting: waiting > 0, ...listing};
}

export type GatewayThread = ReturnType<typeof useThread>;
