export {missingPackageReader as packageReader} from './missing';
