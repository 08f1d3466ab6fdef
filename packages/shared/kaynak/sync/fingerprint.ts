// What the server tells of a source's lines in one row: enough to notice most changes.
import { z } from 'zod';
import { D } from '../../money/decimal.ts';
import { numberOf, type SqlRow, textOf } from '../sql/task.ts';

/** Raised when the derivation's rules change, which makes every source look changed. */
export const DERIVE_VERSION = 7;

/**
 * Plain decimal text without an exponent; as text the sums keep digits that a number might lose.
 */
const sum = z.string().regex(/^-?\d+(?:\.\d+)?$/);

export const fingerprintSchema = z.object({
  lineCount: z.int(),
  voucherCount: z.int(),
  lastDate: z.string().nullable(),
  debitSum: sum,
  creditSum: sum,
  deriveVersion: z.int().default(1),
});
export type SourceFingerprint = z.output<typeof fingerprintSchema>;

/**
 * A missing row gives zeros and no date. Only the first ten characters of the date count, so a
 * time of day is cut off.
 */
export const fingerprintFrom = (row: SqlRow = {}): SourceFingerprint => ({
  lineCount: numberOf(row.lineCount) ?? 0,
  voucherCount: numberOf(row.voucherCount) ?? 0,
  lastDate: textOf(row.lastDate)?.slice(0, 10) ?? null,
  debitSum: String(row.debitSum ?? 0),
  creditSum: String(row.creditSum ?? 0),
  deriveVersion: DERIVE_VERSION,
});

export function compareFingerprints(
  previous: SourceFingerprint | null | undefined,
  current: SourceFingerprint,
): { changed: boolean; fields: string[] } {
  if (!previous) return { changed: true, fields: ['ilk senkron'] };
  // The sums are compared as decimals, so 5.1 and 5.10 are the same.
  const same = {
    'satır sayısı': previous.lineCount === current.lineCount,
    'fiş sayısı': previous.voucherCount === current.voucherCount,
    'son fiş tarihi': previous.lastDate === current.lastDate,
    'borç toplamı': D(previous.debitSum).equals(current.debitSum),
    'alacak toplamı': D(previous.creditSum).equals(current.creditSum),
    'türetme kuralları': previous.deriveVersion === current.deriveVersion,
  };
  const fields = Object.entries(same).flatMap(([label, equal]) => (equal ? [] : label));
  return { changed: fields.length > 0, fields };
}

/**
 * Two decimals make the text the same for 5.1 and 5.10, though a difference beyond them shows only
 * in `compareFingerprints`. The version is added from 2 on, so a print with the default version
 * ends with the sums, while version 7 adds `k7`.
 */
export const fingerprintText = (print: SourceFingerprint): string =>
  [
    print.lineCount,
    print.voucherCount,
    print.lastDate ?? '-',
    D(print.debitSum).toFixed(2),
    D(print.creditSum).toFixed(2),
    ...(print.deriveVersion > 1 ? [`k${print.deriveVersion}`] : []),
  ].join('|');
