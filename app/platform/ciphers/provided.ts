/*
 * Hands the complete ciphers to `provide` as soon as it is imported.
 */
import {provide} from '../backing';
import {ciphers} from './own';

provide({ciphers});
