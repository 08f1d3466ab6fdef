// The valuation of each foreign-currency account at the period's end (VUK article 280).

import { canonicalCode, extractMainAccountCode } from '#shared/analiz/accounts/account-code.ts';
import { currenciesNamedBy, mayBeInForeignCurrency } from '#shared/analiz/accounts/account-currencies.ts';
import { tekduzenAccount } from '#shared/analiz/tablolar/chart/accounts.ts';
import { normalSideOf } from '#shared/analiz/tablolar/chart/normal-side.ts';
import { hasBalance } from '#shared/analiz/tablolar/lines/group-sum.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { debitNetOf, isUnder, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import type { Steps } from '#shared/data/steps.ts';
import { lastWorkingDay } from '#shared/dates/due-day.ts';
import {
  KUR_TURU_ADLARI,
  type KurDegerlemeSatirDurumu,
  type KurDegerlemeSecenekleri,
  type KurTuru,
} from '#shared/kapanis/revaluation.ts';
import { D, toMoney } from '#shared/money/decimal.ts';
import { defined } from '#shared/money/defined.ts';
import { type Figure, figure, missing } from '#shared/money/figure.ts';
import { settledFigure } from '#shared/money/settled.ts';
import { src } from '#shared/money/source-ref.ts';
import { formatDate } from '#shared/text/dates.ts';
import { readDecimal } from '#shared/text/display.ts';
import { compareText } from '#shared/text/folding.ts';
import { NO_OPENING } from '../../analiz/open-books.ts';
import { CLOSING_CHECKLIST_ACCOUNTS } from '../accounts.ts';

/**
 * Compared in valued() with the size of the difference, and only when the balance has changed
 * since the amount was entered. A difference of exactly 1 still passes.
 */
export const KUR_FARKI_YUVARLAMASI = defined(
  '1',
  'Muhasebe programları her kaydı ayrı yuvarlar; bu kadar fark yuvarlamadan doğar.',
  '2025-01-01',
);

export interface KurDegerlemeGirdisi {
  /**
   * Rate dates are compared with the working day derived from this as text, so both need a form
   * that sorts by date, such as 2024-12-31.
   */
  valuationDate: string;
  /** The books began without their balances: what an account holds in lira isn't known. */
  lacksOpening?: boolean;
  /**
   * May repeat an account; accountsOf adds the repeated lines up before anything is valued.
   */
  lines: readonly ParsedMizanLine[];
  /**
   * Matched to the lines by canonical code. If two entries share a code, the later one is used.
   */
  entries: readonly {
    accountCode: string;
    currency: string | null;
    foreignAmount: string | null;
    /** The account's debit less credit in lira for which the amount was entered; an earlier build didn't keep it. */
    balance?: string | null;
  }[];
  /**
   * The first row of a currency is the one used, so the order matters if a currency occurs more
   * than once.
   */
  rates: readonly (Record<KurTuru, string | null> & {
    id: string;
    currency: string;
    /**
     * How many units of the currency the quoted rates are for.
     */
    unit: string | number;
    rateDate: string;
    source: string;
    /**
     * Names the origin of a single kind of rate where it differs from that of the row.
     */
    sources: Partial<Record<KurTuru, { source: string; id: string }>>;
  })[];
  options: KurDegerlemeSecenekleri;
}

/**
 * The text form matters: valued() compares it with the saved balance character by character, so a
 * change to the two decimals would make balances saved earlier look changed.
 */
const balanceOf = (line: Parameters<typeof debitNetOf>[0]) => debitNetOf(line).toFixed(2);

/** The balances for which foreign amounts are entered, by account. */
export const revaluedBalances = (lines: readonly ParsedMizanLine[]): ReadonlyMap<string, string> =>
  new Map(accountsOf(lines).map((line) => [canonicalCode(line.accountCode), balanceOf(line)]));

/**
 * The recorded and revalued amounts are positive on the account's normal side, for assets and
 * debts alike. The difference is instead signed as a debit on the account.
 */
