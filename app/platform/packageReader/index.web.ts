/*
 * Passes the reader that reads nothing to `door` under its name.
 */
import {door} from '../backing';
import {missingPackageReader} from './missing';

export const packageReader = door('packageReader', missingPackageReader);
