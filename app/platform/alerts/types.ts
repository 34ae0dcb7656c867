export interface AlertButton {
  text: string;
  onPress?: () => void;
  style?: 'default' | 'cancel' | 'destructive';
}

export interface ShownAlert {
  title: string;
  message?: string;
  /** one that only closes when none is given */
  buttons?: AlertButton[];
  /** a press beside it or the back button closes it */
  cancelable?: boolean;
}

export interface Alerts {
  alert(title: string, message?: string, buttons?: AlertButton[], options?: {cancelable?: boolean}): void;
  /**
   * Who draws alerts where the system has none of its own; those that came before are handed over at once. Returns how
   * to end it.
   */
  host(draw: (alert: ShownAlert) => void): () => void;
}
