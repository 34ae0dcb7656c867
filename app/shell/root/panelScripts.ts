// Scripts of the panel computer, for its root shell. They lie in the documents folder, where their paths are known.

import {config} from '../../configs/config';
import {files} from '../../platform/files';
import {packageReader} from '../../platform/packageReader';
import {shell} from '../../platform/shell';
import {LOG} from '../../utils/log';
import {enableAppWatchdogd} from '../../utils/panelComputer';

const backup = `#!/system/bin/sh
# PACKAGE ARCHIVE: packs what the app has stored.
tar -cf "$2" -C /data/data "$1"
`;

const restore = `#!/system/bin/sh
# PACKAGE ARCHIVE: puts back what was packed. The app must not be running.
tar -xf "$2" -C /data/data "$1"
`;

const watchdog = `#!/system/bin/sh
# PACKAGE ACTIVITY SECONDS: starts the app again whenever it has ended. "kill" ends the script that runs.
running=/data/local/tmp/app_watchdogd.pid
[ -f "$running" ] && kill "$(cat "$running")" 2> /dev/null
rm -f "$running"
[ "$1" = kill ] && exit 0
echo $$ > "$running"
while sleep "$3"; do
  pidof "$1" > /dev/null || am start -n "$1/.$2"
done
`;

async function putInPlace(path: string, script: string) {
  if (await files.exists(path)) return;
  await files.write(path, script);
  await shell.run(`su -c chmod 700 ${path}`);
}

async function copyScripts() {
  const {documents} = files.folders;
  await putInPlace(`${documents}/${config.appBackupSh}`, backup);
  await putInPlace(`${documents}/${config.appRestoreSh}`, restore);
}

async function startWatchdog() {
  await putInPlace(config.appWatchdogdPath, watchdog);
  const own = await packageReader.own();
  if (own) await enableAppWatchdogd({shPath: config.appWatchdogdPath, pkg: own.packageId});
}

/** Nothing waits for them, and the app runs without them too. */
export function preparePanelComputer() {
  if (!config.isIotDevice) return;
  for (const step of [copyScripts, startWatchdog]) {
    step().catch((error) => LOG.warn('A script of the panel computer is not in place:', error));
  }
}
