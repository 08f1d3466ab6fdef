/*
 * Turns balance records into one view per account and adds those views up, down to the opening
 * money of a forecast. `accountBalances` comes first: it picks the latest record of each account
 * up to a day and attaches the issues found on it. Its `AccountView` list is what `balanceTotals`,
 * `unheldOf` and `openingFigure` work from. `openingFigure` either sums the accounts and corrects
 * the sum by the money that moved since, or returns a missing figure that names what is lacking.
 * Amounts stay in minor units until `fromMinor` puts them into a `Figure`, which carries its
 * sources along.
 */
import { type Labeler, PLAIN_LABELER } from '../../banka/kredi/labeler.ts';
import { compareKeys } from '../../dates/compare-keys.ts';
import { daysBetween } from '../../dates/iso-date.ts';
import { MoneyBucket } from '../../money/bucket.ts';
import { byCurrency } from '../../money/currency-order.ts';
import { type Figure, figure, missing } from '../../money/figure.ts';
import type { Issue } from '../../money/issue.ts';
import { bigIntToMinor, fromMinor, sumMinor } from '../../money/minor.ts';
import { formatDateTR } from '../../text/dates.ts';
import { formatMoneyMinor } from '../../text/display.ts';
import type { EngineBalance } from '../records/engine-records.ts';
import { balanceSource } from '../records/sources.ts';
import type { BalanceOrigin } from '../records/statuses.ts';
import { BALANCE_MAX_AGE_DAYS } from '../thresholds.ts';
import { lastDayOf, type UnheldMoney, unheldMoney } from './held-money.ts';
import type { MovedMoney } from './moved-money.ts';
import { type CashScope, inCashScope } from './scope.ts';

/** An account with its latest balance. */
export interface AccountView {
  /**
   * The last entry of `history`, so no later than the day asked for.
   */
  row: EngineBalance;
  /** All that is known, the oldest first. */
  history: readonly EngineBalance[];
  companyId: string;
  bankId: string | null;
  currency: string;
  /**
   * Result of `accountKey` for the row; it also breaks ties when accounts of one company and
   * currency are sorted.
   */
  key: string;
  total: Figure;
  blocked: Figure;
  /**
   * Total less blocked, and a missing figure when `invalid` is set, so read its value only after
   * checking that there is one.
   */
  free: Figure;
  /**
   * Counted from `balanceDate`, whereas `stale` counts from `lastDayOf(row)`; the two may
   * disagree, so don't derive one from the other.
   */
  ageDays: number;
  stale: boolean;
  /**
   * Set when the blocked part exceeds the total; `total` and `blocked` keep their recorded amounts
   * even then.
   */
  invalid: boolean;
  source: BalanceOrigin;
}

export interface BalanceOptions extends CashScope {
  /**
   * Left out or undefined, it falls back to `BALANCE_MAX_AGE_DAYS`; an age equal to the limit is
   * still fresh.
   */
  maxAgeDays?: number;
  labeler?: Labeler;
}

/** An overdrawn account with nothing blocked is sound. */
export const blockedExceedsTotal = ({
  totalMinor,
  blockedMinor,
}: {
  /**
   * Either side may be a bigint or a number, since JavaScript compares the two without conversion.
   * A total of -500 with 0 blocked gives false, 100 with 150 blocked gives true, and so does -500
   * with 1 blocked.
   */
  totalMinor: bigint | number;
  blockedMinor: bigint | number;
}): boolean => blockedMinor > 0 && blockedMinor > totalMinor;

/**
 * A record without a bank account gets '-' in that place, as in `c1:b1:-:TRY`. It therefore forms
 * an account of its own beside the bank's named ones, which is the case `countedTwice` warns
 * about.
 */
const accountKey = ({ companyId, bankId, bankAccountId, currency }: EngineBalance) =>
  [companyId, bankId ?? '-', bankAccountId ?? '-', currency].join(':');

