/*
 * Gives door the name 'shell' and missingShell, whose run rejects.
 */
import {door} from '../backing';
import {missingShell} from './missing';

export const shell = door('shell', missingShell);
