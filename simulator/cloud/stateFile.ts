import {mkdirSync, readFileSync, renameSync, writeFileSync} from 'node:fs';
import {dirname} from 'node:path';
import {type State, VERSION} from './state';

const SAVE_MS = 300;

/** Nothing when there is none, or none that this version can read; that one is put aside. */
export function readState(file: string): State | undefined {
  let text: string;
  try {
    text = readFileSync(file, 'utf8');
  } catch {
    return undefined;
  }
  try {
    const state: State = JSON.parse(text);
    if (state.version === VERSION) return state;
  } catch {
    // Damaged, like one of another version.
  }
  renameSync(file, `${file}.old`);
  return undefined;
}

/** Writes the state soon after it has changed. */
export function keepState(state: State, file: string) {
  let timer: ReturnType<typeof setTimeout> | undefined;

  function save() {
    clearTimeout(timer);
    timer = undefined;
    mkdirSync(dirname(file), {recursive: true});
    // A process that ends here leaves the old file whole.
    writeFileSync(`${file}.new`, JSON.stringify(state));
    renameSync(`${file}.new`, file);
  }

  process.on('exit', save);
  return {
    changed() {
      timer ??= setTimeout(save, SAVE_MS);
    },
    stop() {
      process.off('exit', save);
      save();
    },
  };
}
