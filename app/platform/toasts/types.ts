/** A toast over everything, drawn by the layout registered under `type`. */
export interface OverlayToast {
  type: 'centerText';
  text1: string;
  text2?: string;
  /** ms; `autoHide` false keeps it until it is dismissed */
  visibilityTime?: number;
  autoHide?: boolean;
  /** It answers a press in a window, and goes when that closes. */
  isOfWindow?: boolean;
  props?: {infoType?: 'error' | (string & {}); [more: string]: unknown};
}

/** A plain text on a ground of its own. */
export interface BannerToast {
  text: string;
  position?: 'top';
  backgroundColor?: string;
  duration?: number;
}

/** A short text in the middle of the window. */
export interface NoteToast {
  text: string;
  /** ms */
  duration?: number;
}

/** `null`: nothing any more */
export interface ToastHandlers {
  overlay?: (toast: OverlayToast | null) => void;
  banner?: (toast: BannerToast | null) => void;
  note?: (toast: NoteToast | null) => void;
}

/**
 * What is shown is handed to the hosts. On phones each dialog is a window of its own, which lies above all that the page
 * draws: so the newest host draws, and what is still shown moves there when a window opens or closes.
 */
export interface Toasts {
  show(toast: OverlayToast): void;
  hide(): void;
  banner(toast: BannerToast): void;
  note(toast: NoteToast): void;
  /** Another app is in front: what comes now is for the moment when this one is back. */
  setAway(isAway: boolean): void;
  /** Returns how to end it. */
  host(handlers: ToastHandlers): () => void;
}
