import {useState} from 'react';

/** More the message to the lamps cannot hold. */
const MOST_MS = 0xffff_ffff;

/** What a text for the transition time means: its leading whole number, or none when it is empty. */
export function readTransition(text: string): {text: string; ms: number | null} | undefined {
  const trimmed = text.trim();
  if (!trimmed) return {text: '', ms: null};
  const ms = Math.min(Number.parseInt(trimmed, 10), MOST_MS);
  return ms >= 0 ? {text: String(ms), ms} : undefined;
}

const textOf = (ms: number | null) => (ms === null ? '' : String(ms));

/** A field that takes nothing but a time; what cannot be read leaves it as it was. */
export function useTransitionField(initial: number | null) {
  const [field, setField] = useState({text: textOf(initial), ms: initial});
  return {
    ...field,
    onChange: (text: string) => {
      const read = readTransition(text);
      // A new object even for the same text: the field shows again what counts.
      setField((before) => ({...before, ...read}));
      return read?.ms;
    },
  };
}
