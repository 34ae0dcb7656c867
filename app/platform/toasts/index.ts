import type {BannerToast, OverlayToast, Toasts} from './types';

type Host = Parameters<Toasts['host']>[0];

const hosts: Host[] = [];
let waitingOverlay: OverlayToast | undefined;
let waitingBanner: BannerToast | undefined;

const newest = <K extends keyof Host>(kind: K): Host[K] => hosts.findLast((host) => host[kind])?.[kind];

export const toasts: Toasts = {
  show(toast) {
    const draw = newest('overlay');
    if (draw) draw(toast);
    else waitingOverlay = toast;
  },
  hide() {
    waitingOverlay = undefined;
    newest('overlay')?.(null);
  },
  banner(toast) {
    const draw = newest('banner');
    if (draw) draw(toast);
    else waitingBanner = toast;
  },
  host(handlers) {
    hosts.push(handlers);
    if (handlers.overlay && waitingOverlay) {
      handlers.overlay(waitingOverlay);
      waitingOverlay = undefined;
    }
    if (handlers.banner && waitingBanner) {
      handlers.banner(waitingBanner);
      waitingBanner = undefined;
    }
    return () => {
      const at = hosts.indexOf(handlers);
      if (at >= 0) hosts.splice(at, 1);
    };
  },
};
