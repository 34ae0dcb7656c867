/** The screen stays on while any tag is held. */
export interface KeepAwake {
  activate(tag: string): void;
  deactivate(tag: string): void;
}
