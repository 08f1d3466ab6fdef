import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import type { SecretStore, ShellOptions } from './types.ts';

const CIPHER = 'aes-256-gcm';
const KEY_BYTES = 32;
const NONCE_BYTES = 12;
const TAG_BYTES = 16;
const UNAVAILABLE = 'İşletim sisteminin anahtar deposu kullanılamıyor.';

/** The system keeps a sealed key and doesn't open it for this user. */
export class LostKeyError extends Error {}

/** Seals with a key that the system keeps for the user; it's asked for once, since some systems take half a second. */
export function createSecretStore(
  readKey: (renew: boolean) => Uint8Array,
  warn?: ShellOptions['warn'],
): SecretStore {
  let known: Uint8Array | null | undefined;
  let isLost = false;
  function read(renew = false): Uint8Array {
    const found = readKey(renew);
    // A policy can end the system's program at once, without a word.
    if (found.length !== KEY_BYTES) throw new Error(UNAVAILABLE);
    return found;
  }
  function key(): Uint8Array | null {
    if (known !== undefined) return known;
    try {
      known = read();
    } catch (error) {
      // Only its words: the failure of a program also holds that program's output, which may be the key.
      warn?.(UNAVAILABLE, error instanceof Error ? error.message : String(error));
      known = null;
      isLost = error instanceof LostKeyError;
    }
    return known;
  }
  function requireKey(): Uint8Array {
    const found = key();
    if (!found) throw new Error(UNAVAILABLE);
    return found;
  }

  return {
    available: () => key() !== null,
    isLost: () => key() === null && isLost,
    renew() {
      known = read(true);
    },
    seal(text) {
      const nonce = randomBytes(NONCE_BYTES);
      const cipher = createCipheriv(CIPHER, requireKey(), nonce);
      const sealed = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
      return Buffer.concat([nonce, cipher.getAuthTag(), sealed]);
    },
    unseal(blob) {
      const textStart = NONCE_BYTES + TAG_BYTES;
      const decipher = createDecipheriv(CIPHER, requireKey(), blob.subarray(0, NONCE_BYTES));
      decipher.setAuthTag(blob.subarray(NONCE_BYTES, textStart));
      return Buffer.concat([decipher.update(blob.subarray(textStart)), decipher.final()]).toString();
    },
  };
}