function viewOf(
  row: EngineBalance,
  history: readonly EngineBalance[],
  asOf: string,
  maxAgeDays: number,
  labeler: Labeler,
): AccountView {
  // The same amount goes into the figure and into its source, so each figure can be traced to this
  // row with the sum it shows.
  const money = (minor: bigint) =>
    figure(fromMinor(minor), [balanceSource(row, labeler, fromMinor(minor))], { unit: 'para' });
  const total = money(row.totalMinor);
  // Decided before the figures are built, because `free` must not be calculated from a blocked
  // part that can't be right. With 100 in total and 150 blocked, a plain subtraction would show
  // -50 as if it were known.
  const invalid = blockedExceedsTotal(row);
  // Where no distance can be told, the age counts as 0, and the same fallback below keeps such an
  // account from being stale.
  const ageDays = daysBetween(row.balanceDate, asOf) ?? 0;
  return {
    row,
    history,
    companyId: row.companyId,
    bankId: row.bankId,
    currency: row.currency,
    key: accountKey(row),
    total,
    blocked: money(row.blockedMinor),
    free: invalid
      ? missing(
          'Bloke tutarı toplam bakiyeden büyük olduğu için serbest bakiye hesaplanmadı.',
          total.sources,
          ['Bloke tutarı'],
          'para',
        )
      : money(row.totalMinor - row.blockedMinor),
    ageDays,
    // Nothing comes to a closed account any more.
    stale:
      (daysBetween(lastDayOf(row), asOf) ?? 0) > maxAgeDays &&
      !(row.closedFrom !== null && row.totalMinor === 0n),
    invalid,
    source: row.source,
  };
}

/**
 * The two checks are independent, so one account may yield both issues, or none.
 */
function issuesOf({ row, invalid, stale, total }: AccountView, labeler: Labeler): Issue[] {
  // Shared by both issues: each points at the balance record itself, not at the account key, and
  // cites the sources of the total.
  const about = { subjectId: row.id, companyId: row.companyId, sources: total.sources };
  const issues: Issue[] = [];
  if (invalid)
    issues.push({
      ...about,
      code: 'bloke_toplami_asiyor',
      severity: 'hata',
      message: 'Bloke tutarı toplam bakiyeden büyük olamaz; serbest bakiye hesaplanmadı.',
    });
  if (stale)
    issues.push({
      ...about,
      code: 'bakiye_eski',
      severity: 'uyari',
      message: `${labeler.company(row.companyId)} ${row.currency} bakiyesi ${formatDateTR(row.balanceDate)} tarihlidir; güncel olmadığı için tahminlerde bilgi bekleniyor.${row.accountLabel ? ` Hesap: ${labeler.bank(row.bankId)} · ${row.accountLabel}.` : ''}`,
    });
  return issues;
}

/** A bank's balance stands beside those of its accounts, and is added to them. */
const countedTwice = (
  { row, total, ...place }: AccountView,
  accounts: readonly AccountView[],
  labeler: Labeler,
): Issue[] =>
  place.bankId &&
  !row.bankAccountId &&
  row.totalMinor !== 0n &&
  accounts.some(
    (other) =>
      other.row.bankAccountId &&
      other.row.totalMinor !== 0n &&
      other.companyId === place.companyId &&
      other.bankId === place.bankId &&
      other.currency === place.currency,
  )
    ? [
        {
          code: 'bakiye_iki_kez',
          severity: 'uyari',
          subjectId: row.id,
          companyId: row.companyId,
          sources: total.sources,
          message: `${labeler.bank(place.bankId)} için ${formatDateTR(row.balanceDate)} tarihinde hesap seçilmeden girilen ${row.currency} bakiyesi, bankanın hesaplarındaki bakiyelerle toplanıyor. Aynı paraysa o kaydı arşive alın.`,
        },
      ]
    : [];

/** The latest balance of each account up to the day. */
export function accountBalances(
  balances: readonly EngineBalance[],
  asOf: string,
  { maxAgeDays = BALANCE_MAX_AGE_DAYS.value, labeler = PLAIN_LABELER, ...scope }: BalanceOptions = {},
): { accounts: AccountView[]; issues: Issue[] } {
  // `filter` makes a new array, so sorting in place leaves the caller's list alone. The id decides
  // between records of one day: of ids 1 and 2 on the same date, 2 comes last and counts as the
  // latest. Grouping below keeps this order, and `slice(-1)` relies on it.
  const oldestFirst = balances
    .filter((row) => row.balanceDate <= asOf && inCashScope(scope, row))
    .sort((a, b) => compareKeys(a.balanceDate, b.balanceDate) || compareKeys(a.id, b.id));
  const accounts = [...Map.groupBy(oldestFirst, accountKey).values()]
    .flatMap((history) => history.slice(-1).map((row) => viewOf(row, history, asOf, maxAgeDays, labeler)))
    .sort(
      (a, b) =>
        compareKeys(a.companyId, b.companyId) ||
        compareKeys(a.currency, b.currency) ||
        compareKeys(a.key, b.key),
    );
  // Runs after all views exist, since `countedTwice` compares an account with every other one in
  // the list.
  const issues = accounts.flatMap((account) => [
    ...issuesOf(account, labeler),
    ...countedTwice(account, accounts, labeler),
  ]);
  return { accounts, issues };
}

