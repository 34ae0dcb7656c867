export const isMacAddress = (text: string) => /^(?:[\da-f]{2}[:-]){5}[\da-f]{2}$/i.test(text);

/** Whether the value begins with a number: "12abc" does. */
export const isNum = (value: unknown) => !Number.isNaN(Number.parseFloat(String(value)));

/** Whether the whole text is a number; an empty text counts as 0. */
export const isNumeric = (text: string) => Number.isFinite(Number(text));
export const isPositiveNum = (value: string | number) => Number(value) > 0;
export const isPositiveIntegerNum = (text: string) => /^0*[1-9]\d*$/.test(text);

const OCTET = '(?:25[0-5]|2[0-4]\\d|1\\d\\d|[1-9]?\\d)';
const IP = new RegExp(`^${OCTET}(?:\\.${OCTET}){3}$`);
export const isIp = (text: string) => IP.test(text);

export const isDomain = (text: string) => /^[a-z\d][a-z\d-]{0,62}(?:\.[a-z\d][a-z\d-]{0,62})+\.?$/i.test(text);

export function isJson(value: unknown): boolean {
  if (typeof value !== 'string' || !value.includes('{')) return false;
  try {
    JSON.parse(value);
    return true;
  } catch {
    return false;
  }
}

export const isEmail = (text: string | null | undefined): boolean => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text ?? '');

export const checkPhone = (text: string) => /^0?1\d{10}$/.test(text);

/** 8 to 32 letters and digits, with at least one of each. */
export const isPasswordFormatCorrect = (text: string) => /^(?!\d*$)(?![a-z]*$)[a-z\d]{8,32}$/i.test(text);

/** Groups of digits with any one character between them, which may itself be a digit: "1.2.3", "1-2", "123". */
export const isVersionCorrect = (text: string) => /^(?=...)\d+(?:[^\d\r\n]\d+)*$/.test(text);

const PICTURES = ['.jpeg', '.gif', '.jpg', '.png', '.bmp', '.pic'];
export function isPicture(name: string): boolean {
  const dot = name.lastIndexOf('.');
  return dot >= 0 && PICTURES.includes(name.slice(dot).toLowerCase());
}

export const isImage = (name: string) => name.includes('pic') || !name.includes('vid');

// Phones of these shapes are not among those the app runs on.
export const isIphoneX = () => false;
export const isIphoneXR = () => false;
