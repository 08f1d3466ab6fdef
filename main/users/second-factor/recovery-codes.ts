import { randomBytes } from 'node:crypto';
import { z } from 'zod';
import { parseJson } from '#shared/wire/parse-json.ts';
import { digestOf, fitsDigest } from '../../security/digest.ts';
import { compactCode, group, randomCode } from '../../security/random-code.ts';

const CODES_PER_SET = 10;
const CODE_LENGTH = 10;
const GROUP_SIZE = 5;
const CODE_FORM = /^[A-Z0-9]{10}$/;

const recoveryCodeStore = z.object({
  salt: z.string(),
  codes: z.array(z.object({ h: z.string(), usedAt: z.string().nullish() })),
});

/** A user's set of single-use codes for the day his telephone is not at hand: only digests are kept. */
export type RecoveryCodeStore = z.infer<typeof recoveryCodeStore>;

/** "abcde-fghij" as it is digested. */
export const normalizeRecoveryCode = compactCode;

export function issueRecoveryCodes(): { codes: string[]; store: RecoveryCodeStore } {
  const salt = randomBytes(16).toString('hex');
  const codes = Array.from({ length: CODES_PER_SET }, () => randomCode(CODE_LENGTH));
  return {
    codes: codes.map((code) => group(code, GROUP_SIZE)),
    store: { salt, codes: codes.map((code) => ({ h: digestOf(salt + code) })) },
  };
}

const parseStore = (text: string | null): RecoveryCodeStore | undefined =>
  recoveryCodeStore.safeParse(parseJson(text ?? '')).data;

/** The store with the typed code spent, or null when it holds no such unspent code. */
export function consumeRecoveryCode(
  stored: string | null,
  typed: string,
  now: string,
): RecoveryCodeStore | null {
  const store = parseStore(stored);
  const code = normalizeRecoveryCode(typed);
  if (!store || !CODE_FORM.test(code)) return null;
  // Every code is compared, also after the right one.
  const fits = store.codes.map(({ h, usedAt }) => fitsDigest(store.salt + code, h) && !usedAt);
  if (!fits.includes(true)) return null;
  return {
    ...store,
    codes: store.codes.map((known, index) => (fits[index] ? { ...known, usedAt: now } : known)),
  };
}

export const recoveryCodesRemaining = (stored: string | null): number =>
  parseStore(stored)?.codes.filter(({ usedAt }) => !usedAt).length ?? 0;
