import {readFileSync} from 'node:fs';
import {createRequire} from 'node:module';

/** The phone's usual font, and a wide one, as people choose it and bare machines have it. */
const styleSheets = {
  narrow: ['@fontsource-variable/roboto/index.css'],
  wide: ['@fontsource/dejavu-sans/400.css', '@fontsource/dejavu-sans/700.css'],
};
export type Font = keyof typeof styleSheets;
export const fonts = Object.keys(styleSheets) as Font[];

const {resolve} = createRequire(import.meta.url);

/** Lets a family mean the font of a package, whatever the machine has. */
const as = (family: string, styleSheet: string) =>
  readFileSync(resolve(styleSheet), 'utf8')
    .replace(/font-family: [^;]+/g, `font-family: ${family}`)
    .replaceAll('url(./', `url(/${styleSheet.slice(0, styleSheet.lastIndexOf('/'))}/`);

/** The style sheet of a page whose texts take this font: the first families that the app asks for are replaced. */
export const styleOf = (font: Font) =>
  [
    ...styleSheets[font].map((name) => as('-apple-system', name)),
    as('BlinkMacSystemFont', '@fontsource-variable/noto-sans-thai/index.css'),
    as('"Segoe UI"', '@fontsource-variable/noto-sans-sc/index.css'),
  ].join('\n');
