/*
 * Reads a form's file whole into a `Blob` before it is sent.
 */
import {door} from '../backing';
import {files} from '../files';
import {httpWith} from './request';

export const http = door(
  'http',
  httpWith(async ({path, type}) => new Blob([new Uint8Array(await files.readBytes(path))], {type})),
);