export interface KurDegerlemeSatiri extends Record<'rate' | 'recorded' | 'revalued' | 'difference', Figure> {
  accountCode: string;
  accountName: string;
  currency: string | null;
  /**
   * Tells whether the currency was entered by the user or read from the account's name; null means
   * that it is unknown.
   */
  currencySource: 'girdi' | 'ad' | null;
  foreignAmount: string | null;
  rateKindLabel: string | null;
  /** Takes the other side of the difference, which is a debit on the account when it is positive. */
  counterAccount: '646' | '656' | '780' | null;
  status: KurDegerlemeSatirDurumu;
  message: string;
}

type Entry = KurDegerlemeGirdisi['entries'][number];
type Known = Pick<KurDegerlemeSatiri, 'accountCode' | 'accountName'> & Partial<KurDegerlemeSatiri>;

const { fxValued, loans } = CLOSING_CHECKLIST_ACCOUNTS.value;
const CASH = ['100'];
/** Cheques given stand among the assets, but are owed. */
const OWED = ['103', '3', '4'];

/**
 * Builds a row that couldn't be valued, with the message standing in for the figures that are
 * lacking.
 */
function emptyLine(known: Known, status: KurDegerlemeSatirDurumu, message: string): KurDegerlemeSatiri {
  const none = missing(message, [], [], 'para');
  const blank = {
    currency: null,
    currencySource: null,
    foreignAmount: null,
    rateKindLabel: null,
    counterAccount: null,
  };
  // The order of the spreads counts: what is known replaces the blanks, and the status and message
  // come last so that nothing in known can replace them.
  return {
    ...blank,
    rate: { ...none, unit: 'kat' },
    recorded: none,
    revalued: none,
    difference: none,
    ...known,
    status,
    message,
  };
}

function currencyOf(
  line: ParsedMizanLine | undefined,
  entry: Entry | undefined,
): Pick<KurDegerlemeSatiri, 'currency' | 'currencySource'> {
  // An entered currency goes before whatever the name says.
  if (entry?.currency) return { currency: entry.currency, currencySource: 'girdi' };
  // A name that tells of two currencies settles nothing, so the user has to enter one. An entry
  // without a line has no name to read.
  const [named, other] = line ? currenciesNamedBy(line) : [];
  return named && !other
    ? { currency: named, currencySource: 'ad' }
    : { currency: null, currencySource: null };
}

/**
 * The checks run from whether the account is valued at all to whether its balance can be relied
 * on, and then to what the user or the rates still have to supply. The first that fails decides
 * the message, so the user isn't asked for an amount on an account that is out of scope.
 */
