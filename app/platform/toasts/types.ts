/** A toast over everything, drawn by the layout registered under `type`. */
export interface OverlayToast {
  type: 'centerText';
  text1: string;
  text2?: string;
  /** ms; `autoHide` false keeps it until it is dismissed */
  visibilityTime?: number;
  autoHide?: boolean;
  props?: {infoType?: 'error' | (string & {}); [more: string]: unknown};
}

/** A bar at the edge of the window. */
export interface BannerToast {
  text: string;
  position?: 'top' | 'bottom' | 'center';
  backgroundColor?: string;
  duration?: number;
}

/** What is shown is handed to the hosts; without a host it waits for the first one. */
export interface Toasts {
  show(toast: OverlayToast): void;
  hide(): void;
  banner(toast: BannerToast): void;
  /** The newest host draws; `null` means hide. Returns how to end it. */
  host(handlers: {overlay?: (toast: OverlayToast | null) => void; banner?: (toast: BannerToast) => void}): () => void;
}
