import { randomBytes, type ScryptOptions, scrypt, timingSafeEqual } from 'node:crypto';

/** "scrypt$N$r$p$salt$key", salt and key in base64. */
export type PasswordHashString = string;

export const COST = { N: 2 ** 15, r: 8, p: 3 } as const;
export const SALT_BYTES = 16;
const KEY_BYTES = 32;
/** Four times what `COST` needs, so that a later, dearer cost can still be checked. */
const MAX_MEMORY = 4 * 128 * COST.N * COST.r;

/** Runs beside the main thread. */
export function deriveKey(password: string, salt: Buffer, cost: ScryptOptions): Promise<Buffer> {
  return new Promise((resolve, reject) =>
    scrypt(password, salt, KEY_BYTES, { ...cost, maxmem: MAX_MEMORY }, (error, key) =>
      error ? reject(error) : resolve(key),
    ),
  );
}

export async function hashPassword(password: string): Promise<PasswordHashString> {
  const salt = randomBytes(SALT_BYTES);
  const key = await deriveKey(password, salt, COST);
  return ['scrypt', COST.N, COST.r, COST.p, salt.toString('base64'), key.toString('base64')].join('$');
}

/** False for a wrong password and for every text that is no password hash. */
export async function verifyPassword(password: string, stored: string): Promise<boolean> {
  const fields = stored.split('$');
  const [scheme, n, r, p, salt = '', key = ''] = fields;
  const cost = { N: Number(n), r: Number(r), p: Number(p) };
  if (fields.length !== 6 || scheme !== 'scrypt') return false;
  if (Object.values(cost).some((value) => !Number.isInteger(value) || value <= 0)) return false;
  const saltBytes = Buffer.from(salt, 'base64');
  const expected = Buffer.from(key, 'base64');
  if (!saltBytes.length || expected.length !== KEY_BYTES) return false;
  try {
    return timingSafeEqual(await deriveKey(password, saltBytes, cost), expected);
  } catch {
    return false; // A cost that scrypt refuses.
  }
}

const DUMMY_HASH = ['scrypt', COST.N, COST.r, COST.p, 'AAAAAAAAAAAAAAAAAAAAAA==', `${'A'.repeat(43)}=`].join(
  '$',
);

/** Takes as long as a real check, so that the answer's time doesn't tell which user names exist. */
export async function burnPasswordCheck(password: string): Promise<void> {
  await verifyPassword(password, DUMMY_HASH);
}

/** The stored hash that a typed password fits, found before the transaction; null when it fits none. */
export type ProvenHash = PasswordHashString | null;

export const proveHash = async (password: string, stored: PasswordHashString): Promise<ProvenHash> =>
  (await verifyPassword(password, stored)) ? stored : null;
