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
  /** The latest one counts, and goes on: an earlier one may be about the same server. */
  let current: object | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function send(serverAddr: string, failed?: () => void): void {
    const sentAt = uptime();
    const own = {};
    current = own;
    actions.getServerCfg({
      serverAddr,
      resolved() {
        if (own !== current) return;
        end();
        told(false);
      },
      rejected() {
        if (own !== current) return;
        failed?.();
        told(true);
        // One that got no answer has waited long enough.
        timer = setTimeout(send, Math.max(0, sentAt + RETRY_MS - uptime()), serverAddr);
      },
    });
  }

  function end(): void {
    clearTimeout(timer);
    current = undefined;
  }

  return {
    ask(serverAddr: string): void {
      end();
      actions.setAllowUserRegister(false);
      send(serverAddr, actions.getServerCfgFailDefault);
    },
    /** It has answered already; what the page offers stays. */
    askAgain(serverAddr: string): void {
      end();
      send(serverAddr);
    },
    end,
  };
}
