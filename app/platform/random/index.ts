/*
 * Feeds `randomFrom` with bytes from expo-crypto.
 */
import {getRandomValues} from 'expo-crypto';
import {randomFrom} from './fromBytes';

export const random = randomFrom((count) => getRandomValues(new Uint8Array(count)));
