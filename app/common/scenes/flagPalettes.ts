/*
 * Joins each flag picture with the two to four colours that stand for it on a string. The table is
 * typed by the keys of `flags`, so a picture without a palette, or a palette without a picture,
 * does not compile.
 */
import {flags} from '../../images/flags';

/** The colours that a string shows for a flag. The name, a country code, is also the text key of the country. */
const palettes: Readonly<Record<keyof typeof flags, readonly string[]>> = {
  FR: ['#5167ff', '#fefefe', '#e60000'],
  DZ: ['#2d673d', '#fefefe', '#d50000'],
  DE: ['#000000', '#dc0000', '#fcd433'],
  RO: ['#00007f', '#fcd100', '#ce0000'],
  AR: ['#82aedd', '#fefefe', '#954833'],
  BE: ['#000000', '#f9e53c', '#e50000'],
  BR: ['#009846', '#fde400', '#5270e6', '#fefefe'],
  CM: ['#097c5f', '#d00000', '#fbd705'],
  CA: ['#d70000', '#fefefe'],
  CN: ['#dc0000', '#fde200'],
  CI: ['#ef8130', '#fefefe', '#029a5d'],
  DK: ['#cc0000', '#fefefe'],
  ES: ['#ca0000', '#fcca05', '#576b6b'],
  FI: ['#fefefe', '#4a7ef8'],
  GR: ['#fefefe', '#2a89ff'],
  HU: ['#cf0000', '#fefefe', '#8aeaa4'],
  IE: ['#479b62', '#fefefe', '#f18d3f'],
  IT: ['#439246', '#fefefe', '#d10000'],
  LU: ['#e60000', '#fefefe', '#229fdb'],
  ML: ['#10aa44', '#fbd705', '#d00000'],
  MA: ['#c60000', '#05673c'],
  NO: ['#e80000', '#fefefe', '#4e6cd0'],
  NL: ['#b50000', '#fefefe', '#4182ff'],
  PL: ['#fefefe', '#db0000'],
  PT: ['#5ed678', '#e60000', '#fefefe', '#706595'],
  RU: ['#fefefe', '#1584ff', '#de0000'],
  SN: ['#3d8644', '#faef3e', '#df0000'],
  SE: ['#0568a9', '#fcd400'],
  CH: ['#d60000', '#fefefe'],
  TN: ['#e30000', '#fefefe'],
  EU: ['#466cff', '#fdd303'],
  GB: ['#5470ea', '#fefefe', '#d10000'],
  US: ['#fefefe', '#b80000', '#7e80e2'],
};

/**
 * The order is that of `palettes`, not of `flags`, so moving a row above moves the flag in this
 * list. The cast is needed because Object.keys returns plain strings. Each entry holds the palette
 * array itself, not a copy.
 */
export const flagPalettes = (Object.keys(palettes) as (keyof typeof flags)[]).map((name) => ({
  name,
  source: flags[name],
  colors: palettes[name],
}));
