/*
 * Forecasts how much money is left at the end of a horizon, for each currency and as one lira
 * total. `cashForecast` picks the loan payments, planned payments, declared taxes and expected
 * collections that fall within the horizon, sums them by currency and joins them with the opening
 * balances through `project`. Unknown amounts stay visible: a missing part makes the projection
 * missing instead of counting as zero. Taxes paid since the last balance are taken off the balance
 * and off what is still to be paid, so both sides have to be changed together.
 */
import { type Labeler, PLAIN_LABELER } from '../../banka/kredi/labeler.ts';
import { compareKeys } from '../../dates/compare-keys.ts';
import { addDays } from '../../dates/iso-date.ts';
import type { ConversionItem } from '../../kur/lira-value.ts';
import type { RateTableRow } from '../../kur/rate-lookup.ts';
import { totalsByCurrency } from '../../money/bucket.ts';
import { orderedCurrencies } from '../../money/currency-order.ts';
import { type Figure, figure, missing, partial } from '../../money/figure.ts';
import { mergeSources } from '../../money/merge-sources.ts';
import { fromMinor, sumMinor } from '../../money/minor.ts';
import { src } from '../../money/source-ref.ts';
import { formatMoney } from '../../text/display.ts';
import { leavesGroup, WITHIN_GROUP_NOTE } from '../promises/sister-money.ts';
import type { EngineBalance, EngineCashflowItem } from '../records/engine-records.ts';
import { cashflowSource } from '../records/sources.ts';
import { type CashflowKind, isOpenCashflowItem } from '../records/statuses.ts';
import { FORECAST_HORIZON_DAYS } from '../thresholds.ts';
import { accountBalances, type BalanceBasis, openingFigure } from './balances.ts';
import { type DuePayment, isDueWithin, isUnplanned, moneyItemOf } from './due-payments.ts';
import type { MovedMoney } from './moved-money.ts';
import { type CashScope, inCashScope } from './scope.ts';
import { liraTotal, missingNamesOf, worstStatus, zeroMoney } from './totals.ts';
import { type UnrecordedLoans, unrecordedPayments } from './unrecorded-loans.ts';

/**
 * The three parts stand beside their result, so that a reader can see which of them is missing or
 * estimated when `projected` is.
 */
export interface Projection {
  balance: Figure;
  collections: Figure;
  payments: Figure;
  projected: Figure;
}

export interface CashForecast {
  asOf: string;
  /**
   * The last day that still counts, not the day after it.
   */
  horizonEnd: string;
  byCurrency: (Projection & { currency: string })[];
  tryEquivalent: Projection;
  /**
   * Counts bank payments without a due date, including those that stay in the sums because their
   * amount is unknown as well.
   */
  undatedPayments: number;
  notes: string[];
}

export interface ForecastSettings {
  /**
   * Without a choice the free balance, `serbest`, is used.
   */
  balanceBasis?: BalanceBasis;
  /** Whether probable collections count too. */
  collections?: 'tumu' | 'kesin';
  /** Planned payments beside those of bank products; they count unless this is false. */
  includeManualPayments?: boolean;
  maxBalanceAgeDays?: number;
}

/** What was paid of a tax since the last balance, which doesn't know of it. */
export interface PaidTax {
  on: string;
  /**
   * Has to be a whole number, since `leftOfPlanned` turns it into a `BigInt`.
   */
  minor: number;
  /** The planned payments that it made, though nobody has marked them. */
  plans?: readonly string[];
}

/** A tax that a return asks for and nobody has planned, or that no balance knows as paid. */
export interface DeclaredTax {
  /** The calendar's row. */
  id: string;
  /**
   * The tax counts only if this company also has an account, a loan payment, a planned payment or
   * an expected collection in the forecast.
   */
  companyId: string;
  title: string;
  dueDate: string;
  /** With what was paid. */
  amountMinor: number;
  paid?: PaidTax | undefined;
}

export interface DeclaredTaxes {
  taxes: readonly DeclaredTax[];
  /** Of which nobody knows whether they were paid. */
  notes: readonly string[];
}

