// The trial balance that a source's voucher lines come to, with every parent level. Amounts are in kuruş.
import { z } from 'zod';
import { accountAncestors, canonicalCode, DIRECT } from '../../analiz/accounts/account-code.ts';
import {
  CARRIED_RESULT,
  type CarriedLine,
  RESULT_ACCOUNTS,
  VAT_ACCOUNTS,
} from '../../analiz/accounts/carried.ts';
import { withNamesAbove } from '../../belge/taninma/mizan/names-above.ts';
import type { HeldBooks } from '../../belge/taninma/outcome.ts';
import { formatDateTR } from '../../text/dates.ts';
import { formatInteger, formatMoneyMinor } from '../../text/display.ts';
import { addTo, type JournalTally, noSums, type Sums } from './tally.ts';

/**
 * Parents and leaves share this shape, so adding up all lines would count amounts more than once;
 * only leaves add up. Totals are opening plus period and may be negative, while a balance stands
 * on one side and never falls below 0.
 */
export const derivedLineSchema = z.object({
  rowNo: z.int(),
  accountCode: z.string(),
  accountName: z.string(),
  level: z.int(),
  isLeaf: z.boolean(),
  /** Holds what was posted on an account that also has sub-accounts. */
  isDirect: z.boolean(),
  openingDebitMinor: z.int(),
  openingCreditMinor: z.int(),
  periodDebitMinor: z.int(),
  periodCreditMinor: z.int(),
  debitTotalMinor: z.int(),
  creditTotalMinor: z.int(),
  debitBalanceMinor: z.int(),
  creditBalanceMinor: z.int(),
  entryCount: z.int(),
});
export type DerivedLine = z.output<typeof derivedLineSchema>;

/**
 * `accounts` counts leaves, and `countedLines` adds up their entries, in which a carried balance
 * is one.
 */
export const derivationStatsSchema = z.object({
  readLines: z.int(),
  /** Those that enter the trial balance. */
  countedLines: z.int(),
  invalidLines: z.int(),
  openingLines: z.int(),
  closingLines: z.int(),
  vouchers: z.int(),
  accounts: z.int(),
});

export interface DerivedTrialBalance
  extends Pick<HeldBooks, 'opening' | 'movedFrom' | 'lacksIncome' | 'months'> {
  lines: DerivedLine[];
  /** Of the leaves. */
  totals: Record<'debitTotal' | 'creditTotal' | 'debitBalance' | 'creditBalance', number>;
  stats: z.output<typeof derivationStatsSchema>;
  warnings: string[];
}

/** Code and name. */
export type ChartAccount = readonly [code: string, name: string | null];

type Bucket = Record<'opening' | 'period', Sums>;

export const NO_CLOSING_TYPE =
  'Eşlemede kapanış fişi türü yazılı değil. Dönemin kapanış fişleri kesildiyse gelir tablosu hesapları sıfır görünür; Keşif ve eşleme adımında fiş türü sütununu, açılış ve kapanış fişlerinin değerlerini eşleyin.';

/**
 * Told when closing types are mapped and left out, yet income still comes to zero.
 */
const CLOSED_INCOME =
  'Gelir tablosu hesapları yıl sonunda kapanmış ve kapanış fişi ötekilerden ayırt edilemedi: gelir ve giderler sıfır görünür, kâr eksiktir. Kapanışı programda ayrı bir fişle yapın ya da türünü Keşif ve eşleme adımındaki kapanış fişi değerlerine yazın.';

export const NO_OPENING_TYPE =
  'Eşlemede açılış fişi türü yazılı değil. Önceki yılların fişleri devir olarak mizana katıldı; aralarında açılış fişi varsa bakiyeler iki kez sayılmıştır. Keşif ve eşleme adımında açılış fişi türlerini de yazın.';

/**
 * Shorter levels above a code count only where a dot follows them in it, as 1 does in 1.20.
 */
const MAIN_ACCOUNT_LENGTH = 3;
const NAMED_ACCOUNTS = 5;
/**
 * Names of last resort for accounts that the carry-over may bring in though neither the chart nor
 * last year names them.
 */
