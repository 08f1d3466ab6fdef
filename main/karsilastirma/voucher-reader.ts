// Reads a period's ledger for the rules about single vouchers, without what opens or closes its accounts.
import { and, not, type SQL, sql } from 'drizzle-orm';
import type { VoucherLine } from '#engine/karsilastirma/voucher-lines.ts';
import type { Steps } from '#shared/data/steps.ts';
import { ledgerEntries } from '../db/schema/index.ts';
import { carriedVouchersInSteps } from '../db/stores/belge/carried-vouchers.ts';
import { guncelTlMuavin } from '../db/stores/belge/current-ledger.ts';
import { hasLedgerEntries, ledgerEntriesInSteps } from '../db/stores/belge/ledger-entries.ts';
import { inList } from '../db/stores/conditions.ts';
import type { Books } from './books.ts';

const { txDate, documentNo, debitMinor, creditMinor } = ledgerEntries;

/** Many take a line back by the same one with a minus. */
const DEBITED = sql`(${debitMinor} > 0 OR ${creditMinor} < 0)`;
/**
 * The mirror of the above: a debit of -500 counts as a credit.
 */
const CREDITED = sql`(${creditMinor} > 0 OR ${debitMinor} < 0)`;
/**
 * Moves a negative amount to the other side: debit -500 with credit 0 becomes debit 0 with credit
 * 500. Neither side is negative afterwards, and debit less credit stays what it was, on which
 * backOf relies.
 */
const withoutMinus = (line: VoucherLine): VoucherLine => ({
  ...line,
  debitMinor: Math.max(line.debitMinor, 0) + Math.max(-line.creditMinor, 0),
  creditMinor: Math.max(line.creditMinor, 0) + Math.max(-line.debitMinor, 0),
});

type Read<Of extends unknown[]> = (...of: Of) => Steps<VoucherLine[]>;

export interface VoucherReader {
  read: Read<[accountPrefix: string, ...wanted: SQL[]]>;
  debitsOf: Read<[accountPrefix: string, ...wanted: SQL[]]>;
  creditsOf: Read<[accountPrefix: string, ...wanted: SQL[]]>;
  /** All lines of the vouchers to which these belong. */
  vouchersOf: Read<[lines: readonly VoucherLine[]]>;
  /** Lines of these accounts that may have taken those back. */
  backOf: Read<[accountPrefix: string, lines: readonly VoucherLine[]]>;
  /**
   * Answers at once, not in steps, and does not leave out the opening and closing vouchers as the
   * reads do.
   */
  holds: (account: string) => boolean;
}

/** Null while there is no ledger to judge. */
export function* voucherReader({ db, period }: Books): Steps<VoucherReader | null> {
  const found = yield* guncelTlMuavin(db, period.companyId, period.id, []);
  if (found.durum === 'eksik') return null;
  const { ledger } = found;
  // Two conditions, worked out once and shared by all reads of this reader.
  const { opening, closing } = yield* carriedVouchersInSteps(db, ledger);
  // The store is told what to leave out, so the wanted conditions are joined with AND and then
  // negated as a whole. The cast holds because and() gets at least two conditions here.
  function* read(accountPrefix: string, ...wanted: readonly SQL[]) {
    const entries = yield* ledgerEntriesInSteps(db, ledger, {
      accountPrefix,
      without: not(and(not(opening), not(closing), ...wanted) as SQL),
    });
    // Signs are turned only after the query. Conditions in SQL therefore meet the raw columns and
    // must allow for a minus themselves, as DEBITED and CREDITED do.
    return entries.map(withoutMinus);
  }
  return {
    read,
    debitsOf: (accountPrefix, ...wanted) => read(accountPrefix, DEBITED, ...wanted),
    creditsOf: (accountPrefix, ...wanted) => read(accountPrefix, CREDITED, ...wanted),
    // Matches by amount alone, hence "may": a debit of 500 finds a credit of 500 or a debit of
    // -500 in these accounts, whatever its date or text.
    *backOf(accountPrefix, lines) {
      const amounts = new Set(lines.map((line) => line.debitMinor - line.creditMinor));
      return lines.length
        ? yield* read(
            accountPrefix,
            sql`${creditMinor} - ${debitMinor} IN (SELECT value FROM json_each(${JSON.stringify([...amounts])}))`,
          )
        : [];
    },
    holds: (account) => hasLedgerEntries(db, ledger, [account]),
    *vouchersOf(lines) {
      if (!lines.length) return [];
      // A missing number gets the same fallback here and in the SQL below, since NULL would match
      // nothing in an IN list.
      const numbers = lines.map((line) => line.documentNo ?? '');
      // Date and number are matched separately. Lines of 3 March no. 7 and 5 March no. 9 also
      // bring a voucher of 3 March no. 9, if there is one.
      return yield* read(
        '',
        inList(txDate, [...new Set(lines.map((line) => line.txDate))]),
        sql`coalesce(${documentNo}, '') IN (SELECT value FROM json_each(${JSON.stringify([...new Set(numbers)])}))`,
      );
    },
  };
}