export interface ForecastInput extends ForecastSettings {
  dueItems: readonly DuePayment[];
  balances: readonly EngineBalance[];
  cashflowItems: readonly EngineCashflowItem[];
  /** Since the balances were taken. */
  movedMoney: readonly MovedMoney[];
  unrecordedLoans?: readonly UnrecordedLoans[];
  /**
   * Called twice per forecast, once for the taxes and once for the notes, so both calls should
   * give the same answer. It isn't called at all when `includeManualPayments` is false.
   */
  declaredTaxes: () => DeclaredTaxes;
  rateTable: readonly RateTableRow[];
  asOf: string;
  companyId?: string;
  horizonDays?: number;
  labeler?: Labeler;
}

/** Balance plus collections less payments. */
export function project(balance: Figure, collections: Figure, payments: Figure, waitingNote: string): Figure {
  const parts = [balance, collections, payments];
  const sources = mergeSources(parts.flatMap((part) => part.sources));
  // A value of zero is still an object and passes; only an absent one stops the sum. The names of
  // what is missing are collected from all three parts.
  if (!balance.value || !collections.value || !payments.value)
    return missing(`Bilgi bekleniyor: ${waitingNote}`, sources, missingNamesOf(parts), 'para');
  const value = balance.value.plus(collections.value).minus(payments.value);
  // The result is no more certain than its weakest part. A partial one lists what it lacks and
  // leaves out the parts' notes; otherwise equal notes are joined once.
  const status = worstStatus(parts);
  if (status === 'kismi') return partial(value, sources, missingNamesOf(parts), 'para');
  const note = [...new Set(parts.flatMap((part) => part.note ?? []))].join(' ');
  return figure(value, sources, { status, unit: 'para', note });
}

/** The open items of a kind from the day to the last one, earliest first. */
const openItems =
  (kind: CashflowKind) =>
  (
    items: readonly EngineCashflowItem[],
    scope: CashScope,
    first: string,
    last: string,
  ): EngineCashflowItem[] =>
    items
      .filter(
        (item) =>
          item.kind === kind &&
          isOpenCashflowItem(item) &&
          inCashScope(scope, item) &&
          isDueWithin(item, first, last),
      )
      .sort((a, b) => compareKeys(a.dueDate, b.dueDate) || compareKeys(a.id, b.id));

/** Those still awaited from the day on. */
export const awaitedCollections = openItems('tahsilat');
/** Payments beside those of bank products. */
export const plannedPayments = openItems('odeme');

/**
 * Only a collection can be an estimate here: a planned payment counts in full, whatever its
 * probability says.
 */
export const cashflowMoneyItem = (item: EngineCashflowItem, labeler: Labeler): ConversionItem => ({
  currency: item.currency,
  amount: fromMinor(item.amountMinor),
  sources: [cashflowSource(item, labeler)],
  estimated: item.kind === 'tahsilat' && item.probability === 'olasi',
});

const taxMoneyItem = ({ id, title, dueDate, amountMinor }: DeclaredTax): ConversionItem => ({
  currency: 'TRY',
  amount: fromMinor(amountMinor),
  sources: [src('kayit', id, `Vergi takvimi · ${title}`, { table: 'tax_calendar', date: dueDate })],
});

/** The balance without the taxes that were paid since. */
function lessPaid(balance: Figure, taxes: readonly DeclaredTax[]): Figure {
  // The payment is dressed as a tax item just for its source, dated on the day of payment; the sum
  // below is taken from the taxes themselves.
  const paid = taxes.flatMap((tax) =>
    tax.paid ? taxMoneyItem({ ...tax, dueDate: tax.paid.on, amountMinor: tax.paid.minor }) : [],
  );
  // An unknown balance stays unknown, and without paid taxes the figure keeps its own status and
  // note. Otherwise it becomes an estimate.
  if (!balance.value || !paid.length) return balance;
  const amount = fromMinor(sumMinor(taxes.map((tax) => tax.paid?.minor ?? 0)));
  return figure(
    balance.value.minus(amount),
    [...balance.sources, ...paid.flatMap(({ sources }) => sources)],
    {
      status: 'tahmini',
      unit: 'para',
      note: [balance.note, `Bakiye gününden sonra ödenen ${formatMoney(amount)} vergi düşüldü.`]
        .filter(Boolean)
        .join(' '),
    },
  );
}

