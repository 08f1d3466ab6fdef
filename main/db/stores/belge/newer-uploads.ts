// Which lines of a ledger newer uploads hold as well, so that they count once.
import { and, between, eq, max, not, or, type SQL, sql } from 'drizzle-orm';
import { anaHesapKodu, canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import { CARI_ANA_HESAPLAR } from '#shared/belge/muavin/cari-accounts.ts';
import type { Steps } from '#shared/data/steps.ts';
import { addDays, DATE_RANGE } from '#shared/dates/iso-date.ts';
import { monthOf } from '#shared/dates/months.ts';
import { commonSpan } from '#shared/dates/span.ts';
import { foldText } from '#shared/text/folding.ts';
import type { Db } from '../../connection.ts';
import { ledgerBatches, ledgerEntries } from '../../schema/index.ts';
import { inList } from '../conditions.ts';
import { total } from '../totals.ts';
import { carriedVouchersInSteps } from './carried-vouchers.ts';
import type { LedgerBatchRow } from './ledger-batches.ts';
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

type LoadedLedger = Pick<
  LedgerBatchRow,
  'id' | 'source' | 'currency' | 'totalDebitMinor' | 'totalCreditMinor'
>;

/** Cash, cheques and banks. */
const MONEY = '10';

/** Entries are written once with their batch. */
const evenLedgers = new WeakMap<Db, Map<string, boolean>>();

/**
 * Whether on each day as much is debited as credited, and some day moves money from one class of the chart of accounts to
 * another. What the accounts begin with stands on the first day: only accounts that move may be printed.
 */
function evensOutDaily(db: Db, batchId: string): boolean {
  const ofDb = evenLedgers.get(db) ?? new Map<string, boolean>();
  evenLedgers.set(db, ofDb);
  const before = ofDb.get(batchId);
  if (before !== undefined) return before;
  const accountClass = sql`substr(${accountCode}, 1, 1)`;
  const sums = db
    .select({ txDate, debit: total(ledgerEntries.debitMinor), credit: total(ledgerEntries.creditMinor) })
    .from(ledgerEntries)
    .where(eq(ledgerEntries.batchId, batchId))
    .groupBy(txDate, accountClass)
    .orderBy(txDate)
    .all();
  const days = [...Map.groupBy(sums, (sum) => sum.txDate).values()].map((classes) => {
    const nets = classes.map(({ debit, credit }) => debit - credit);
    return { isEven: nets.reduce((all, net) => all + net, 0) === 0, moves: nets.some(Boolean) };
  });
  const isEven = days.slice(1).every((day) => day.isEven) && days.some((day) => day.isEven && day.moves);
  ofDb.set(batchId, isEven);
  return isEven;
}

/**
 * A journal or a whole ledger has both sides of every voucher: beside counterparties VAT, sales or costs, or money and each day
 * as much debit as credit. Sales bear no amount in another currency, so there beside counterparties money alone tells.
 */
export function holdsBothSides(db: Db, ledger: LoadedLedger): boolean {
  const { id, source, currency, totalDebitMinor, totalCreditMinor } = ledger;
  const isToldByMoney = currency !== 'TRY' || totalDebitMinor === totalCreditMinor;
  const others = ['191', '391', '60', '7', ...(isToldByMoney ? [MONEY] : [])];
  return (
    source === 'yevmiye' ||
    [CARI_ANA_HESAPLAR, others].every((accounts) => hasLedgerEntries(db, id, accounts)) ||
    (hasLedgerEntries(db, id, [MONEY]) && evensOutDaily(db, id))
  );
}

/** Whether an opening in it leaves nobody out: one without counterparties has to name all other accounts. */
export const opensWholeBooks = (db: Db, ledger: LoadedLedger): boolean =>
  holdsBothSides(db, ledger) &&
  (ledger.totalDebitMinor === ledger.totalCreditMinor || hasLedgerEntries(db, ledger.id, CARI_ANA_HESAPLAR));

/** A file that names several currencies is read once for each of them. */
function readingsOf(db: Db, batchId: string): string[] {
  const { id, fileId } = ledgerBatches;
  const file = db.select({ fileId }).from(ledgerBatches).where(eq(id, batchId)).get()?.fileId;
  const readings = file ? db.select({ id }).from(ledgerBatches).where(eq(fileId, file)).all() : [];
  return readings.length ? readings.map((reading) => reading.id) : [batchId];
}

/** Whether a file tells of a single counterparty. In one of its currencies a month may have moved no other. */
export function isCard(db: Db, batchId: string): boolean {
  const { counterpartyName, accountName } = ledgerEntries;
  const who = sql<string>`coalesce(nullif(${counterparty}, ''), nullif(trim(${counterpartyName}), ''),
    nullif(trim(${accountName}), ''), ${accountCode})`;
  const ofBatch = eq(ledgerEntries.batchId, batchId);
  const first = db.select({ accountCode }).from(ledgerEntries).where(ofBatch).limit(1).get();
  if (!first || !isCari(canonicalCode(first.accountCode))) return false;
  const ofFile = inList(ledgerEntries.batchId, readingsOf(db, batchId));
  return db.selectDistinct({ who }).from(ledgerEntries).where(ofFile).limit(2).all().length < 2;
}

export const parentOf = (code: string): string => {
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

const commonDays = (a: HeldDays, b: HeldDays): HeldDays | null => {
  const { from, to } = commonSpan(a, b);
  return from && to && from <= to ? { from, to } : null;
};

/**
 * The days that a newer upload holds as well. Some programs date what a month begins with on the last day before it: of that
 * day the file has nothing else, and the older one's movements still count.
 */
function* daysHeldBy(db: Db, newer: DatedUpload, older: DatedUpload): Steps<HeldDays | null> {
  const days = commonDays(older.days, newer.days);
  const { from } = newer.days;
  const next = addDays(from, 1);
  if (newer.isOwnJournal || days?.from !== from || monthOf(next) === monthOf(from)) return days;
  const { opening, openingDays } = yield* carriedVouchersInSteps(db, newer.id);
  if (!openingDays.includes(from)) return days;
  if ((yield* carriedVouchersInSteps(db, older.id)).openingDays.includes(from)) return days;
  const moved = db
    .select({ txDate })
    .from(ledgerEntries)
    .where(and(eq(ledgerEntries.batchId, newer.id), eq(txDate, from), not(opening)))
    .limit(1)
    .get();
  return moved ? days : commonDays(days, { ...days, from: next });
}

type IsWhole = (upload: DatedUpload) => boolean;

/** What a newer upload is to all older ones together. */
interface Newer {
  upload: DatedUpload;
  identityOf: ReturnType<typeof identities>;
  /** Whom it has itself. */
  held: ReadonlySet<string>;
  known: ReadonlySet<string>;
  /** The groups of which it is a new edition. */
  renewed: ReadonlySet<string>;
  /** "butun": a new edition of the whole ledger. "alinti": whole vouchers of some counterparties. */
  kind: 'butun' | 'alinti' | 'grup';
}

/**
 * A new edition has most of the accounts or counterparties that the older uploads have in a group on its days. It
 * replaces the group, or an entry that was moved since would count twice; a customer's card replaces him alone.
 */
function* judged(
  db: Db,
  upload: DatedUpload,
  olders: ReadonlyMap<DatedUpload, HeldDays>,
  isWhole: IsWhole,
): Steps<Newer> {
  const has = yield* holdersOf(db, upload.id, upload.days);
  const had: (readonly [readonly Holder[], HeldDays])[] = [];
  for (const [older, days] of olders) had.push([yield* holdersOf(db, older.id, days), days]);
  const identityOf = identities([...has, ...had.flatMap(([holders]) => holders)]);
  const held = new Set(has.map((holder) => identityOf(holder).who));
  const groups = new Map<string, Set<string>>();
  for (const [holders, days] of had) {
    const own = holders.map(identityOf);
    for (const { who, group } of own) groups.set(group, (groups.get(group) ?? new Set()).add(who));
    const codes = new Set(own.map(({ who }) => who));
    const onDays = (yield* holdersOf(db, upload.id, days)).map(identityOf);
    const recoded = new Set(onDays.flatMap(({ who, named }) => (codes.has(who) ? [] : named)));
    for (const { who, named } of own) if (!named.startsWith(' ') && recoded.has(named)) held.add(who);
  }
  const known = new Set([...groups.values()].flatMap((group) => [...group]));
  const renewed = new Set([...groups].flatMap(([group, whos]) => (isMost(held, whos) ? group : [])));
  const kind = !isWhole(upload) ? 'grup' : isMost(held, known) ? 'butun' : 'alinti';
  return { upload, identityOf, held, known, renewed, kind };
}

/** The lines of an older upload that a newer one replaces on the days that both have. */
function* replacedLines(
  db: Db,
  older: DatedUpload,
  { identityOf, held, renewed, kind }: Newer,
  days: HeldDays,
): Steps<SQL | undefined> {
  if (kind === 'butun') return sql`1`;
  const isRenewed = (group: string) => kind === 'grup' && renewed.has(group);
  const replaced = (yield* holdersOf(db, older.id, days)).filter((holder) => {
    const { code, who, group } = identityOf(holder);
    // The other accounts of single customers' vouchers are there in part only.
    return isRenewed(group) || (held.has(who) && (kind === 'grup' || isCari(code)));
  });
  return conditionOf(replaced, (holder) => {
    const { isShared, group } = identityOf(holder);
    return !isShared || isRenewed(group);
  });
}

/** A list of movements tells nothing of what its accounts were opened with on its first day. */
function* openingsKept(
  db: Db,
  older: DatedUpload,
  { upload, kind }: Newer,
  days: HeldDays,
): Steps<SQL | undefined> {
  if (kind === 'butun' || days.from !== upload.days.from) return undefined;
  const { opening, openingDays } = yield* carriedVouchersInSteps(db, older.id);
  if (!openingDays.includes(days.from)) return undefined;
  const own = yield* carriedVouchersInSteps(db, upload.id);
  return own.openingDays.includes(days.from) ? undefined : and(opening, eq(txDate, days.from));
}

/** What of single customers' vouchers stands in an older ledger, too, which has all of these accounts. */
function* partlyHeld(db: Db, { upload, identityOf, known, kind }: Newer): Steps<SQL | undefined> {
  if (kind !== 'alinti') return undefined;
  const others = (yield* holdersOf(db, upload.id, upload.days)).filter(
    (holder) => !isCari(canonicalCode(holder.account)) && known.has(identityOf(holder).who),
  );
  return conditionOf(others, () => true);
}

type Elsewhere = ReadonlyMap<string, SQL | undefined>;
const KEPT_ANSWERS = 8;
const answers = new WeakMap<Db, Map<string, Elsewhere>>();

/**
 * The lines of each upload that count elsewhere. The one that goes before the others stands first; `basis` changes with
 * whatever decides between them.
 */
export function* linesHeldElsewhere(
  db: Db,
  uploads: readonly DatedUpload[],
  basis: string,
  isWhole: IsWhole,
): Steps<Elsewhere> {
  const ofDb = answers.get(db) ?? new Map<string, Elsewhere>();
  answers.set(db, ofDb);
  const before = ofDb.get(basis);
  if (before) return before;
  const conditions = new Map<string, SQL[]>(uploads.map(({ id }) => [id, []]));
  for (const [place, newer] of uploads.entries()) {
    const shared = new Map<DatedUpload, HeldDays>();
    for (const older of uploads.slice(place + 1)) {
      const days = yield* daysHeldBy(db, newer, older);
      if (days) shared.set(older, days);
    }
    if (!shared.size) continue;
    const own = newer.isOwnJournal ? null : yield* judged(db, newer, shared, isWhole);
    const part = own && (yield* partlyHeld(db, own));
    if (part) conditions.get(newer.id)?.push(part);
    for (const [older, days] of shared) {
      const lines = own ? yield* replacedLines(db, older, own, days) : sql`1`;
      const kept = own && lines && (yield* openingsKept(db, older, own, days));
      // What was carried into a journal's first day may bear an older one.
      const from = days.from === older.days.from ? DATE_RANGE.value.from : days.from;
      const replaced = kept ? and(lines, not(kept)) : lines;
      if (replaced)
        conditions.get(older.id)?.push(sql`(${between(txDate, from, days.to)} AND (${replaced}))`);
    }
  }
  const found = new Map(Array.from(conditions, ([id, of]) => [id, or(...of)]));
  for (const oldest of ofDb.keys()) if (ofDb.size >= KEPT_ANSWERS) ofDb.delete(oldest);
  ofDb.set(basis, found);
  return found;
}
