export {missingDaliBus as daliBus} from './missing';
