export {t} from '../configs/t';
