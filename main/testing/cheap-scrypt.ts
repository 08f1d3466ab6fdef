const crypto = process.getBuiltinModule('node:crypto');

/**
 * Stands in for `node:crypto` where a test hashes passwords but isn't about that: at full cost each takes half a
 * second of every core.
 *
 *     vi.mock('node:crypto', async () => (await import('./cheap-scrypt.ts')).cheapCrypto);
 */
export const cheapCrypto = {
  ...crypto,
  scrypt: (
    password: string,
    salt: Buffer,
    length: number,
    _cost: object,
    done: (error: Error | null, key: Buffer) => void,
  ) => crypto.scrypt(password, salt, length, { N: 2, r: 1, p: 1 }, done),
};
