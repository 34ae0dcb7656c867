import type {Actions} from '../../../cloud/actions';
import {uptime} from '../../../platform/uptime';

/** from one question to the next */
const RETRY_MS = 5000;

/**
 * What the start page offers depends on the server. It is asked until it answers: at the first start the phone may have no
 * network yet, and whoever is new could not register.
 */
export function createServerQuestion(
  actions: Pick<Actions, 'setAllowUserRegister' | 'getServerCfg' | 'getServerCfgFailDefault'>,
  told: (isSilent: boolean) => void,
) {
  let chosen: string | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function send(serverAddr: string, failed?: () => void): void {
    const sentAt = uptime();
    actions.getServerCfg({
      serverAddr,
      resolved() {
        if (serverAddr !== chosen) return;
        end();
        told(false);
      },
      rejected() {
        if (serverAddr !== chosen) return;
        failed?.();
        told(true);
        // One that got no answer has waited long enough.
        timer = setTimeout(send, Math.max(0, sentAt + RETRY_MS - uptime()), serverAddr);
      },
    });
  }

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
    /** It has answered already; what the page offers stays. */
    askAgain(serverAddr: string): void {
      end();
      chosen = serverAddr;
      send(serverAddr);
    },
    end,
  };
}
