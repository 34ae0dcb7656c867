/*
 * Gives browsers the bus that is missing, through a `door`.
 */
import {door} from '../backing';
import {missingDaliBus} from './missing';

export const daliBus = door('daliBus', missingDaliBus);