function valued(
  line: ParsedMizanLine,
  entry: Entry | undefined,
  { rates, options, valuationDate, lacksOpening }: KurDegerlemeGirdisi,
): KurDegerlemeSatiri {
  const { accountCode, accountName } = line;
  const owed = isUnder(accountCode, OWED);
  // A contra account stands on the other side: the deferred interest of a lease (302) is a debit among debts.
  const chartName = tekduzenAccount(extractMainAccountCode(accountCode) ?? '')?.name ?? '';
  // Turns the balance so that the normal side is positive. A payable with a credit of 1,000 has a
  // debit net of -1,000, and times -1 that gives 1,000. A negative result therefore means a
  // balance on the wrong side.
  const sign = normalSideOf(accountCode.trim(), chartName) === 'borc' ? 1 : -1;
  const held = debitNetOf(line).times(sign);
  const account = src('mizan', line.id ?? accountCode, `${accountCode} ${accountName}`, {
    table: 'trial_balance_lines',
    amount: held,
  });
  const { currency, currencySource } = currencyOf(line, entry);
  const known = {
    accountCode,
    accountName,
    currency,
    currencySource,
    foreignAmount: entry?.foreignAmount ?? null,
    recorded: figure(held, [account], { unit: 'para' }),
  };

  // An account outside fxValued can still arrive here, because a saved entry brings it in whatever
  // its code. Entering TRY is how a user takes an account out of the valuation.
  if (!isUnder(accountCode, fxValued) || currency === 'TRY')
    return emptyLine(
      known,
      'kapsam_disi',
      'Bu hesap dövizli kasa, banka, alacak ya da borç hesabı değil; değerlenmez.',
    );
  if (lacksOpening)
    return emptyLine(
      { ...known, recorded: settledFigure(known.recorded, NO_OPENING) },
      'dogrulanmali',
      `${NO_OPENING} Önceki yılı senkronlayıp bu dönemi yeniden senkronlayın; mizanı siz yüklüyorsanız açılış fişi dahil alıp yeniden yükleyin.`,
    );
  if (held.lt(0))
    return emptyLine(
      known,
      'dogrulanmali',
      'Hesap ters bakiye veriyor; değerlemeden önce bakiyeyi doğru hesaba aktarın.',
    );
  if (!currency) return emptyLine(known, 'eksik', 'Döviz cinsini girin; hesap TL ise TRY yazın.');
  // An amount of zero is a valid entry and goes on to be valued; only one that is absent or
  // unreadable is asked for.
  const foreign = readDecimal(known.foreignAmount);
  if (!foreign) return emptyLine(known, 'eksik', 'Hesabın dönem sonu döviz tutarını girin.');

  // An entry without a saved balance can't be checked and counts as unchanged. Suppose 100 units
  // were entered at a balance of 3,000 and the rate is 32: once the 200 is booked, the balance of
  // 3,200 has changed but leaves no difference, so the amount stays. At 4,000 the difference is
  // -800 and the amount must be entered anew.
  const isMoved = Boolean(entry?.balance && entry.balance !== balanceOf(line));
  const cashKind = isUnder(accountCode, CASH) ? options.kasaKuru : 'forexBuying';
  // Being owed goes before being cash, and only accounts under 100 follow the option for cash.
  // Other assets take the 'forexBuying' rate.
  const kind = owed ? options.borcKuru : cashKind;
  const rateKindLabel = KUR_TURU_ADLARI[kind];
  const day = rates.find((row) => row.currency === currency);
  const quote = readDecimal(day?.[kind]);
  if (!day || !quote?.gt(0))
    return emptyLine(
      // Shown, it would be saved anew for a balance to which it doesn't belong.
      { ...known, rateKindLabel, foreignAmount: isMoved ? null : known.foreignAmount },
      'eksik',
      `${currency} için ${formatDate(valuationDate)} tarihli ${rateKindLabel.toLocaleLowerCase('tr')} kuru yok; kuru çekin ya da elle girin.`,
    );

  // A quote of 25 for 100 units becomes 0.25 for one. A unit that isn't positive is taken as 1,
  // which also avoids dividing by zero.
  const rate = quote.div(D(day.unit).gt(0) ? day.unit : 1);
  const { id, source } = day.sources[kind] ?? day;
  const rateRef = src('kur', id, `${currency} · ${source} ${rateKindLabel} · ${formatDate(day.rateDate)}`, {
    table: 'fx_rates',
    date: day.rateDate,
    amount: rate,
  });
  // An older rate is still used, but it turns the row and its rate, revalued amount and difference
  // into estimates.
  const old = day.rateDate < lastWorkingDay(valuationDate);
  const message = `${formatDate(day.rateDate)} tarihli ${rateKindLabel.toLocaleLowerCase('tr')} kuruyla değerlendi${old ? '; kur değerleme gününden eski' : ''}.`;
  const sure = old ? ({ status: 'tahmini', note: message } as const) : {};
  const revalued = toMoney(foreign.times(rate));
  // Multiplying by the sign again gives the debit that the account needs. A receivable rising from
  // 3,000 to 3,200 gives 200, a gain for 646. A loan rising by the same amount gives -200, a
  // credit on the loan and thus a loss.
  const difference = revalued.minus(held).times(sign);
  // The entry that the valuation itself proposes leaves no difference.
  if (isMoved && difference.abs().gt(KUR_FARKI_YUVARLAMASI.value))
    return emptyLine(
      { ...known, foreignAmount: null },
      'dogrulanmali',
      'Hesabın bakiyesi, döviz tutarı girildikten sonra değişti; dönem sonu döviz tutarını yeniden girin.',
    );
  // Only losses on loans follow the user's choice of account; gains go to 646 for every account.
  const lossAccount = isUnder(accountCode, loans) ? options.krediZararHesabi : '656';
  return {
    ...known,
    rateKindLabel,
    rate: figure(rate, [rateRef], { unit: 'kat', ...sure }),
    revalued: figure(revalued, [rateRef], { unit: 'para', ...sure }),
    difference: figure(difference.isZero() ? 0 : difference, [{ ...account, amount: difference }, rateRef], {
      unit: 'para',
      ...sure,
    }),
    counterAccount: difference.isZero() ? null : difference.gt(0) ? '646' : lossAccount,
    status: old ? 'tahmini' : 'hesaplandi',
    message,
  };
}

