import {door} from '../backing';
import {missingAdvertiser} from './missing';

export const advertiser = door('advertiser', missingAdvertiser);