const CARRIED_NAMES: ReadonlyMap<string, string> = new Map([
  [RESULT_ACCOUNTS.profit, 'Geçmiş Yıllar Kârları'],
  [RESULT_ACCOUNTS.loss, 'Geçmiş Yıllar Zararları'],
  [VAT_ACCOUNTS.carried, 'Devreden KDV'],
  [VAT_ACCOUNTS.owed, 'Ödenecek Vergi ve Fonlar'],
]);

/** The levels above a code, also those within a first part that has no dots. */
export function levelsAbove(code: string, known: ReadonlySet<string>): string[] {
  const [first = ''] = code.split('.');
  // Two views are merged: the steps within the digits of the first part, which depend on the known
  // codes, and the dotted parts. So 3200105 gets 320 and, when it is known, 32001.
  const above = new Set([...accountAncestors(first, known), ...accountAncestors(code)]);
  return [...above].filter((level) => level.length >= MAIN_ACCOUNT_LENGTH || code.startsWith(`${level}.`));
}

/** What each account brings into the period, and what was posted on it there. */
function ownBuckets({ accounts, reachesPeriod }: JournalTally, carried: readonly CarriedLine[]) {
  const own = new Map<string, Bucket>();
  // Entries from before the period alone give an empty trial balance, whatever was carried.
  if (!reachesPeriod) return own;
  // The opening sums are copied because the carried amounts are added to them below, which would
  // otherwise change the tally itself. The period's sums are only read and stay shared. An account
  // with nothing but earlier entries comes in through `carried` alone.
  for (const [code, { opening, period }] of accounts)
    if (opening.lines || period.lines) own.set(code, { opening: { ...opening }, period });
  for (const { accountCode, debit, credit } of carried) {
    const bucket = own.get(accountCode) ?? { opening: noSums(), period: noSums() };
    // One line for each carried balance, so its account has an entry even without postings of the
    // period.
    addTo(bucket.opening, { debit, credit, lines: 1 });
    own.set(accountCode, bucket);
  }
  return own;
}

function lineOf({ opening, period }: Bucket) {
  // A negative turnover moves to the other side: a credit of -40 without a debit leaves a debit
  // balance of 40.
  const [debit, credit] = [opening.debit + period.debit, opening.credit + period.credit];
  return {
    openingDebitMinor: opening.debit,
    openingCreditMinor: opening.credit,
    periodDebitMinor: period.debit,
    periodCreditMinor: period.credit,
    debitTotalMinor: debit,
    creditTotalMinor: credit,
    debitBalanceMinor: Math.max(debit - credit, 0),
    creditBalanceMinor: Math.max(credit - debit, 0),
    entryCount: opening.lines + period.lines,
  };
}