/** A trial balance may list an account once for each branch, but its foreign amount is entered once. */
const accountsOf = (lines: readonly ParsedMizanLine[]): ParsedMizanLine[] =>
  [...Map.groupBy(lines, ({ accountCode }) => canonicalCode(accountCode)).values()].flatMap(
    ([first, ...rest]) =>
      first && rest.length
        ? {
            ...first,
            debitBalance: sumOf([first, ...rest], ({ debitBalance }) => debitBalance),
            creditBalance: sumOf([first, ...rest], ({ creditBalance }) => creditBalance),
          }
        : (first ?? []),
  );

/** Tells which accounts may be valued: those that a user saved, and those whose name tells of a foreign currency or firm. */
export function mayBeValued(entries: readonly Pick<Entry, 'accountCode'>[]) {
  // The next trial balance may come from another program, which writes "102 01" for "102.01".
  const saved = new Set(entries.map(({ accountCode }) => canonicalCode(accountCode)));
  // A saved account passes whatever its code or name. Any other needs both a code under fxValued
  // and a name that points to foreign currency.
  return (line: Pick<ParsedMizanLine, 'accountCode' | 'accountName'>): boolean =>
    (saved.size > 0 && saved.has(canonicalCode(line.accountCode))) ||
    (isUnder(line.accountCode, fxValued) && mayBeInForeignCurrency(line));
}

/**
 * Counts the accounts valued between two pauses of revaluationLines.
 */
const VALUED_AT_ONCE = 500;

/** The lines may be all of the trial balance or only those that may be valued. */
export function* revaluationLines(input: KurDegerlemeGirdisi): Steps<KurDegerlemeSatiri[]> {
  const entries = new Map(input.entries.map((entry) => [canonicalCode(entry.accountCode), entry]));
  const isValued = mayBeValued(input.entries);
  // Accounts with an entry stay even at a zero balance, so that the user's input doesn't vanish
  // from the result. The others need a balance. Lines are merged first, so the balance tested is
  // that of the whole account.
  const held = accountsOf(input.lines).filter(
    (line) => entries.has(canonicalCode(line.accountCode)) || (hasBalance(line) && isValued(line)),
  );
  const found = new Set(held.map(({ accountCode }) => canonicalCode(accountCode)));
  // Entries whose account isn't in the trial balance are returned as rows to be checked instead of
  // being dropped.
  const absent = input.entries
    .filter(({ accountCode }) => !found.has(canonicalCode(accountCode)))
    .map((entry) =>
      emptyLine(
        { ...entry, ...currencyOf(undefined, entry), accountName: '' },
        'dogrulanmali',
        'Bu hesap çalıştırmanın mizanında yok; kodu düzeltin ya da satırı kaldırın.',
      ),
    );
  const lines: KurDegerlemeSatiri[] = [];
  for (const line of held) {
    lines.push(valued(line, entries.get(canonicalCode(line.accountCode)), input));
    // Hands control back to whoever drives the generator after each 500 rows. The yields carry no
    // data; the rows come only as the return value.
    if (lines.length % VALUED_AT_ONCE === 0) yield;
  }
  // Sorting after joining puts the absent accounts in their place by code instead of at the end.
  return [...lines, ...absent].sort((a, b) => compareText(a.accountCode, b.accountCode));
}
