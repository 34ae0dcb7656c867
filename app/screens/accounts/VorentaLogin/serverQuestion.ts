import type {Actions} from '../../../cloud/actions';

const RETRY_MS = 5000;

/**
 * What the start page offers depends on the server. It is asked until it answers: at the first start the phone may have no
 * network yet, and whoever is new could not register.
 */
export function createServerQuestion(
  actions: Pick<Actions, 'setAllowUserRegister' | 'getServerCfg' | 'getServerCfgFailDefault'>,
) {
  let chosen: string | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const send = (serverAddr: string, failed?: () => void) =>
    actions.getServerCfg({
      serverAddr,
      rejected() {
        if (serverAddr !== chosen) return;
        failed?.();
        clearTimeout(timer);
        timer = setTimeout(send, RETRY_MS, serverAddr);
      },
    });

  function end(): void {
    clearTimeout(timer);
    chosen = undefined;
  }

  return {
    ask(serverAddr: string): void {
      end();
      chosen = serverAddr;
      actions.setAllowUserRegister(false);
      send(serverAddr, actions.getServerCfgFailDefault);
    },
    end,
  };
}
