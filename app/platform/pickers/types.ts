export interface PickedFile {
  /** may be read through the files door until the app ends */
  uri: string;
  name: string;
}

/** Nothing is returned when the user cancels. */
export interface Pickers {
  photo(): Promise<PickedFile | undefined>;
  /** `type`: MIME type; any by default */
  document(type?: string): Promise<PickedFile | undefined>;
}
