export {missingAdvertiser as advertiser} from './missing';
