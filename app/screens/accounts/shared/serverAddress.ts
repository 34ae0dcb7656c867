/** As it is stored: scheme and host, without blanks around it and one "/" at its end. Nothing for any other text. */
export function serverAddressIn(text: string): string | undefined {
  const address = text.trim().replace(/\/$/, '');
  return /^https?:\/\/[^\s/?#]+[^\s]*$/.test(address) ? address : undefined;
}
