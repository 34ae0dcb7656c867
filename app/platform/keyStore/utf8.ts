const utf8 = new TextDecoder();

/** The text of bytes that come as a character each. Only those that are no plain letters take time. */
export const textOfUtf8 = (bytes: string): string =>
  /^[\0-\x7f]*$/.test(bytes)
    ? bytes
    : bytes.replace(/[\x80-\xff]+/g, (letters) => utf8.decode(Uint8Array.from(letters, (one) => one.charCodeAt(0))));