/** What is left of the planned payments once the taxes that were paid since the last balance are taken off. */
function leftOfPlanned(
  planned: readonly EngineCashflowItem[],
  taxes: readonly DeclaredTax[],
): EngineCashflowItem[] {
  // Works on a map of what is open, so the input items stay unchanged and two taxes that list the
  // same plan can't use it up twice.
  const left = new Map(planned.map((item) => [item.id, item.amountMinor]));
  for (const { paid } of taxes) {
    // A payment runs through its plans in their order. With 100,000 paid for plans of 60,000 and
    // 50,000, the first falls to 0 and the second to 10,000.
    let minor = BigInt(paid?.minor ?? 0);
    for (const id of paid?.plans ?? []) {
      // A plan that isn't among the items, such as one due after the horizon, has nothing open and
      // uses up none of the payment.
      const open = left.get(id) ?? 0n;
      const part = minor < open ? minor : open;
      left.set(id, open - part);
      minor -= part;
    }
  }
  return planned.flatMap((item) => {
    const amountMinor = left.get(item.id) ?? item.amountMinor;
    // A plan that was paid off is dropped, but one that was entered with zero stays.
    return amountMinor || !item.amountMinor ? { ...item, amountMinor } : [];
  });
}

function notesOf(input: ForecastInput, undated: number): string[] {
  // Looks at the unfiltered items, because the note is needed exactly when `cashForecast` has left
  // some out as money within the group.
  const isOfGroup = !input.cashflowItems.every(leavesGroup);
  const { balanceBasis, collections, includeManualPayments = true } = input;
  return [
    balanceBasis === 'toplam'
      ? 'Bakiye, bloke dahil toplam bakiyedir.'
      : 'Bakiye, bloke düşülmüş serbest bakiyedir.',
    `Ödemeler, vadesi geçmiş olanlarla birlikte taksit ve ürün vadelerini${includeManualPayments ? ', planlı ödemeleri ve beyannamesi verilmiş vergileri' : ''} kapsar${includeManualPayments ? '' : '; planlı ödemeler ve vergiler katılmadı'}.`,
    ...(includeManualPayments
      ? [
          'Beyannamesi henüz verilmemiş ve planlanmamış vergiler bu tahminde yoktur.',
          ...input.declaredTaxes().notes,
        ]
      : []),
    `Vadesi geçmiş tahsilatlar sayılmaz; olası tahsilatlar ${collections === 'kesin' ? 'da katılmadı' : 'tahmini olarak katılır'}.`,
    'Çekler, senetler, çek kredileri, teminat mektupları ve işleyen faiz bu tahminde yoktur. Çekleri ve borç senetlerini 13 Haftalık Nakit Planı gösterir.',
    ...(isOfGroup ? [WITHIN_GROUP_NOTE] : []),
    ...(undated ? [`Vadesi girilmemiş ${undated} ödeme tahmine katılmadı.`] : []),
  ];
}

