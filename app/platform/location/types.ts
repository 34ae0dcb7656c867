/** The phone's switch for its location: older phones tell of no Bluetooth device while it is off. */
export interface Location {
  /** always true on phones that find devices without it */
  isOn(): Promise<boolean>;
  /** Opens the system's page with the switch; ends when the user comes back. */
  switchOn(): Promise<void>;
}
