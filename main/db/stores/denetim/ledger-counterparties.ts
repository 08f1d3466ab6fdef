/*
 * Adds up what was debited and credited per counterparty between two dates of a ledger. The
 * carried vouchers are found first, because every later query leaves them out. Then the ledger is
 * read part by part: SQL sums each part, and `addedUp` merges the sums under their canonical
 * codes. It is a generator, so a caller has to run it to its end to get the list.
 */
import { and, between, count, like, not, or, sql } from 'drizzle-orm';
import { canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import { isRevaluation } from '#shared/belge/muavin/open-items.ts';
import type { Db } from '../../connection.ts';
import { ledgerEntries } from '../../schema/index.ts';
import { carriedVouchersInSteps } from '../belge/carried-vouchers.ts';
import { type Ledger, ledgerParts } from '../belge/ledger-parts.ts';
import { addedUp } from '../belge/ledger-totals.ts';
import { total } from '../totals.ts';

interface CounterpartyOptions {
  anaHesaplar: readonly string[];
  from: string;
  to: string;
}

const {
  accountCode,
  accountName,
  counterpartyCode,
  counterpartyName,
  debitMinor,
  creditMinor,
  description,
  documentNo,
} = ledgerEntries;

/** Names stand outside the index, so the entries themselves are read. */
const ROWS_AT_ONCE = 15_000;

/**
 * An entry without a counterparty code, be it null or empty, counts under its account code.
 */
const anahtar = sql<string>`coalesce(nullif(${counterpartyCode}, ''), ${accountCode})`;
/**
 * A group can hold several spellings of a name; max picks the last one in text order, so the
 * choice doesn't hang on the order of rows.
 */
const ad = sql<string | null>`max(coalesce(nullif(${counterpartyName}, ''), ${accountName}))`;

/** Spares most entries from being read one by one. */
const MAYBE_REVALUATION = or(...['%kur%', '%de_er%', '%kambiyo%'].map((words) => like(description, words)));

/** The largest turnover first. What only the exchange rate changed was neither bought nor paid. */
export function* muavinKarsiTaraflar(db: Db, ledger: Ledger, { anaHesaplar, from, to }: CounterpartyOptions) {
  const { opening, closing } = yield* carriedVouchersInSteps(db, ledger);
  // Filled while the parts are read, so it is complete only once `addedUp` has finished.
  const names = new Map<string, string>();
  const sums = yield* addedUp(
    ledgerParts(db, ledger, anaHesaplar, ROWS_AT_ONCE),
    (part) => {
      // Both end dates count. The same condition serves both queries below, so a revaluation is
      // taken off only if it was added.
      const counted = and(part, between(ledgerEntries.txDate, from, to), not(closing), not(opening));
      const moved = db
        .select({
          anahtar,
          ad,
          borcMinor: total(debitMinor),
          alacakMinor: total(creditMinor),
          satir: count(),
        })
        .from(ledgerEntries)
        .where(counted)
        .groupBy(anahtar)
        .all()
        .map(({ ad, ...sum }) => {
          const code = canonicalCode(sum.anahtar);
          // The same rule as max in SQL, applied across parts and across spellings of a code.
          if (ad && ad > (names.get(code) ?? '')) names.set(code, ad);
          return sum;
        });
      // The words only narrow the rows and `isRevaluation` decides. Its entries come back with
      // negative amounts: debits of 1,000 with a revaluation of 200 among them end at 800.
      const revalued = db
        .select({ anahtar, description, documentNo, debitMinor, creditMinor })
        .from(ledgerEntries)
        .where(and(counted, MAYBE_REVALUATION))
        .all()
        .filter(isRevaluation)
        .map((entry) => ({
          anahtar: entry.anahtar,
          borcMinor: -entry.debitMinor,
          alacakMinor: -entry.creditMinor,
          satir: 0,
        }));
      return [...moved, ...revalued];
    },
    // Another program's ledger may write the same code with other separators.
    (sum) => canonicalCode(sum.anahtar),
  );
  // Debit and credit count together: 300 and 200 stand before 450 and 0.
  return sums
    .map(({ satir: _, ...sum }) => ({ ...sum, ad: names.get(canonicalCode(sum.anahtar)) ?? null }))
    .sort((a, b) => b.borcMinor + b.alacakMinor - a.borcMinor - a.alacakMinor);
}
