export {missingShell as shell} from './missing';