/** Without a chart the accounts have no names but those of last year's, and none is missed in it. */
export function deriveTrialBalance(
  tally: JournalTally,
  chart: readonly ChartAccount[] | null,
  carried: readonly CarriedLine[] = tally.carried(),
  formerNames: ReadonlyMap<string, string> = new Map(),
): DerivedTrialBalance {
  // A chart account without a name still gets its key here, so it is known and not reported as
  // missing from the chart. Among codes that become the same, the last one's name wins.
  const names = new Map(chart?.map(([code, name]) => [canonicalCode(code), name?.trim()]));
  const own = ownBuckets(tally, carried);
  const known = new Set([...names.keys(), ...own.keys()]);
  const buckets = new Map<string, Bucket>();
  const parents = new Set<string>();
  for (const [code, { opening, period }] of own) {
    const above = levelsAbove(code, known);
    // Only accounts with postings or carried balances make parents; a chart account whose
    // sub-accounts are all unused stays a leaf.
    for (const level of above) parents.add(level);
    for (const level of [...above, code]) {
      // These sums are new ones, never those of `own`, which must keep what was posted on the
      // account itself for the direct line below.
      const bucket = buckets.get(level) ?? { opening: noSums(), period: noSums() };
      addTo(bucket.opening, opening);
      addTo(bucket.period, period);
      buckets.set(level, bucket);
    }
  }

  const lines: DerivedLine[] = [];
  const list = (line: Omit<DerivedLine, 'rowNo'>) => lines.push({ rowNo: lines.length + 1, ...line });
  // In plain order a canonical code stands right before its sub-accounts.
  for (const [accountCode, bucket] of [...buckets].sort(([a], [b]) => (a < b ? -1 : 1))) {
    // An empty name falls through to the next source as well.
    const accountName =
      names.get(accountCode) ||
      formerNames.get(accountCode) ||
      CARRIED_NAMES.get(accountCode) ||
      `Hesap ${accountCode}`;
    const level = levelsAbove(accountCode, known).length + 1;
    const isLeaf = !parents.has(accountCode);
    list({ accountCode, accountName, level, isLeaf, isDirect: false, ...lineOf(bucket) });
    // A parent's own postings get a leaf of their own, or the leaves would add up to less than was
    // posted.
    const direct = isLeaf ? undefined : own.get(accountCode);
    if (!direct) continue;
    // Under its parent's own code the line would be dropped as a subtotal.
    let childCode = `${accountCode}.0`;
    // The code must be new among the accounts listed and those of the chart: where 120.0 exists,
    // the postings on 120 go to 120.00.
    while (buckets.has(childCode) || known.has(childCode)) childCode += '0';
    list({
      accountCode: childCode,
      accountName: accountName + DIRECT,
      level: level + 1,
      isLeaf: true,
      isDirect: true,
      ...lineOf(direct),
    });
  }

  // Parents repeat what their sub-accounts hold, so they stay out of the totals.
  const leaves = lines.filter(({ isLeaf }) => isLeaf);
  const sum = (amountOf: (line: DerivedLine) => number) =>
    leaves.reduce((total, line) => total + amountOf(line), 0);
  const totals = {
    debitTotal: sum((line) => line.debitTotalMinor),
    creditTotal: sum((line) => line.creditTotalMinor),
    debitBalance: sum((line) => line.debitBalanceMinor),
    creditBalance: sum((line) => line.creditBalanceMinor),
  };
  const { read, invalid, acilis, kapanis } = tally.counts;
  const stats = {
    readLines: read,
    countedLines: sum((line) => line.entryCount),
    invalidLines: invalid,
    openingLines: acilis,
    closingLines: kapanis,
    vouchers: tally.voucherCount,
    accounts: leaves.length,
  };
  // A code that the carry-over made, without any voucher line, isn't in the tally and is not held
  // against the chart.
  const strangers = chart
    ? [...own.keys()].filter((code) => !names.has(code) && tally.accounts.has(code)).sort()
    : [];
  // The default `carried` is empty once the tally is opened; the order matters for a caller that
  // passes its own.
  const opening = tally.opened ? 'fis' : carried.length ? 'devir' : null;
  const { movedFrom, lacksIncome, months } = tally;
  return {
    opening,
    movedFrom,
    lacksIncome,
    months,
    lines,
    totals,
    stats,
    warnings: warningsOf(tally, carried, totals, strangers),
  };
}

const firstOf = (codes: readonly string[]) =>
  codes.slice(0, NAMED_ACCOUNTS).join(', ') + (codes.length > NAMED_ACCOUNTS ? ' …' : '');

/** What a trial balance can't hold, though its account was posted on. */
export const leftOutWarning = (codes: readonly string[]): string =>
  `${formatInteger(codes.length)} hesap, kodu tekdüzen hesap planına uymadığı için taslak mizana alınmadı (${firstOf(codes)}); mizan bu hesapların tutarı kadar eksiktir.`;

/** Sales and costs were booked, and nothing is left of them. */
function hasClosedIncome({ accounts }: JournalTally): boolean {
  // Only accounts that begin with 6 are looked at. 600 with 1000 on both sides and 620 with 400 on
  // both sides count as closed; one account with a balance left is enough to say no.
  const income = [...accounts].filter(([code, { period }]) => code.startsWith('6') && period.lines);
  // `some` asks for a real debit, as accounts with nothing but zero amounts, or no income accounts
  // at all, would pass `every`.
  return (
    income.some(([, { period }]) => period.debit) &&
    income.every(([, { period }]) => period.debit === period.credit)
  );
}

