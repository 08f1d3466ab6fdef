import { createHash, timingSafeEqual } from 'node:crypto';

/** For long random secrets only: what people think up is hashed by passwords.ts. */
export const digestOf = (secret: string): string => createHash('sha256').update(secret).digest('hex');

export function fitsDigest(secret: string, stored: string): boolean {
  const [typed, known] = [Buffer.from(digestOf(secret)), Buffer.from(stored)];
  return typed.length === known.length && timingSafeEqual(typed, known);
}