/** Stale balances count here; an account whose free part is unknown makes that total partial. */
export const balanceTotals = (accounts: readonly AccountView[]) =>
  byCurrency(accounts).map(([currency, views]) => ({
    currency,
    total: sumOf(views, 'total'),
    blocked: sumOf(views, 'blocked'),
    free: sumOf(views, 'free'),
  }));

/**
 * Amounts are objects, so a zero is truthy and is added like any other; only a missing value
 * reaches `addUnknown`. That happens for `free` alone, when the blocked part exceeds the total,
 * which is why the label names the blocked amount.
 */
function sumOf(accounts: readonly AccountView[], field: 'total' | 'blocked' | 'free'): Figure {
  const bucket = new MoneyBucket();
  for (const { value, sources } of accounts.map((account) => account[field]))
    if (value) bucket.add(value, sources);
    else bucket.addUnknown('Bloke tutarı', sources);
  return bucket.figure();
}

/** Total less blocked, or the whole total. */
export type BalanceBasis = 'serbest' | 'toplam';

/** "ödenen 1.200,00 TL düşüldü, tahsil edilen 300,00 TL eklendi", with the words that follow the amounts. */
function movedText(moved: readonly MovedMoney[], currency: string, [less, more]: [string, string]): string {
  // The sum keeps its sign until the end and is then shown without it, because the words around it
  // already tell the direction: -120000 minor units read as 1.200,00.
  const total = (some: readonly MovedMoney[]) => {
    const minor = bigIntToMinor(sumMinor(some.map(({ amountMinor }) => amountMinor)));
    return formatMoneyMinor(Math.abs(minor), currency);
  };
  // Anything not below zero lands among the collected ones, a zero amount included.
  const [paid, collected] = [moved.filter(isPaid), moved.filter((money) => !isPaid(money))];
  return [
    paid.length && `ödenen ${total(paid)}${less}`,
    collected.length && `tahsil edilen ${total(collected)}${more}`,
  ]
    .filter(Boolean)
    .join(', ');
}
const isPaid = ({ amountMinor }: MovedMoney) => amountMinor < 0n;

const TAKEN_IN: [string, string] = [' düşüldü', ' eklendi'];

/** A balance that doesn't know yet what was paid and collected since is an estimate with them. */
function withMovedMoney(
  balance: Figure,
  currency: string,
  { later, unseen, assumed, elsewhere, withPapers, inOther }: UnheldMoney,
): Figure {
  // Only these two groups change the amount. The others are merely mentioned in the note, so
  // moving a group in or out of this list changes the forecast's starting money.
  const moved = [...later, ...unseen];
  // `Object.groupBy` has string keys, hence 'true' and 'false'; a group without members is absent
  // from the result and needs the empty default.
  const { true: renewed = [], false: ofPapers = [] } = Object.groupBy(withPapers, ({ byNewLoan = false }) =>
    byNewLoan ? 'true' : 'false',
  );
  // With all of these empty the balance is returned as it stands and doesn't become an estimate. A
  // single entry in `assumed` is enough to make it one, though the amount stays the same.
  const counted = [moved, assumed, elsewhere, withPapers, inOther];
  if (!balance.value || counted.every(({ length }) => !length)) return balance;
  // An empty group leaves a 0 here, which `filter(Boolean)` drops before the sentences are joined.
  const notes = [
    later.length && `Bakiye gününden sonra ${movedText(later, currency, TAKEN_IN)}.`,
    unseen.length &&
      `Hesabı yazılmayan ve yeni bakiyelerde görünmeyen hareketlerden ${movedText(unseen, currency, TAKEN_IN)}.`,
    assumed.length &&
      `Hesabı ya da günü kesin olmayan hareketlerden ${movedText(assumed, currency, ['', ''])} yeni bakiyelerin içinde sayıldı.`,
    elsewhere.length &&
      `${currency} hesaplarının karşılayamayacağı ${movedText(elsewhere, currency, ['', ''])} düşülmedi; başka para birimindeki hesaptan ödenmiş olabilir.`,
    ...[...Map.groupBy(inOther, ({ paidIn }) => paidIn)].map(
      ([paidIn, own]) =>
        `Ekstreye göre ${paidIn === 'TRY' ? 'lira' : paidIn} hesabında ${movedText(own, currency, ['', ''])} ${currency} hesaplarına işlenmedi.`,
    ),
    ofPapers.length &&
      `Aynı günlerde verilen veya alınan çek ya da senetle kapandığı için ${movedText(ofPapers, currency, ['', ''])} bakiyeye işlenmedi.`,
    renewed.length &&
      `Bankanın aynı gün verdiği yeni krediyle kapandığı için ${movedText(renewed, currency, ['', ''])} bakiyeden düşülmedi.`,
  ];
  // Signed amounts are simply added: 10.000,00 with -1.200,00 paid and 300,00 collected since
  // gives 9.100,00.
  return figure(
    balance.value.plus(fromMinor(sumMinor(moved.map(({ amountMinor }) => amountMinor)))),
    [...balance.sources, ...moved.map(({ source }) => source)],
    { status: 'tahmini', unit: 'para', note: notes.filter(Boolean).join(' ') },
  );
}

