export interface Share {
  /**
   * Opens the share sheet and settles when it is closed, whatever the user chose. Where there is none (desktop
   * browsers), the text goes to the clipboard and the answer is "copied", so that the caller can say so.
   */
  text(message: string, title?: string): Promise<'shared' | 'copied'>;
}
