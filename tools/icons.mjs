// Draws the icons of the Android app from its own picture of a lamp, into the folder "icons".

import {mkdirSync, writeFileSync} from 'node:fs';
import {join} from 'node:path';
import {loadModuleSync} from '@expo/require-utils';
import {chromium} from 'playwright-core';
import {installChromium, root} from './prepare.mjs';

const SIZE = 1024;
/** An icon is 108 wide, and phones may cut away what is more than 33 from its middle. */
const drawn = (lamp) => `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 108 108" width="${SIZE}" height="${SIZE}">
  <path d="M54 0v30" stroke="#212121" stroke-width="4.35"/>
  <g transform="translate(19.2 12.1) scale(1.45)">${lamp.replace(/<\/?svg[^>]*>/g, '')}</g></svg>`;

const {pictures} = loadModuleSync(join(root, 'app/images/pictures.ts'));
const onLight = drawn(pictures.light);
const icons = {
  'on-light': onLight,
  'on-dark': onLight.replaceAll('#212121', '#8E97AD'),
  // Phones take the shape alone and choose the colour.
  shape: onLight.replaceAll('fill="#fff"', 'fill="#212121" opacity=".4"'),
};

mkdirSync(join(root, 'icons'), {recursive: true});
const browser = await chromium.launch({executablePath: await installChromium()});
const page = await browser.newPage({viewport: {width: SIZE, height: SIZE}});
for (const [name, svg] of Object.entries(icons)) {
  await page.setContent(`<style>body{margin:0}svg{display:block}</style>${svg}`);
  writeFileSync(join(root, 'icons', `${name}.png`), await page.screenshot({omitBackground: true}));
}
await browser.close();
