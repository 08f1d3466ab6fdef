// A month in which nobody paid or was sold to in a currency leaves no ledger in it that could be loaded.
import { and, eq, not, or, type SQL, sql } from 'drizzle-orm';
import { canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import { CARI_ANA_HESAPLAR } from '#shared/belge/muavin/cari-accounts.ts';
import { isPeriodsValuation } from '#shared/belge/muavin/open-items.ts';
import type { Db } from '../../connection.ts';
import { ledgerEntries } from '../../schema/index.ts';
import { inList, within } from '../conditions.ts';
import { accountsOf, hasLedgerEntries } from './ledger-entries.ts';
import { type DatedUpload, isCard, parentOf } from './newer-uploads.ts';

/**
 * The ledgers in lira, which hold the movements of all currencies, that show none of these accounts but those that the
 * currency's own ledgers have.
 */
export function silentLedgers<Upload extends DatedUpload>(
  db: Db,
  lira: readonly Upload[],
  own: readonly DatedUpload[],
  accounts: readonly string[],
): Upload[] {
  const groups = accounts.length ? accounts : CARI_ANA_HESAPLAR;
  const codesOf = (uploads: readonly DatedUpload[]) => {
    const ledger = uploads.map(({ id }) => ({ batchId: id }));
    return groups.flatMap((group) => accountsOf(db, ledger, group));
  };
  const known = new Set(codesOf(own).map(canonicalCode));
  const parents = new Set([...known].map(parentOf));
  /** One customer's card tells of his account alone; in a quiet month all that moved is one. */
  const held = own.map((upload) => {
    const codes = isCard(db, upload.id) ? new Set(codesOf([upload]).map(canonicalCode)) : known;
    return { codes, days: upload.days };
  });

  /** Who moved on days that the currency's own ledgers hold, and isn't in them, owes in another one. */
  function areInOthers(codes: readonly string[]): boolean {
    const daysOfMany = own.filter(({ id }) => !isCard(db, id)).map(({ days }) => days);
    const found = db
      .selectDistinct({ code: ledgerEntries.accountCode })
      .from(ledgerEntries)
      .where(
        and(
          inList(
            ledgerEntries.batchId,
            lira.map(({ id }) => id),
          ),
          inList(ledgerEntries.accountCode, codes),
          or(...daysOfMany.map(({ from, to }) => within(ledgerEntries.txDate, from, to))),
        ),
      )
      .all();
    return daysOfMany.length > 0 && found.length === codes.length;
  }

  function isSilent({ id, days }: Upload): boolean {
    const codes = codesOf([{ id, days, isOwnJournal: false }]);
    const before = new Set(codesOf(lira.filter((other) => other.days.from < days.from)));
    const mayBeNew = (code: string) =>
      !known.has(canonicalCode(code)) && parents.has(parentOf(canonicalCode(code))) && !before.has(code);
    const perhapsNew = codes.filter(mayBeNew);
    if (perhapsNew.length && !areInOthers(perhapsNew)) return false;
    const among = (some: ReadonlySet<string>) =>
      inList(
        ledgerEntries.accountCode,
        codes.filter((code) => some.has(canonicalCode(code))),
      );
    const isHeld = or(
      ...held.map((one) => and(within(ledgerEntries.txDate, one.days.from, one.days.to), among(one.codes))),
    );
    const found = (condition?: SQL) =>
      db
        .select({ description: ledgerEntries.description, documentNo: ledgerEntries.documentNo })
        .from(ledgerEntries)
        .where(and(eq(ledgerEntries.batchId, id), among(known), isHeld && not(isHeld), condition));
    // Most movements are told from a revaluation without being read.
    const other = sql`coalesce(${ledgerEntries.description}, '') NOT LIKE '%erle%'`;
    return !found(other).limit(1).get() && found().all().every(isPeriodsValuation);
  }
  return lira.filter(
    (upload) => hasLedgerEntries(db, upload.id, groups) && !isCard(db, upload.id) && isSilent(upload),
  );
}
