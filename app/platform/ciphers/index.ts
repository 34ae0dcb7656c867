export {ciphers} from './own';
