/*
 * Turns a password into a random salt and an scrypt hash, and checks one by hashing it again with
 * the stored salt.
 */
import {randomBytes, scryptSync, timingSafeEqual} from 'node:crypto';
import type {Account} from './state';

/**
 * With another length, timingSafeEqual would throw on the hashes stored before.
 */
const BYTES = 32;

export function hashPassword(password: string): Account['password'] {
  const salt = randomBytes(16).toString('hex');
  return {salt, hash: scryptSync(password, salt, BYTES).toString('hex')};
}

export const isPassword = ({password: {salt, hash}}: Account, password: string) =>
  timingSafeEqual(scryptSync(password, salt, BYTES), Buffer.from(hash, 'hex'));
