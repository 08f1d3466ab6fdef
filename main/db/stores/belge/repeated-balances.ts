// What a ledger's first day only repeats: the balances that the ledgers before it leave, whatever they are called there.
import { and, asc, eq, gt, lt, lte, not, type SQL, sql } from 'drizzle-orm';
import { anaHesapKodu, canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import { CARI_ANA_HESAPLAR } from '#shared/belge/muavin/cari-accounts.ts';
import type { Steps } from '#shared/data/steps.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { monthOf } from '#shared/dates/months.ts';
import type { Db } from '../../connection.ts';
import { findById } from '../../history/save.ts';
import { ledgerBatches, ledgerEntries } from '../../schema/index.ts';
import { inList } from '../conditions.ts';
import { total } from '../totals.ts';
import { accountsOf } from './ledger-entries.ts';

const { accountCode, accountName, counterpartyCode, counterpartyName, txDate, description, documentNo } =
  ledgerEntries;
const { debitMinor, creditMinor } = ledgerEntries;

/** The description without what it says of the account's name. */
export const nameOfEntry = sql<string>`replace(replace(coalesce(${description}, ''), coalesce(${accountName}, ''), ''),
  coalesce(${counterpartyName}, ''), '')`;

/** Entries that are judged together: one name may stand for an opening and, beside a number, for an invoice. */
export const kindOfEntry = (name: string, documentNo: string | null): string =>
  JSON.stringify([name, Boolean(documentNo?.trim())]);

const netMinor = total(sql`${debitMinor} - ${creditMinor}`);

/**
 * The ledgers of a company that begin before a day, the one that reaches furthest first: the active ones, or those that were
 * there when this one was loaded, since one of them may have been corrected afterwards.
 */
export function ledgersBefore(db: Db, batchId: string, day: string, whenLoaded = false): string[] {
  const { id, companyId, kind, currency, status, periodStart, periodEnd, createdAt } = ledgerBatches;
  const own = findById({ db }, ledgerBatches, batchId);
  if (!own) return [];
  return db
    .select({ id })
    .from(ledgerBatches)
    .where(
      and(
        eq(companyId, own.companyId),
        eq(kind, 'muavin'),
        whenLoaded ? lte(createdAt, own.createdAt) : eq(status, 'aktif'),
        eq(currency, own.currency),
        lt(periodStart, day),
      ),
    )
    .orderBy(sql`min(${periodEnd}, ${addDays(day, -1)}) DESC, ${createdAt} DESC, ${id} DESC`)
    .all()
    .map((ledger) => ledger.id);
}

interface Holder {
  account: string;
  counterparty: string | null;
}

const holderOf = ({ account, counterparty }: Holder) =>
  `${canonicalCode(account)} ${canonicalCode(counterparty ?? '')}`;

interface Balance {
  net: number;
  /** What each of its entries and days moved: an invoice may be as large as one before it, whatever came with that. */
  moved: Set<number>;
  /** The last day that isn't in it yet; none once it has been opened. */
  until: string | null;
}

interface Carrying {
  opening: SQL;
  closing: SQL;
}

/** Many show it as well as all. */
const MOST_HOLDERS = 300;

function* balancesOn(
  db: Db,
  day: string,
  ledgers: readonly string[],
  holders: readonly Holder[],
  vouchersOf: (batchId: string) => Steps<Carrying>,
): Steps<ReadonlyMap<string, Balance>> {
  const balances = new Map<string, Balance>();
  const open = new Map(holders.map((holder) => [holderOf(holder), canonicalCode(holder.account)]));
  for (const batchId of ledgers) {
    const wanted = new Set(open.values());
    const accounts = wanted.size
      ? accountsOf(db, batchId).filter((code) => wanted.has(canonicalCode(code)))
      : [];
    if (!accounts.length) continue;
    const { opening, closing } = yield* vouchersOf(batchId);
    const opens = sql<number>`(${opening}) <> 0`;
    const moves = db
      .select({
        account: accountCode,
        counterparty: counterpartyCode,
        txDate,
        opens,
        net: netMinor,
        amounts: sql<string>`json_group_array(DISTINCT ${debitMinor} - ${creditMinor})`,
      })
      .from(ledgerEntries)
      .where(
        and(
          eq(ledgerEntries.batchId, batchId),
          inList(accountCode, accounts),
          lte(txDate, day),
          not(closing),
        ),
      )
      .groupBy(accountCode, counterpartyCode, txDate, opens)
      .orderBy(asc(txDate), sql`${opens} DESC`)
      .all();
    for (const [holder, own] of Map.groupBy(moves, holderOf)) {
      const balance = balances.get(holder) ?? { net: 0, moved: new Set<number>(), until: day };
      balances.set(holder, balance);
      const { until } = balance;
      if (until === null) continue;
      const counted = own.filter((move) => move.txDate <= until);
      const opened = counted.findLastIndex((move) => move.opens);
      for (const { net, amounts } of counted.slice(Math.max(opened, 0))) {
        balance.net += net;
        for (const moved of [net, ...JSON.parse(amounts)]) balance.moved.add(moved);
      }
      const [first] = own;
      balance.until = opened >= 0 || !first ? null : addDays(first.txDate, -1);
      if (balance.until === null) open.delete(holder);
    }
    yield;
  }
  return balances;
}

/** What also stands amid a ledger moves its accounts: "Borç" may be each invoice. */
const isBookedLater = (
  db: Db,
  ledgers: readonly string[],
  accounts: readonly string[],
  name: string,
): boolean =>
  db
    .select({ txDate })
    .from(ledgerEntries)
    .innerJoin(ledgerBatches, eq(ledgerBatches.id, ledgerEntries.batchId))
    .where(
      and(
        inList(ledgerEntries.batchId, ledgers),
        inList(accountCode, accounts),
        gt(txDate, ledgerBatches.periodStart),
        eq(nameOfEntry, name),
      ),
    )
    .limit(1)
    .get() !== undefined;

interface FirstDay {
  batchId: string;
  day: string;
  /** The ledgers before it, as `ledgersBefore` gives them. */
  ledgers: readonly string[];
  /** Whether a name speaks of nothing but a balance. */
  namesBalance: (name: string) => boolean;
  vouchersOf: (batchId: string) => Steps<Carrying>;
}

/** A single customer may by chance buy for as much as he owes, and many who owe the same fees be charged as much again. */
const LEAST_PROVEN = 2;

/** The kinds of a first day's entries under which most accounts have just what the ledgers before have left them. */
export function* repeatedBalances(db: Db, firstDay: FirstDay): Steps<ReadonlySet<string>> {
  const { batchId, day, ledgers, namesBalance, vouchersOf } = firstDay;
  const accounts = ledgers.length ? accountsOf(db, batchId) : [];
  const ofParties = accounts.filter((code) => CARI_ANA_HESAPLAR.includes(anaHesapKodu(code)));
  const entries = db
    .select({
      account: accountCode,
      counterparty: counterpartyCode,
      name: nameOfEntry,
      documentNo,
      net: netMinor,
    })
    .from(ledgerEntries)
    .where(
      and(
        eq(ledgerEntries.batchId, batchId),
        inList(accountCode, ofParties.length ? ofParties : accounts),
        eq(txDate, day),
      ),
    )
    .groupBy(accountCode, counterpartyCode, nameOfEntry, documentNo)
    .limit(MOST_HOLDERS)
    .all();
  // Some programs date what a month begins with on the last day before it.
  const isDayBefore = monthOf(addDays(day, 1)) !== monthOf(day);
  const lastDay = isDayBefore ? day : addDays(day, -1);
  const found = new Set<string>();
  for (const whenLoaded of entries.length ? [false, true] : []) {
    const before = whenLoaded ? ledgersBefore(db, batchId, day, whenLoaded) : ledgers;
    // Mostly none was corrected since.
    if (whenLoaded && before.join() === ledgers.join()) break;
    const balances = yield* balancesOn(db, lastDay, before, entries, vouchersOf);
    const kinds = Map.groupBy(entries, (entry) => kindOfEntry(entry.name, entry.documentNo));
    for (const [kind, own] of kinds) {
      const known = own.flatMap((entry) => {
        const balance = balances.get(holderOf(entry));
        return balance ? { ...balance, account: entry.account, isSame: balance.net === entry.net } : [];
      });
      const same = known.filter(({ isSame }) => isSame);
      const others = known.length - same.length;
      if (same.length <= others) continue;
      const proven = same.flatMap(({ net, moved }) => (moved.has(net) ? [] : net));
      const isProven = new Set(proven).size >= LEAST_PROVEN && proven.length > others;
      const codes = same.map(({ account }) => account);
      const name = own[0]?.name ?? '';
      const isNamed = () => namesBalance(name) && !isBookedLater(db, [batchId, ...before], codes, name);
      if (isProven || isNamed()) found.add(kind);
    }
    if (found.size) break;
  }
  return found;
}