/** Where each currency's money will stand on the horizon's last day. */
export function cashForecast(input: ForecastInput): CashForecast {
  const {
    asOf,
    companyId,
    rateTable,
    horizonDays = FORECAST_HORIZON_DAYS.value,
    labeler = PLAIN_LABELER,
  } = input;
  const scope = { companyId };
  // Today is the first day of the horizon: 7 days from 2025-11-20 end on 2025-11-26.
  const horizonEnd = addDays(asOf, horizonDays - 1);
  const dueItems = input.dueItems.filter((item) => inCashScope(scope, item));
  const cashflowItems = input.cashflowItems.filter(leavesGroup);
  // An unplanned loan has neither date nor amount, yet it is kept so that the payments say what
  // they lack. The others go by `expectedDay`, which brings in an overdue payment on the day
  // planned for acting on it.
  const dues = dueItems.filter(
    (item) => isUnplanned(item) || (item.expectedDay && item.expectedDay <= horizonEnd),
  );
  const planned =
    input.includeManualPayments === false ? [] : plannedPayments(cashflowItems, scope, '', horizonEnd);
  // Starts today, so overdue collections are not relied on. With `kesin` only the certain ones
  // remain.
  const expected = awaitedCollections(cashflowItems, scope, asOf, horizonEnd).filter(
    ({ probability }) => input.collections !== 'kesin' || probability === 'kesin',
  );
  const { accounts } = accountBalances(input.balances, asOf, {
    companyId,
    maxAgeDays: input.maxBalanceAgeDays,
    labeler,
  });
  // An office files for many companies whose cash nobody watches: no balance of theirs is missing.
  const watched = new Set([...accounts, ...dues, ...planned, ...expected].map((one) => one.companyId));
  // Has to come after the other flows, which decide whose cash is watched. There is no earliest
  // day, so overdue taxes count too. The currency is added so that taxes can be filtered like the
  // other records.
  const taxes = (input.includeManualPayments === false ? [] : input.declaredTaxes().taxes)
    .filter((tax) => watched.has(tax.companyId) && tax.dueDate <= horizonEnd)
    .map((tax) => ({ ...tax, currency: 'TRY' }));

  // Holds planned payments and taxes in full, even those already paid, because it only tells which
  // currencies and companies take part and is never summed.
  const flows = [...dues, ...planned, ...taxes, ...expected];
  const incoming = totalsByCurrency(expected.map((item) => cashflowMoneyItem(item, labeler)));
  // The paid part of a tax leaves the payments here and the balance below. With a balance of
  // 500,000 and a tax of 120,000 of which 50,000 is paid, 450,000 less 70,000 gives 380,000. Taxes
  // paid in full drop out.
  const outgoing = totalsByCurrency([
    ...dues.map(moneyItemOf),
    ...leftOfPlanned(planned, taxes).map((item) => cashflowMoneyItem(item, labeler)),
    ...taxes
      .map((tax) => ({ ...tax, amountMinor: tax.amountMinor - (tax.paid?.minor ?? 0) }))
      .filter(({ amountMinor }) => amountMinor > 0)
      .map(taxMoneyItem),
    ...unrecordedPayments(input.unrecordedLoans, scope),
  ]);
  // An account is enough to give its currency a row, even if no money moves in it.
  const currencies = orderedCurrencies([...accounts, ...flows].map(({ currency }) => currency));
  const byCurrency = currencies.map((currency) => {
    const inCurrency = (record: { currency: string }) => record.currency === currency;
    // Companies with a flow in this currency, whether or not they have an account in it.
    const companies = new Set(flows.filter(inCurrency).map((flow) => flow.companyId));
    const balance = lessPaid(
      openingFigure(
        currency,
        accounts.filter(inCurrency),
        companies,
        input.balanceBasis ?? 'serbest',
        labeler,
        input.movedMoney,
      ),
      taxes.filter(inCurrency),
    );
    // No collections in a currency means zero, not unknown, so the projection can still be made.
    const collections = incoming.find(inCurrency)?.figure ?? zeroMoney();
    const payments = outgoing.find(inCurrency)?.figure ?? zeroMoney();
    const waitingNote = `güncel ${currency} bakiyesini Bakiye ve Bloke ekranından girin.`;
    return {
      currency,
      balance,
      collections,
      payments,
      projected: project(balance, collections, payments, waitingNote),
    };
  });

  // Converts one column of the currency rows. The lira projection is then calculated from the
  // three converted columns, not by converting `projected`.
  const inLira = (field: keyof Projection) =>
    liraTotal(
      byCurrency.map((entry) => ({ currency: entry.currency, figure: entry[field] })),
      rateTable,
      asOf,
    );
  const lira = {
    // Without any record nothing is known of the money, not even that there is none.
    balance: byCurrency.length
      ? inLira('balance')
      : missing('Güncel bakiye girilmemiş; Bakiye ve Bloke ekranından girin.', [], ['güncel bakiye'], 'para'),
    collections: inLira('collections'),
    payments: inLira('payments'),
  };
  // Counted from `dueItems`, since `dues` has already lost the undated payments whose amount is
  // known.
  const undatedPayments = dueItems.filter(({ dueDate }) => !dueDate).length;
  return {
    asOf,
    horizonEnd,
    byCurrency,
    tryEquivalent: {
      ...lira,
      projected: project(lira.balance, lira.collections, lira.payments, 'güncel bakiye veya kur eksik.'),
    },
    undatedPayments,
    notes: notesOf(input, undatedPayments),
  };
}
