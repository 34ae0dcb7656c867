/** The keyboard on the screen, which lies over the lower part of the window. */
export interface SoftKeyboard {
  /**
   * Tells how far it reaches above the system's own bar at the lower edge, in points; 0 when it is gone. The first time at
   * once. Returns how to stop.
   */
  follow(changed: (height: number) => void): () => void;
}
