// The ledger gives names and amounts; the marks are the user's, and are kept by the counterparty's code.
import type { AuditPeriod, RelatedParty, Supplier } from '#engine/denetim/audit/input.ts';
import { canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import { ledgerKeyOf } from '#shared/belge/muavin/entry.ts';
import type { RelatedRow, SupplierRow } from '#shared/denetim/audit/answers.ts';
import { type Counterparty, pairCounterparties } from '#shared/denetim/audit/counterparties.ts';
import { bigIntToMinor } from '#shared/money/minor.ts';
import { type SourceRef, src } from '#shared/money/source-ref.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import type { Db } from '../../../db/connection.ts';
import { type CurrentLedger, currentLedger, donemOf } from '../../../db/stores/belge/current-ledger.ts';
import type { LedgerBatchDetail } from '../../../db/stores/belge/ledger-batches.ts';
import { entriesOfYear } from '../../../db/stores/belge/standing-balances.ts';
import { muavinKarsiTaraflar } from '../../../db/stores/denetim/ledger-counterparties.ts';
import { companyYears } from '../../../db/stores/sirket/fiscal-years.ts';

/**
 * Every mark of a ledger row starts with this value; a saved mark replaces it when the lists are
 * merged.
 */
const UNKNOWN = 'bilinmiyor';

/**
 * The key goes into the id and ledgerKey of each related row, and mergeRelated looks for the
 * prefix 'ortak:', so renaming a key breaks the tie to saved rows. The direction decides which
 * side of the balance counts as the amount.
 */
const RELATED_ACCOUNTS = [
  {
    key: 'alacak',
    anaHesaplar: ['131', '132', '133', '231', '232', '233'],
    direction: 'borc_verme',
    relation: 'Ortak, iştirak veya bağlı ortaklık',
  },
  { key: 'ortak', anaHesaplar: ['331', '431'], direction: 'borc_alma', relation: 'Ortak' },
  {
    key: 'grup',
    anaHesaplar: ['332', '333', '432', '433'],
    direction: 'borc_alma',
    relation: 'İştirak veya bağlı ortaklık',
  },
] as const;

/** What each counterparty has left at the end: a ledger in several files carries the same balance forward in each. */
function* leftOf(
  db: Db,
  current: CurrentLedger,
  { companyId, anaHesaplar, days }: { companyId: string; anaHesaplar: readonly string[]; days: Days },
) {
  // Keyed by the canonical code, so that entries whose codes differ only in spelling add up to one
  // balance; the row keeps the code as it was first met.
  const left = new Map<
    string,
    { anahtar: string; ad: string | null; borcMinor: number; alacakMinor: number }
  >();
  for (const accountPrefix of anaHesaplar)
    for (const entry of yield* entriesOfYear(db, current, { companyId, accountPrefix, days })) {
      const anahtar = ledgerKeyOf(entry);
      // A blank name must fall through to the account's name, hence || and not ??.
      const name = entry.counterpartyName?.trim() || entry.accountName || null;
      const known = left.get(canonicalCode(anahtar)) ?? { anahtar, ad: null, borcMinor: 0, alacakMinor: 0 };
      // Of several names the greatest in text order wins, so the result doesn't hang on the order
      // of the entries: "ABC" and "ABD" give "ABD" either way. An entry without a name never
      // clears a known one.
      left.set(canonicalCode(anahtar), {
        ...known,
        ad: (name ?? '') > (known.ad ?? '') ? name : known.ad,
        borcMinor: known.borcMinor + bigIntToMinor(entry.debitMinor),
        alacakMinor: known.alacakMinor + bigIntToMinor(entry.creditMinor),
      });
    }
  // The order is by turnover, not by balance: 900 debit with 900 credit comes before 1,000 debit
  // with none.
  return [...left.values()].sort((a, b) => b.borcMinor + b.alacakMinor - a.borcMinor - a.alacakMinor);
}

/**
 * Suppliers are measured by their gross credit within the audited days, related parties by their
 * net balance since the fiscal year opened. Both go through counterparties, which also notes the
 * ledger batch used, so the refs are complete only after the last group has been read.
 */
export function* ledgerCounterparties(
  db: Db,
  companyId: string,
  periodId: string | null,
  { startDate: from, endDate: to }: AuditPeriod,
) {
  // An interim period may lie within the ledger of its year; that of a quarter doesn't tell the year's purchases.
  const holdsPeriod = ({ batch }: LedgerBatchDetail) => {
    // A batch without a period, or of the audited period itself, is accepted without comparing
    // dates.
    if (!batch.periodId || batch.periodId === periodId) return true;
    // When the period isn't found, the swapped dates make the test below fail for any audit longer
    // than a day.
    const { startDate, endDate } = donemOf(db, companyId, batch.periodId) ?? { startDate: to, endDate: from };
    // The batch's own end beats that of its period: a ledger of 2025 that stops on 30 September
    // holds an audit to 30 June, but not one to 31 December.
    return startDate <= from && (batch.periodEnd ?? endDate) >= to;
  };
  // Keyed by batch id, so that several account groups read from one batch leave a single ref.
  const [supplierRefs, relatedRefs] = [new Map<string, SourceRef>(), new Map<string, SourceRef>()];
  function* counterparties(anaHesaplar: readonly string[], days: { from: string; bakiye: boolean }) {
    const current = yield* currentLedger(db, {
      companyId,
      accounts: anaHesaplar,
      from: days.from,
      until: to,
      currency: 'TRY',
    });
    if (!current) return [];
    const { held, partiler } = current;
    // Either the held days span everything asked for, or one of the batches must hold the audited
    // period. Otherwise the list stays empty, as a partial ledger would give amounts that are too
    // low.
    const isHeld = held !== null && held.from <= days.from && held.to >= to;
    if (!isHeld && !partiler.some(holdsPeriod)) return [];
    const found = days.bakiye
      ? yield* leftOf(db, current, { companyId, anaHesaplar, days: { startDate: days.from, endDate: to } })
      : yield* muavinKarsiTaraflar(db, current.ledger, { anaHesaplar, from, to });
    const refs = days.bakiye ? relatedRefs : supplierRefs;
    const { batch } = current.parti;
    // A ledger in which nothing was found isn't named as a source.
    if (found.length) refs.set(batch.id, src('kayit', batch.id, 'Muavin', { table: 'ledger_batches' }));
    return found;
  }
  const purchases = yield* counterparties(['320'], { bakiye: false, from });
  // Payments don't lower a purchase: 1,000 credit with 900 debit counts as 1,000. A supplier who
  // was only paid in these days has no credit and drops out.
  const suppliers = purchases
    .filter(({ alacakMinor }) => alacakMinor > 0)
    .map(
      ({ anahtar, ad, alacakMinor }): Supplier => ({
        id: anahtar,
        ledgerKey: anahtar,
        name: ad || anahtar,
        purchaseMinor: alacakMinor,
        fromSystem: true,
        negativeFinding: UNKNOWN,
        newCompany: UNKNOWN,
        paidByBank: UNKNOWN,
        deliveryDocs: UNKNOWN,
      }),
    );
  // A balance is what the whole year has left, not only the audited months of it.
  const { startDate: opened } = companyYears(db, companyId).fiscalYearOf({ startDate: from, endDate: to });
  const related: RelatedParty[] = [];
  for (const { key, anaHesaplar, direction, relation } of RELATED_ACCOUNTS)
    for (const { anahtar, ad, borcMinor, alacakMinor } of yield* counterparties(anaHesaplar, {
      bakiye: true,
      from: opened,
    })) {
      // With 500 debit and 200 credit a 'borc_verme' group gives 300, and a 'borc_alma' group
      // gives -300, which the next line skips.
      const amountMinor = direction === 'borc_verme' ? borcMinor - alacakMinor : alacakMinor - borcMinor;
      if (amountMinor <= 0) continue;
      // The group's key keeps rows apart when the same ledger key turns up in two groups.
      const id = `${key}:${anahtar}`;
      related.push({
        id,
        ledgerKey: id,
        name: ad || anahtar,
        relation,
        direction,
        amountMinor,
        fromSystem: true,
        inPartnerAccounts: key === 'ortak',
        abroad: false,
        documented: UNKNOWN,
        interestCharged: UNKNOWN,
        priceDeviation: null,
      });
    }
  return {
    suppliers,
    related,
    supplierRefs: [...supplierRefs.values()],
    relatedRefs: [...relatedRefs.values()],
  };
}

/** The marks of a counterparty that this ledger no longer has stay saved, but count for nothing. */
function merged<Ledger extends Counterparty, Saved extends Counterparty>(
  ledger: readonly Ledger[],
  saved: readonly Saved[] = [],
) {
  const { savedOf, left } = pairCounterparties(ledger, saved);
  // A leftover saved row stays if it never had a ledger key, or if the ledger gives no rows at
  // all. Say '320.01' and a typed row are saved: a ledger with only '320.02' keeps just the typed
  // one, an empty ledger keeps both.
  return {
    pairs: ledger.map((row) => ({ row, marks: savedOf.get(row) })),
    typed: left.filter(({ ledgerKey }) => ledgerKey === null || !ledger.length),
  };
}

export function mergeSuppliers(
  ledger: readonly Supplier[],
  saved: readonly SupplierRow[] | undefined,
): Supplier[] | undefined {
  // Undefined means that neither side has said anything; a saved empty list gives an empty list
  // instead.
  if (!ledger.length && !saved) return undefined;
  const { pairs, typed } = merged(ledger, saved);
  // The order of the spreads matters: saved marks replace the unknown ones, then the ledger's key,
  // name and amount are put back over whatever was saved. The ids of typed rows follow their
  // position, so they shift when an earlier one goes.
  return [
    ...pairs.map(({ row, marks }) => ({
      ...row,
      ...marks,
      ledgerKey: row.ledgerKey,
      name: row.name,
      purchaseMinor: row.purchaseMinor,
    })),
    ...typed.map((row, index) => ({ ...row, id: `elle-${index + 1}`, fromSystem: false })),
  ];
}

export function mergeRelated(
  ledger: readonly RelatedParty[],
  saved: readonly RelatedRow[] | undefined,
): RelatedParty[] | undefined {
  if (!ledger.length && !saved) return undefined;
  const { pairs, typed } = merged(ledger, saved);
  // Here the direction is also put back from the ledger, while a relation carried by the saved row
  // stands. A typed row can have an 'ortak:' key only when the ledger gave no rows, and its place
  // in the partner accounts is then read from that key.
  return [
    ...pairs.map(({ row, marks }) => ({
      ...row,
      ...marks,
      ledgerKey: row.ledgerKey,
      name: row.name,
      direction: row.direction,
      amountMinor: row.amountMinor,
    })),
    ...typed.map((row, index) => ({
      ...row,
      id: `elle-${index + 1}`,
      fromSystem: false,
      inPartnerAccounts: row.ledgerKey?.startsWith('ortak:') ?? false,
    })),
  ];
}