/** What the balances of the companies don't hold yet, or may not. */
export function unheldOf(
  accounts: readonly AccountView[],
  moved: readonly MovedMoney[],
  currency: string,
): UnheldMoney {
  // Only the movements are narrowed to the currency; the accounts are taken as given, so pass
  // those of this currency alone.
  const inCurrency = moved.filter((money) => money.currency === currency);
  const ofCompany = Map.groupBy(inCurrency, ({ companyId }) => companyId);
  // Each company's movements are set against its own accounts only. The list is built from the
  // accounts, so movements of a company without one are left out.
  const parts = [...Map.groupBy(accounts, ({ companyId }) => companyId)].map(([companyId, own]) =>
    unheldMoney(ofCompany.get(companyId) ?? [], own),
  );
  return {
    later: parts.flatMap(({ later }) => later),
    unseen: parts.flatMap(({ unseen }) => unseen),
    assumed: parts.flatMap(({ assumed }) => assumed),
    elsewhere: parts.flatMap(({ elsewhere }) => elsewhere),
    withPapers: parts.flatMap(({ withPapers }) => withPapers),
    inOther: parts.flatMap(({ inOther }) => inOther),
    perhapsHeld: parts.flatMap(({ perhapsHeld }) => perhapsHeld),
  };
}

/**
 * The money of one currency from which a forecast starts, with what moved since the balances were taken. It is never taken as zero: one stale balance, or one
 * company that has flows and no balance, leaves it unknown.
 */
export function openingFigure(
  currency: string,
  accounts: readonly AccountView[],
  companiesWithFlows: Iterable<string>,
  basis: BalanceBasis,
  labeler: Labeler,
  moved: readonly MovedMoney[],
): Figure {
  const field = basis === 'serbest' ? 'free' : 'total';
  const named = (companyId: string, what: string) => `${labeler.company(companyId)} ${currency} ${what}`;
  const withAccount = new Set(accounts.map(({ companyId }) => companyId));
  // A set, so a company with two accounts lacking the same thing is named once.
  const lacking = new Set([
    ...[...companiesWithFlows].filter((id) => !withAccount.has(id)).map((id) => named(id, 'bakiyesi')),
    ...accounts.flatMap((account) => {
      // Checked before the amount: a stale account is named for its date alone, even if its free
      // part is unknown too.
      if (account.stale)
        return named(account.companyId, `bakiyesi güncel değil (${formatDateTR(account.row.balanceDate)})`);
      return account[field].value ? [] : named(account.companyId, 'bloke tutarı');
    }),
  ]);
  // Past this check each account is fresh and has a value in `field`, so `sumOf` meets no unknown
  // part. An empty account list must be ruled out separately, as its sum would pass for a real
  // zero.
  if (accounts.length && !lacking.size)
    return withMovedMoney(sumOf(accounts, field), currency, unheldOf(accounts, moved, currency));
  // With neither accounts nor companies that have flows, nothing was named, so the currency's
  // balance itself is given as what is lacking.
  const names = lacking.size ? [...lacking] : [`${currency} bakiyesi`];
  return missing(
    `${currency} için güncel bakiye girilmediği veya eski tarihli olduğu için açılış bakiyesi bilinmiyor: ${names.join('; ')}.`,
    accounts.flatMap(({ total }) => total.sources),
    names,
    'para',
  );
}
