import { randomBytes } from 'node:crypto';

/** 32 characters, 5 bits each; none is easily taken for another when written by hand. */
export const ALPHABET = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789';
const BITS_PER_CHARACTER = 5;

/** A secret to be written down. */
export function randomCode(length: number): string {
  const bytes = randomBytes(Math.ceil((length * BITS_PER_CHARACTER) / 8));
  const bits = Array.from(bytes, (byte) => byte.toString(2).padStart(8, '0')).join('');
  return Array.from({ length }, (_, index) => {
    const start = index * BITS_PER_CHARACTER;
    return ALPHABET.charAt(Number.parseInt(bits.slice(start, start + BITS_PER_CHARACTER), 2));
  }).join('');
}

/** "ABCDEFGH" as "ABCD-EFGH" */
export const group = (text: string, size: number, separator = '-'): string =>
  (text.match(new RegExp(`.{1,${size}}`, 'g')) ?? []).join(separator);

/** The code without the blanks and hyphens with which it was shown. */
export const compactCode = (typed: string): string => typed.replace(/[\s-]/g, '').toUpperCase();
