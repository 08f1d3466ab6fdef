// Which entries of a ledger open and close its accounts. A journal marks its own; a file only words them.
import { and, asc, countDistinct, desc, eq, gt, lte, or, type SQL, sql, sum } from 'drizzle-orm';
import { canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import { ruleOf } from '#shared/belge/yevmiye/import-rule.ts';
import {
  holdsEquityAndAssets,
  holdsIncomeAndCosts,
  type JournalLineClass,
} from '#shared/belge/yevmiye/line-class.ts';
import type { Steps } from '#shared/data/steps.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { FORMER_BALANCE } from '#shared/text/carried-balance.ts';
import { FOLDED_MONTH_NAMES } from '#shared/text/dates.ts';
import { foldChars } from '#shared/text/folding.ts';
import { PAYMENT_WORDS } from '#shared/text/payment-words.ts';
import type { Db } from '../../connection.ts';
import { findById } from '../../history/save.ts';
import {
  carriesBalances,
  journalImports,
  journalLines,
  ledgerBatches,
  ledgerEntries,
} from '../../schema/index.ts';
import { inList } from '../conditions.ts';
import { companyYears } from '../sirket/fiscal-years.ts';
import { endDaysOf, hasLedgerEntries, onDays } from './ledger-entries.ts';
import { type Ledger, ledgerParts, uploadsOf } from './ledger-parts.ts';
import { kindOfEntry, ledgersBefore, nameOfEntry, repeatedBalances } from './repeated-balances.ts';
import { settingBalances } from './set-balances.ts';
import { closedBefore, silentTrade } from './silent-trade.ts';

/** "Önceki dönem bakiyesi" opens an account where nothing else is said: it may be paid, too. */
const OPENING = new RegExp(
  String.raw`\b(acilis\w*|devir|devri|devreden\w*|nakli ?yekun|opening balance|(brought|balance) forward)\b|${FORMER_BALANCE.source}`,
);
/** Nothing but how an account stands, and since when. */
const STANDING = `((cari|musteri|hesap|acik|kalan|on|borc\\w*|alacak|baslangic|onceki|gecen|gecmis|eski|toplam|net|sonu|tl|try|balance|b|f|\\d+|${FOLDED_MONTH_NAMES.join('|')}|(bakiye|aktar|yil|donem|ay[id]|tarih|itibar|tutar)\\w*|ay)(\\W+|$))+$`;
/** "Bakiye", "Kasım bakiyesi", "Kalan borç", "Geçen aydan", "2025 yılından aktarılan", "Başlangıç": also what is paid may be called so. */
const BALANCE = new RegExp(
  String.raw`^\W*(?=.*\b(bakiye|baslangic|aktar(im|ma|ilan)\b|(kalan|eski|onceki|gecen) (borc|aydan\b)))${STANDING}`,
);
/** "Kalan", "Toplam borç", "Balance b/f": also what is new may be called so. "Borç" alone mostly is. */
const MAYBE_BALANCE = new RegExp(
  String.raw`^\W*(?=.*\b(kalan|balance|onceki|gecen|gecmis|eski|toplam))${STANDING}`,
);
/** A campaign or a shop may open, too: what its amounts tell decides then. */
const OPENING_VOUCHER = /\bacilis\w*\W*($|\d|fis|kay[di]|bakiye|devir|madde|bilanco|islem)/;
/** A shop's opening is invoiced, too. */
const OPENING_PARTY = /\bacilis\w* (?!fis|kayd|kayit|bakiye|devir|madde)\w+ .*\bfatura/;
/** What changes hands, and isn't carried forward. */
const HANDED_OVER =
  /\b(sirket|isletme|sube|hisse|birlesme|bolunme|temlik|sozlesme|senet|cek|avans|arac|tasinmaz|marka|kdv)\w* devri\b|\bdevir (bedel|ucret|sozlesme|protokol)|\bdevreden (kdv|katma)/;
/** Enough by itself: a ledger without its opening balances doesn't end at zero. */
const CLOSING_VOUCHER = /^\W*kapanis[\W\d]*$|\bkapanis fis/;
/** Also an invoice or a loan may be said to be closed. "Sonraki yıla devir" names only where the balances go. */
const CLOSING =
  /\b(kapanis|kapat|kapama)|^\W*((\d+|sonraki|gelecek|ertesi|yeni|sonu|(yil|donem|bakiye)\w*)\W+)*(devir|devri|devreden|nakil|nakli|aktar(?:im|ma)\w*)(\W+(bakiye\w*|yekun|fisi|kaydi))*\W*$/;
/** Amid a year whoever pays all that he owes closes his account. */
const CLOSING_AMID_YEAR = /\bkapanis/;
/** Whoever pays all that he owes has a voucher of his own, the closing one is everybody's. */
const OWN_ACCOUNT = /\b(cari|hesap|bakiye) (hesap )?kapa/;
const PAYMENT = new RegExp(String.raw`${PAYMENT_WORDS}|\bfatura|\b(borc|kredi|avans)\w* kapa`);
/** "POS", "Elden", "Ziraat Bankası": everybody may have paid on the last day. "Yıl sonu virmanı" closes. */
const PAID_WITH =
  /\b(pos\b|kart(i|la|tan)?\b|nakit|elden\b|kasa(ya|dan)?\b|banka|dekont|makbuz|mail order)|^\W*virman\W*$/;

/** The conditions under which an entry belongs to an opening or to a closing voucher. */
export interface CarriedVouchers {
  opening: SQL;
  closing: SQL;
  /** The days of the openings. */
  openingDays: readonly string[];
  /** Those amid a year on which only the accounts that move afterwards were carried forward. */
  carriedDays: readonly string[];
  /** Most who move after these openings aren't in them: they may only be worded alike. */
  namesFew: boolean;
  /** Accounts that don't move afterwards were carried forward amid a year, too: whoever isn't named had no balance. */
  namesIdle: boolean;
  /** The codes of those who move in a ledger that begins so, or in one of customers that begins with an opening voucher. */
  movers: ReadonlySet<string>;
}

const NAMES_NOBODY = { namesFew: false, namesIdle: false, movers: new Set<string>() };

const { accountCode, counterpartyCode, txDate, description, documentNo } = ledgerEntries;

/** Entries are written once with their batch, so what was found out about it holds as long as its years do. */
const known = new WeakMap<Db, Map<string, CarriedVouchers>>();

export function* carriedVouchersInSteps(db: Db, ledger: Ledger): Steps<CarriedVouchers> {
  const found: CarriedVouchers[] = [];
  for (const { batchId } of uploadsOf(ledger)) {
    const { opening, closing, ...days } = yield* vouchersOf(db, batchId);
    found.push({
      ...days,
      opening: sql`(${ledgerEntries.batchId} = ${batchId} AND ${opening})`,
      closing: sql`(${ledgerEntries.batchId} = ${batchId} AND ${closing})`,
    });
  }
  return {
    opening: or(...found.map(({ opening }) => opening)) ?? sql`0`,
    closing: or(...found.map(({ closing }) => closing)) ?? sql`0`,
    openingDays: [...new Set(found.flatMap((vouchers) => vouchers.openingDays))].sort(),
    carriedDays: [...new Set(found.flatMap((vouchers) => vouchers.carriedDays))].sort(),
    namesFew: found.some(({ namesFew }) => namesFew),
    namesIdle: found.some(({ namesIdle }) => namesIdle),
    movers: new Set(found.flatMap(({ movers }) => [...movers])),
  };
}

function* vouchersOf(db: Db, batchId: string): Steps<CarriedVouchers> {
  const ofDb = known.get(db) ?? new Map<string, CarriedVouchers>();
  known.set(db, ofDb);
  const batch = findById({ db }, ledgerBatches, batchId);
  const days = daysOfVouchers(db, batchId, batch);
  const key = JSON.stringify([batchId, days]);
  const vouchers = ofDb.get(key) ?? (yield* findVouchers(db, batchId, batch, days));
  ofDb.set(key, vouchers);
  return vouchers;
}

/** On which days a ledger may open and close its accounts: at its ends, and at each turn of a fiscal year. */
interface VoucherDays {
  first: string;
  openings: readonly string[];
  closings: readonly string[];
  /** Those of them that end a fiscal year. */
  yearEnds: readonly string[];
  /** The trial balance of the day before: it tells which lines without a word open their account. */
  closedId?: string;
  /** The ledgers that begin before: what they leave is repeated on the first day, under whatever name. */
  before: readonly string[];
}

function daysOfVouchers(db: Db, batchId: string, batch: Batch | undefined): VoucherDays {
  const { companyId = null, periodStart, periodEnd, journalImportId } = batch ?? {};
  // What a journal has carried in may be older than its period.
  const { first, last } =
    periodStart && periodEnd && !journalImportId
      ? { first: periodStart, last: periodEnd }
      : endDaysOf(db, batchId);
  const openings = new Set([first]);
  const yearEnds = new Set<string>();
  if (!first || !last) return { first, openings: [], closings: [], yearEnds: [], before: [] };
  const years = companyYears(db, companyId);
  for (let { endDate } = years.fiscalYearAt(first); endDate < last; ) {
    yearEnds.add(endDate);
    openings.add(addDays(endDate, 1));
    ({ endDate } = years.fiscalYearAt(addDays(endDate, 1)));
  }
  if (years.fiscalYearAt(last).endDate === last) yearEnds.add(last);
  const closings = [...new Set([...yearEnds, last])].sort();
  const closedId = companyId && !journalImportId ? closedBefore(db, companyId, first) : undefined;
  const before = journalImportId ? [] : ledgersBefore(db, batchId, first);
  return { first, openings: [...openings], closings, yearEnds: [...yearEnds], closedId, before };
}

type Batch = Pick<
  typeof ledgerBatches.$inferSelect,
  'journalImportId' | 'companyId' | 'periodStart' | 'periodEnd'
>;

function* findVouchers(
  db: Db,
  batchId: string,
  batch: Batch | undefined,
  days: VoucherDays,
): Steps<CarriedVouchers> {
  const journal = batch?.journalImportId
    ? findById({ db }, journalImports, batch.journalImportId)
    : undefined;
  const { openingValues = [], closingValues = [] } = journal ? ruleOf(journal) : {};
  const markedOpening = markedEntries(db, journal?.id, 'acilis');
  const markedClosing = markedEntries(db, journal?.id, 'kapanis');
  // Of a journal whose voucher types aren't mapped no line is marked.
  if (openingValues.length && closingValues.length)
    return {
      opening: markedOpening.entries,
      closing: markedClosing.entries,
      openingDays: markedOpening.days,
      carriedDays: [],
      ...NAMES_NOBODY,
    };
  const { opening, closing, openingDays, carriedDays, ...named } = yield* wordedVouchers(db, batchId, days, {
    opensYear: companyYears(db, batch?.companyId ?? null).fiscalYearAt(days.first).startDate === days.first,
    isJournal: Boolean(journal),
  });
  return {
    opening: openingValues.length ? markedOpening.entries : sql`(${markedOpening.entries} OR ${opening})`,
    closing: closingValues.length ? markedClosing.entries : sql`(${markedClosing.entries} OR ${closing})`,
    openingDays: openingValues.length ? markedOpening.days : [...markedOpening.days, ...openingDays],
    carriedDays: openingValues.length ? [] : carriedDays,
    ...named,
  };
}

/** An entry has the day and the row of its journal line. Only those of the few marked days are looked up. */
function markedEntries(
  db: Db,
  importId: string | undefined,
  lineClass: JournalLineClass,
): { entries: SQL; days: string[] } {
  if (!importId) return { entries: sql`0`, days: [] };
  const lines = and(
    eq(journalLines.importId, importId),
    eq(journalLines.lineClass, lineClass),
    carriesBalances(journalLines.lineClass),
  );
  const days = db
    .selectDistinct({ day: journalLines.txDate })
    .from(journalLines)
    .where(lines)
    .all()
    .map(({ day }) => day);
  const entries = sql`(${inList(txDate, days)} AND EXISTS (SELECT 1 FROM ${journalLines}
    WHERE ${lines} AND ${journalLines.txDate} = ${txDate} AND ${journalLines.rowNo} = ${ledgerEntries.rowNo}))`;
  return { entries, days };
}

/** What entries of one day say of their voucher. */
interface Wording {
  day: string;
  /** Its description without the name of the account. */
  name: string;
  description: string;
  documentNo: string;
  texts: readonly string[];
  /** Without the name of the account: "Kartal Yapı" and "Çekirdek Gıda" are no payments. */
  unnamed: readonly string[];
}

const says = (pattern: RegExp) => (wording: Wording) => wording.texts.some((text) => pattern.test(text));
const saysPaid = (pattern: RegExp) => (wording: Wording) =>
  wording.unnamed.some((text) => pattern.test(text));
const saysNothing = ({ texts }: Wording) => !texts.some((text) => text.trim());

/** An opening or closing is told by the description or by the voucher's number. */
function* wordedVouchers(
  db: Db,
  batchId: string,
  { first, openings, closings, yearEnds, closedId, before }: VoucherDays,
  { opensYear, isJournal }: { opensYear: boolean; isJournal: boolean },
): Steps<CarriedVouchers> {
  const days = [...openings, ...closings];
  const wordings: Wording[] = [];
  const seen = new Set<string>();
  for (const part of ledgerParts(db, batchId)) {
    const found = db
      .selectDistinct({
        day: txDate,
        description: sql<string>`coalesce(${description}, '')`,
        documentNo: sql<string>`coalesce(${documentNo}, '')`,
        name: nameOfEntry,
      })
      .from(ledgerEntries)
      .where(and(part, inList(txDate, days)))
      .all();
    for (const wording of found) {
      const key = [wording.day, wording.description, wording.documentNo].join(SEPARATOR);
      if (seen.has(key)) continue;
      seen.add(key);
      wordings.push({
        ...wording,
        texts: [wording.description, wording.documentNo].map(foldChars),
        unnamed: [wording.name, wording.documentNo].map(foldChars),
      });
    }
    yield;
  }
  const worded = wordings.filter(
    (wording) =>
      openings.includes(wording.day) &&
      (says(OPENING)(wording) || (says(BALANCE)(wording) && !isPaid(db, batchId, wording))),
  );
  const transferred = opensYear
    ? new Set()
    : transfersOf(
        db,
        batchId,
        worded.filter(({ day }) => day === first),
      );
  const opening = worded.filter((wording) => !transferred.has(wording));
  const isUntold = !isJournal && !opening.some(({ day }) => day === first);
  const isOpening = isUntold ? settingBalances(db, batchId, first) : () => false;
  // Among entries without any word each tells by itself whether it was traded.
  const untold = wordings.filter(
    (wording) => wording.day === first && !saysNothing(wording) && isOpening(wording),
  );
  opening.push(...untold);
  const others = wordings.filter(
    (wording) => wording.day === first && !worded.includes(wording) && !untold.includes(wording),
  );
  const repeated = others.length
    ? yield* repeatedBalances(db, {
        batchId,
        day: first,
        ledgers: before,
        namesBalance: (name) => MAYBE_BALANCE.test(foldChars(name)),
        vouchersOf: (id) => vouchersOf(db, id),
      })
    : new Set<string>();
  opening.push(...others.filter(({ name, documentNo: no }) => repeated.has(kindOfEntry(name, no))));
  // Nothing is traded on a year's first day; on another one only what stands beside worded entries is carried.
  const tellsNothing = others.find(saysNothing);
  const opensSilently = tellsNothing && !isJournal && (opensYear || isWorded(db, batchId));
  const traded = opensSilently && opensYear ? yield* silentTrade(db, batchId, first, closedId) : undefined;
  if (opensSilently && !traded?.isAll) opening.push(tellsNothing);
  const carried = entriesOf(opening);
  const hasVoucher = untold.length > 0 || opening.some(says(OPENING_VOUCHER));
  const isForward = opening.some(({ day }) => day === first) && !hasVoucher;
  const isOfCustomers = hasVoucher && !isJournal && !hasLedgerEntries(db, batchId, ['6']);
  const named = isForward || isOfCustomers ? namedBy(db, batchId, carried) : NAMES_NOBODY;
  const isCarried = isForward && (!opensYear || (yield* namesMoversAsBefore(db, named, before)));
  const closing: Wording[] = [];
  for (const day of closings)
    closing.push(
      ...(yield* closingOf(
        db,
        batchId,
        day,
        wordings.filter((wording) => wording.day === day),
        yearEnds.includes(day),
      )),
    );
  return {
    opening: traded?.rows.length
      ? sql`(${carried} AND NOT ${inList(ledgerEntries.rowNo, traded.rows)})`
      : carried,
    closing: entriesOf(closing),
    openingDays: [...new Set(opening.map(({ day }) => day))],
    carriedDays: isCarried ? [first] : [],
    ...(isCarried ? named : { ...NAMES_NOBODY, ...(isOfCustomers && { movers: named.movers }) }),
  };
}

/** Payments alone lie against the side on which customers and suppliers owe or are owed. */
function isPaid(db: Db, batchId: string, wording: Wording): boolean {
  const sides = db
    .selectDistinct({
      isOwn: sql<number>`(${accountCode} GLOB '[12]*') = (${ledgerEntries.debitMinor} > ${ledgerEntries.creditMinor})`,
    })
    .from(ledgerEntries)
    .where(and(eq(ledgerEntries.batchId, batchId), entriesOf([wording]), sql`${accountCode} GLOB '[1-4]2*'`))
    .all();
  return sides.length > 0 && !sides.some(({ isOwn }) => isOwn);
}

/** Some programs print only the accounts that move, also in a new year's first month: the others go on. */
function* namesMoversAsBefore(db: Db, { namesIdle }: Named, [last]: readonly string[]): Steps<boolean> {
  return !namesIdle && last !== undefined && !(yield* vouchersOf(db, last)).namesIdle;
}

type Named = Pick<CarriedVouchers, 'namesFew' | 'namesIdle' | 'movers'>;

function namedBy(db: Db, batchId: string, opening: SQL): Named {
  const holder = sql<string>`coalesce(nullif(trim(${counterpartyCode}), ''), ${accountCode})`;
  const holders = db
    .select({ holder, opens: sql<number>`max((${opening}) <> 0)`, moves: sql<number>`max((${opening}) = 0)` })
    .from(ledgerEntries)
    .where(eq(ledgerEntries.batchId, batchId))
    .groupBy(holder)
    .all();
  const movers = holders.filter(({ moves }) => moves);
  return {
    namesFew: holders.filter(({ opens }) => opens).length * 2 < holders.length,
    namesIdle: movers.length < holders.length,
    movers: new Set(movers.map((one) => canonicalCode(one.holder))),
  };
}

/**
 * Amid a year a claim or a part of a business may change hands, too ("Bölünme devri"): such a voucher only moves between
 * accounts what stands there. Balances that are carried forward even out where equity is among them alone.
 */
function transfersOf(db: Db, batchId: string, worded: readonly Wording[]): Set<Wording> {
  return new Set(
    worded.filter((wording) => {
      if (says(OPENING_PARTY)(wording)) return true;
      if (says(OPENING_VOUCHER)(wording)) return false;
      if (says(HANDED_OVER)(wording)) return true;
      const ofVoucher = wording.documentNo.trim()
        ? eq(documentNo, wording.documentNo)
        : eq(description, wording.description);
      const accounts = db
        .select({ accountCode, net: sum(sql`${ledgerEntries.debitMinor} - ${ledgerEntries.creditMinor}`) })
        .from(ledgerEntries)
        .where(and(eq(ledgerEntries.batchId, batchId), onDays(batchId, eq(txDate, wording.day)), ofVoucher))
        .groupBy(accountCode)
        .all();
      const rest = accounts.reduce((total, { net }) => total + Number(net), 0);
      const codes = accounts.map((account) => account.accountCode);
      return accounts.length > 1 && !rest && !holdsEquityAndAssets(codes) && !holdsIncomeAndCosts(codes);
    }),
  );
}

const SAMPLE_ROWS = 500;

/** Whether a ledger has descriptions or numbers at all. */
const isWorded = (db: Db, batchId: string): boolean =>
  db
    .select({ description, documentNo })
    .from(ledgerEntries)
    .where(eq(ledgerEntries.batchId, batchId))
    .orderBy(asc(ledgerEntries.rowNo))
    .limit(SAMPLE_ROWS)
    .all()
    .some((entry) => entry.description?.trim() || entry.documentNo?.trim());

const SEPARATOR = '\n';
const wordingOfEntry = sql`(coalesce(${description}, '') || ${SEPARATOR} || coalesce(${documentNo}, ''))`;

const entriesOf = (wordings: readonly Wording[]): SQL =>
  or(
    ...Array.from(
      Map.groupBy(wordings, ({ day }) => day),
      ([day, ofDay]) =>
        sql`(${txDate} = ${day} AND ${wordingOfEntry} IN (SELECT value FROM json_each(${JSON.stringify(
          ofDay.map((wording) => wording.description + SEPARATOR + wording.documentNo),
        )})))`,
    ),
  ) ?? sql`0`;

function* closingOf(
  db: Db,
  batchId: string,
  day: string,
  wordings: readonly Wording[],
  endsYear: boolean,
): Steps<readonly Wording[]> {
  const vouchers = wordings.filter(says(CLOSING_VOUCHER));
  const unpaid = wordings.filter((wording) => !saysPaid(PAYMENT)(wording));
  const closings = unpaid.filter(says(endsYear ? CLOSING : CLOSING_AMID_YEAR));
  const ofOne = closings.some(says(OWN_ACCOUNT)) ? vouchersOfOne(db, batchId, day) : new Set();
  const worded = closings.filter((wording) => !says(OWN_ACCOUNT)(wording) || !ofOne.has(voucherOf(wording)));
  const mayClose = endsYear ? unpaid.length : worded.length;
  if (vouchers.length || !mayClose || !(yield* endsAtZero(db, batchId, day))) return vouchers;
  const largest = endsYear ? largestVoucher(db, batchId, day) : null;
  const ofAll = unpaid.filter(
    (wording) => voucherOf(wording) === largest && !worded.includes(wording) && !saysPaid(PAID_WITH)(wording),
  );
  // VAT accounts and advances may be closed on the same day; nothing follows the closing voucher.
  const found = [...worded, ...ofAll];
  const followed = found.length > 1 ? yield* followedWordings(db, batchId, day, found) : new Set();
  const last = (some: readonly Wording[]) => some.filter((wording) => !followed.has(keyOf(wording)));
  return [last(worded), last(ofAll), worded].find(({ length }) => length > 0) ?? [];
}

/** Two accounts may have been set off against each other. */
const LEAST_CLOSED = 3;

/** The day's voucher that moves most accounts: where all end at zero, it closes the year, whatever it is called. */
function largestVoucher(db: Db, batchId: string, day: string): string | null {
  const voucher = sql<string>`coalesce(nullif(trim(${documentNo}), ''), ${description}, '')`;
  const accounts = countDistinct(accountCode);
  const largest = db
    .select({ voucher, accounts })
    .from(ledgerEntries)
    .where(and(eq(ledgerEntries.batchId, batchId), onDays(batchId, eq(txDate, day))))
    .groupBy(voucher)
    .orderBy(desc(accounts))
    .limit(1)
    .get();
  return largest && largest.accounts >= LEAST_CLOSED ? largest.voucher : null;
}

const voucherOf = (entry: { documentNo: string | null; description: string | null }): string =>
  entry.documentNo?.trim() ? entry.documentNo : (entry.description ?? '');

/** The day's vouchers that move a single account. */
function vouchersOfOne(db: Db, batchId: string, day: string): Set<string> {
  const entries = db
    .selectDistinct({ documentNo, description, accountCode })
    .from(ledgerEntries)
    .where(and(eq(ledgerEntries.batchId, batchId), onDays(batchId, eq(txDate, day))))
    .all();
  const vouchers = Map.groupBy(entries, voucherOf);
  return new Set(
    [...vouchers].flatMap(([voucher, of]) =>
      new Set(of.map((entry) => entry.accountCode)).size === 1 ? voucher : [],
    ),
  );
}

/** Other letters make no other voucher. */
const keyOf = ({ texts }: Wording): string => texts.join(SEPARATOR);

const ACCOUNTS_AT_ONCE = 1000;

/** Those after which an account has another entry on the day. */
function* followedWordings(
  db: Db,
  batchId: string,
  day: string,
  worded: readonly Wording[],
): Steps<Set<string>> {
  const ofDay = and(eq(ledgerEntries.batchId, batchId), onDays(batchId, eq(txDate, day)));
  const accountsAfter = (last: string) =>
    db
      .selectDistinct({ accountCode })
      .from(ledgerEntries)
      .where(and(ofDay, entriesOf(worded), gt(accountCode, last)))
      .orderBy(asc(accountCode))
      .limit(ACCOUNTS_AT_ONCE)
      .all()
      .map((entry) => entry.accountCode);
  const keys = new Map(
    worded.map((wording) => [wording.description + SEPARATOR + wording.documentNo, keyOf(wording)]),
  );
  const followed = new Set<string>();
  for (let accounts = accountsAfter(''); accounts.length; accounts = accountsAfter(accounts.at(-1) ?? '')) {
    const entries = db
      .select({ accountCode, wording: sql<string>`${wordingOfEntry}`, rowNo: ledgerEntries.rowNo })
      .from(ledgerEntries)
      .where(and(ofDay, inList(accountCode, accounts)))
      .all()
      .map((entry) => ({ ...entry, key: keys.get(entry.wording) }));
    const last = new Map<string, (typeof entries)[number]>();
    for (const entry of entries)
      if (entry.rowNo >= (last.get(entry.accountCode)?.rowNo ?? 0)) last.set(entry.accountCode, entry);
    for (const entry of entries) {
      if (entry.key !== undefined && last.get(entry.accountCode)?.key !== entry.key) followed.add(entry.key);
    }
    yield;
  }
  return followed;
}

function* endsAtZero(db: Db, batchId: string, day: string): Steps<boolean> {
  const net = sql<number>`sum(${ledgerEntries.debitMinor} - ${ledgerEntries.creditMinor})`;
  const open = new Map<string, number>();
  for (const part of ledgerParts(db, batchId)) {
    // Only a part's first and last account may go on in another.
    const nets = db
      .select({ accountCode, net })
      .from(ledgerEntries)
      .where(and(part, lte(txDate, day)))
      .groupBy(accountCode)
      .having(sql`${net} <> 0`)
      .limit(3)
      .all();
    for (const account of nets) {
      const rest = (open.get(account.accountCode) ?? 0) + account.net;
      if (rest) open.set(account.accountCode, rest);
      else open.delete(account.accountCode);
    }
    if (nets.length > 2 || open.size > 1) return false;
    yield;
  }
  return open.size === 0;
}
