/** A copy of what the user picked, for the files door. */
export interface PickedFile {
  path: string;
  name: string;
}

/** Nothing is returned when the user cancels. */
export interface Pickers {
  photo(): Promise<PickedFile | undefined>;
  /** `type`: MIME type; any by default */
  document(type?: string): Promise<PickedFile | undefined>;
}
