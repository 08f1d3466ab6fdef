// Which lines of a ledger newer uploads hold as well, so that they count once.
import { and, between, eq, max, or, type SQL, sql } from 'drizzle-orm';
import { anaHesapKodu, canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import { CARI_ANA_HESAPLAR } from '#shared/belge/muavin/cari-accounts.ts';
import type { Steps } from '#shared/data/steps.ts';
import { DATE_RANGE } from '#shared/dates/iso-date.ts';
import { commonSpan } from '#shared/dates/span.ts';
import { foldText } from '#shared/text/folding.ts';
import type { Db } from '../../connection.ts';
import { ledgerEntries } from '../../schema/index.ts';
import { inList } from '../conditions.ts';
import { total } from '../totals.ts';
import { hasLedgerEntries } from './ledger-entries.ts';
import { ledgerParts } from './ledger-parts.ts';

export interface HeldDays {
  from: string;
  to: string;
}

/** What decides between two uploads that hold the same days. */
export interface DatedUpload {
  id: string;
  days: HeldDays;
  /** The accounting program's own journal: nothing else counts on its days. */
  isOwnJournal: boolean;
}

const { accountCode, txDate } = ledgerEntries;
const counterparty = sql<string>`trim(coalesce(${ledgerEntries.counterpartyCode}, ''))`;

/** An account of a ledger, or one of the counterparties that share it. */
interface Holder {
  /** As the ledger writes it. */
  account: string;
  counterparty: string;
  name: string | null;
  accountName: string | null;
  debit: number;
  credit: number;
}

/** Counterparties stand outside the index, so the entries themselves are read. */
const ROWS_AT_ONCE = 15_000;

/** Entries are written once with their batch. */
const known = new WeakMap<Db, Map<string, readonly Holder[]>>();

function* holdersOf(db: Db, batchId: string, { from, to }: HeldDays): Steps<readonly Holder[]> {
  const ofDb = known.get(db) ?? new Map<string, readonly Holder[]>();
  known.set(db, ofDb);
  const key = `${batchId} ${from} ${to}`;
  const before = ofDb.get(key);
  if (before) return before;
  const found = new Map<string, Holder>();
  for (const part of ledgerParts(db, batchId, [''], ROWS_AT_ONCE)) {
    for (const holder of db
      .select({
        account: accountCode,
        counterparty,
        name: max(ledgerEntries.counterpartyName),
        accountName: max(ledgerEntries.accountName),
        debit: total(ledgerEntries.debitMinor),
        credit: total(ledgerEntries.creditMinor),
      })
      .from(ledgerEntries)
      .where(and(part, between(txDate, from, to)))
      .groupBy(accountCode, counterparty)
      .all())
      addHolder(found, holder);
    yield;
  }
  const holders = [...found.values()];
  ofDb.set(key, holders);
  return holders;
}

/** A long account's entries are read in several parts. */
function addHolder(found: Map<string, Holder>, holder: Holder): void {
  const key = JSON.stringify([holder.account, holder.counterparty]);
  const { debit = 0, credit = 0 } = found.get(key) ?? {};
  found.set(key, { ...holder, debit: holder.debit + debit, credit: holder.credit + credit });
}

/** A journal or a whole ledger has both sides of every voucher: beside counterparties VAT and sales. */
export const holdsBothSides = (db: Db, { id, source }: { id: string; source: string }): boolean =>
  source === 'yevmiye' ||
  [CARI_ANA_HESAPLAR, ['191', '391', '60']].every((accounts) => hasLedgerEntries(db, id, accounts));

/** Whether a file tells of a single counterparty. */
export function isCard(db: Db, batchId: string): boolean {
  const { counterpartyName, accountName } = ledgerEntries;
  const who = sql<string>`coalesce(nullif(${counterparty}, ''), nullif(trim(${counterpartyName}), ''),
    nullif(trim(${accountName}), ''), ${accountCode})`;
  const ofBatch = eq(ledgerEntries.batchId, batchId);
  const first = db.select({ accountCode }).from(ledgerEntries).where(ofBatch).limit(1).get();
  if (!first || !isCari(canonicalCode(first.accountCode))) return false;
  return db.selectDistinct({ who }).from(ledgerEntries).where(ofBatch).limit(2).all().length < 2;
}

const parentOf = (code: string): string => {
  const segments = code.split('.');
  return segments.length > 1 ? segments.slice(0, -1).join('.') : anaHesapKodu(code);
};

const isCari = (code: string) => CARI_ANA_HESAPLAR.includes(anaHesapKodu(code));

/** Tells each holder's identity and group alike for two uploads, whether customers have accounts or share one. */
function identities(all: readonly Holder[]) {
  const codes = new Map<string, Set<string>>();
  for (const { account, counterparty } of all) {
    const code = canonicalCode(account);
    const own = canonicalCode(counterparty);
    if (own && own !== code) codes.set(code, (codes.get(code) ?? new Set()).add(own));
  }
  return ({ account, counterparty, name, accountName, debit, credit }: Holder) => {
    const code = canonicalCode(account);
    const isShared = (codes.get(code)?.size ?? 0) > 1;
    return {
      code,
      isShared,
      who: isShared ? `${code} ${canonicalCode(counterparty)}` : code,
      group: isShared ? code : parentOf(code),
      /** By its name and its sums a counterparty is known that has a new code since. */
      named: [
        foldText(name || (isShared ? '' : (accountName ?? ''))),
        anaHesapKodu(code),
        debit,
        credit,
      ].join(' '),
    };
  };
}

const isMost = (some: ReadonlySet<string>, all: ReadonlySet<string>) =>
  [...all].filter((one) => some.has(one)).length * 2 > all.size;

const conditionOf = (holders: readonly Holder[], isWholeAccount: (holder: Holder) => boolean) => {
  const whole = new Set(holders.filter(isWholeAccount).map(({ account }) => account));
  const parts = Map.groupBy(
    holders.filter(({ account }) => !whole.has(account)),
    ({ account }) => account,
  );
  return or(
    whole.size ? inList(accountCode, [...whole]) : undefined,
    ...Array.from(
      parts,
      ([account, of]) =>
        sql`(${accountCode} = ${account} AND ${counterparty} IN (SELECT value FROM json_each(${JSON.stringify(
          of.map((holder) => holder.counterparty),
        )})))`,
    ),
  );
};

/**
 * The lines of an older upload that a newer one replaces on the days that both have. A new edition, which has most of
 * the accounts or counterparties of a group, replaces the group, or an entry that was moved since would count twice;
 * a customer's card replaces that customer alone.
 */
function* replacedLines(
  db: Db,
  older: DatedUpload,
  newer: DatedUpload,
  days: HeldDays,
  isWhole: (upload: DatedUpload) => boolean,
): Steps<SQL | undefined> {
  if (newer.isOwnJournal) return sql`1`;
  const had = yield* holdersOf(db, older.id, days);
  const has = yield* holdersOf(db, newer.id, newer.days);
  const identityOf = identities([...had, ...has]);
  const all = new Set(had.map((holder) => identityOf(holder).who));
  const held = new Set(has.map((holder) => identityOf(holder).who));
  const onDays = (yield* holdersOf(db, newer.id, days)).map(identityOf);
  const recoded = new Set(onDays.flatMap(({ who, named }) => (all.has(who) ? [] : named)));
  for (const { who, named } of had.map(identityOf))
    if (!named.startsWith(' ') && recoded.has(named)) held.add(who);
  const isExtract = isWhole(newer) && !isMost(held, all);
  if (isWhole(newer) && !isExtract) return sql`1`;
  const groups = Map.groupBy(had, (holder) => identityOf(holder).group);
  const renewed = new Set(
    [...groups].flatMap(([group, of]) =>
      isMost(held, new Set(of.map((holder) => identityOf(holder).who))) ? group : [],
    ),
  );
  const replaced = had.filter((holder) => {
    const { code, who, group } = identityOf(holder);
    // The other accounts of single customers' vouchers are there in part only.
    return isExtract ? isCari(code) && held.has(who) : renewed.has(group) || held.has(who);
  });
  return conditionOf(replaced, (holder) => {
    const { isShared, group } = identityOf(holder);
    return !isShared || (!isExtract && renewed.has(group));
  });
}

/** What of single customers' vouchers stands in an older ledger, too, which has all of these accounts. */
function* partlyHeld(
  db: Db,
  newer: DatedUpload,
  older: DatedUpload,
  days: HeldDays,
  isWhole: (upload: DatedUpload) => boolean,
): Steps<SQL | undefined> {
  if (newer.isOwnJournal || !isWhole(newer) || !isWhole(older)) return undefined;
  const had = yield* holdersOf(db, older.id, days);
  const has = yield* holdersOf(db, newer.id, newer.days);
  const identityOf = identities([...had, ...has]);
  const whos = (holders: readonly Holder[]) => new Set(holders.map((holder) => identityOf(holder).who));
  const known = whos(had);
  if (isMost(whos(has), known)) return undefined;
  return conditionOf(
    has.filter((holder) => !isCari(canonicalCode(holder.account)) && known.has(identityOf(holder).who)),
    () => true,
  );
}

function commonDays(a: HeldDays, b: HeldDays): HeldDays | null {
  const { from, to } = commonSpan(a, b);
  return from && to && from <= to ? { from, to } : null;
}

/** The lines of an upload that count elsewhere; `uploads` are all, the one that goes before the others first. */
export function* linesHeldElsewhere(
  db: Db,
  upload: DatedUpload,
  uploads: readonly DatedUpload[],
  isWhole: (upload: DatedUpload) => boolean,
): Steps<SQL | undefined> {
  const place = uploads.indexOf(upload);
  const conditions: SQL[] = [];
  for (const [index, other] of uploads.entries()) {
    const days = other !== upload && commonDays(other.days, upload.days);
    if (!days) continue;
    const lines =
      index < place
        ? yield* replacedLines(db, upload, other, days, isWhole)
        : yield* partlyHeld(db, upload, other, days, isWhole);
    // What was carried into a journal's first day may bear an older one.
    const from = days.from === upload.days.from ? DATE_RANGE.value.from : days.from;
    if (lines) conditions.push(sql`(${between(txDate, from, days.to)} AND (${lines}))`);
  }
  return or(...conditions);
}
