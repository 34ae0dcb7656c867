export type AppState = 'active' | 'background' | 'inactive';

interface DeviceFacts {
  name: string;
  /** Android API level; a high number elsewhere */
  apiLevel: number;
  /** language tag of the phone, "" when it reports none */
  localeTag: string;
  /** points */
  statusBarHeight: number;
  hasNotch: boolean;
  appVersion: string;
}

/** The phone, and the life of the app on it. */
export interface Device {
  readonly facts: DeviceFacts;
  /** returns how to end the subscription */
  onAppState(handler: (state: AppState) => void): () => void;
  /** Ends after so many ms, or a little later, also while another app is in front and timers stand still. */
  waitAside(ms: number): Promise<void>;
  /** Timers go on though another app is in front, for so many ms at most. Returns how to end it. */
  workAside(ms: number): () => void;
  /** Tells when the app stands still, as another one is in front and this one has nothing to finish, and when it goes on. */
  onStandstill(handler: (isStill: boolean) => void): () => void;
  /** The handler returns true when it has dealt with the press. */
  onBackButton(handler: () => boolean): () => void;
  /** of the app, MB; nothing where the system does not tell */
  usedMemory(): number | undefined;
  /** The next start finds nothing of this one but what is stored. */
  exitApp(): void;
  relaunchApp(): void;
  /** For what the process holds and would keep, as it goes on with the relaunched app. */
  beforeRelaunch(end: () => unknown): void;
  /** The system's navigation bar lies over the app's own background and has no colour of its own. */
  setNavigationButtons(shade: 'light' | 'dark'): void;
}
