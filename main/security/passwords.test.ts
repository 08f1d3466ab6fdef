/*
 * Checks that hashing and verifying a password fit together, and that a stored text which is no
 * usable hash answers false instead of throwing.
 */
import { expect, test } from 'vitest';
import { hashPassword, verifyPassword } from './passwords.ts';

test('a hash fits its own password only, and no two are alike', async () => {
  const [hash, other] = await Promise.all([hashPassword('çınar 1'), hashPassword('çınar 1')]);
  expect(other).not.toBe(hash);
  expect(await verifyPassword('çınar 1', hash)).toBe(true);
  expect(await verifyPassword('cinar 1', hash)).toBe(false);
});

const SALT = 'dHV6';
const KEY = Buffer.alloc(32).toString('base64');

// Most rows break one field. A cost of 3 passes the integer check, but scrypt itself refuses it,
// since N must be a power of two.
test.each([
  '',
  `scrypt$2$1$1$${SALT}`,
  `scrypt$2$1$1$${SALT}$${KEY}$`,
  `bcrypt$2$1$1$${SALT}$${KEY}`,
  `scrypt$0$1$1$${SALT}$${KEY}`,
  `scrypt$çok$1$1$${SALT}$${KEY}`,
  `scrypt$3$1$1$${SALT}$${KEY}`,
  `scrypt$1e300$1$1$${SALT}$${KEY}`,
  `scrypt$2$1$1$$${KEY}`,
  `scrypt$2$1$1$${SALT}$${SALT}`,
])('"%s" fits no password', async (stored) => {
  expect(await verifyPassword('', stored)).toBe(false);
});