/**
 * Each entry is a text or a falsy value, such as a count of 0, and the filter at the end keeps the
 * texts in this order.
 */
function warningsOf(
  tally: JournalTally,
  carried: readonly CarriedLine[],
  { debitTotal, creditTotal }: DerivedTrialBalance['totals'],
  strangers: string[],
): string[] {
  const { counts, rule, opened, accounts, reachesPeriod } = tally;
  // Earlier entries don't matter when the period has no line, as nothing is carried into it then.
  const hasEarlier = reachesPeriod && [...accounts.values()].some(({ earlier }) => earlier.size);
  return [
    tally.losesLastDay &&
      `Kapanış fişi ${formatDateTR(rule.periodEnd)} gününün öbür fişlerinden ayrılamadı; o günün hiçbir kaydı mizana girmedi. Eşlemeye fiş numarası ya da fiş türü sütununu ekleyip dönemi yeniden senkronlayın.`,
    debitTotal !== creditTotal &&
      `Borç toplamı (${formatMoneyMinor(debitTotal)}) ile alacak toplamı (${formatMoneyMinor(creditTotal)}) eşit değil; eşlemeyi ve firma süzgecini kontrol edin.`,
    counts.invalid &&
      `${formatInteger(counts.invalid)} fiş satırının tarihi ya da hesap kodu okunamadı; bu satırlar mizana girmedi.`,
    counts.unreadableAmounts &&
      `${formatInteger(counts.unreadableAmounts)} fiş satırının tutarı ya da borç / alacak yönü okunamadı; bu tutarlar mizanda eksiktir. Eşlemedeki tutar sütununu ve yön değerlerini kontrol edin.`,
    strangers.length &&
      `${formatInteger(strangers.length)} hesap, hesap planında bulunamadı (${firstOf(strangers)}).`,
    hasClosedIncome(tally) &&
      (!rule.closingValues.length
        ? NO_CLOSING_TYPE
        : rule.closingRule === 'haric' && !rule.asPrinted && CLOSED_INCOME),
    // Left out without their openings, closing vouchers would leave each year's balances to be added up.
    hasEarlier &&
      !opened &&
      rule.closingRule === 'haric' &&
      rule.closingValues.length &&
      !rule.openingValues.length &&
      NO_OPENING_TYPE,
    opened &&
      hasEarlier &&
      'Dönemde açılış fişi bulunduğu için dönem başından önceki fişler mizana katılmadı.',
    carried.some(({ description }) => description === CARRIED_RESULT) &&
      'Dönemin açılış fişi yok: önceki dönemin bakiyeleri devir olarak katıldı, önceki dönemin gelir ve giderleri 570 ya da 580 hesabında sonuç olarak duruyor.',
  ].filter((warning) => typeof warning === 'string');
}

/**
 * The sign is written apart because -40 has no whole part to carry it: truncating gives -0, which
 * prints as 0. So -40 becomes `-0,40`.
 */
const amountCell = (minor: number) =>
  `${minor < 0 ? '-' : ''}${Math.trunc(Math.abs(minor) / 100)},${String(Math.abs(minor) % 100).padStart(2, '0')}`;

/** The leaves as the sheet that an accounting program would print. */
export const matrixOf = ({ lines }: Pick<DerivedTrialBalance, 'lines'>): string[][] => [
  ['Hesap Kodu', 'Hesap Adı', 'Borç', 'Alacak', 'Borç Bakiye', 'Alacak Bakiye'],
  ...withNamesAbove(
    lines.filter(({ isLeaf }) => isLeaf),
    lines,
  ).map((line) => [
    line.accountCode,
    line.accountName,
    ...[line.debitTotalMinor, line.creditTotalMinor, line.debitBalanceMinor, line.creditBalanceMinor].map(
      amountCell,
    ),
  ]),
];
