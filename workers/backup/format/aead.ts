/*
 * Sets up AES-256-GCM for the backup formats. The cipher pair leaves nonce and layout to its
 * callers, which may add the head as associated data; seal and unseal handle a whole blob with a
 * fixed layout.
 */
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';

/** AES-256-GCM. */
export const AEAD = { algorithm: 'aes-256-gcm', keyBytes: 32, nonceBytes: 12, tagBytes: 16 } as const;

const { algorithm, keyBytes, nonceBytes, tagBytes } = AEAD;
const options = { authTagLength: tagBytes };

export const newKey = () => randomBytes(keyBytes);

export const createSealer = (key: Uint8Array, nonce: Uint8Array) =>
  createCipheriv(algorithm, key, nonce, options);

export const createOpener = (key: Uint8Array, nonce: Uint8Array, tag: Uint8Array) =>
  createDecipheriv(algorithm, key, nonce, options).setAuthTag(tag);

/** A small secret sealed under the key: nonce, tag and ciphertext. */
export function seal(key: Uint8Array, secret: Uint8Array): Buffer {
  // Drawn anew for each call, since GCM loses its protection when a nonce repeats under one key.
  const nonce = randomBytes(nonceBytes);
  const cipher = createSealer(key, nonce);
  const sealed = Buffer.concat([cipher.update(secret), cipher.final()]);
  return Buffer.concat([nonce, cipher.getAuthTag(), sealed]);
}

/** Raises an error for a wrong key and for a changed blob. */
export function unseal(key: Uint8Array, blob: Uint8Array): Buffer {
  // 12 + 16 = 28: the ciphertext starts there.
  const textStart = nonceBytes + tagBytes;
  const decipher = createOpener(key, blob.subarray(0, nonceBytes), blob.subarray(nonceBytes, textStart));
  return Buffer.concat([decipher.update(blob.subarray(textStart)), decipher.final()]);
}
