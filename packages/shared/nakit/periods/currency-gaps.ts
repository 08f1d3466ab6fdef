/*
 * Sets what is to be paid in each currency against what is to be collected in it, once per company
 * and month and once per currency over the whole span. Dues, planned payments and awaited
 * collections are first brought into one shape, a flow with a month and a side, and flows outside
 * the months asked for are dropped. Payments without a plan are kept apart and join the cells just
 * before these are summed. The note tells of money that the sums leave out.
 */
import { type Labeler, PLAIN_LABELER } from '../../banka/kredi/labeler.ts';
import { compareKeys } from '../../dates/compare-keys.ts';
import { addDays } from '../../dates/iso-date.ts';
import { monthEnd } from '../../dates/months.ts';
import type { ConversionItem } from '../../kur/lira-value.ts';
import { sumItems } from '../../money/bucket.ts';
import { byCurrency, compareCurrency } from '../../money/currency-order.ts';
import { ZERO } from '../../money/decimal.ts';
import { type Figure, figure, partial } from '../../money/figure.ts';
import { formatMoney } from '../../text/display.ts';
import { type DuePayment, isUnplanned, moneyItemOf } from '../daily/due-payments.ts';
import { awaitedCollections, cashflowMoneyItem, plannedPayments } from '../daily/forecast.ts';
import { type CashScope, inCashScope } from '../daily/scope.ts';
import { type UnrecordedLoans, unrecordedPayments } from '../daily/unrecorded-loans.ts';
import { WITHIN_GROUP_NOTE } from '../promises/sister-money.ts';
import type { EngineCashflowItem } from '../records/engine-records.ts';

interface Gap {
  payments: Figure;
  collections: Figure;
  /** Payments less collections: below zero more comes in than goes out. */
  gap: Figure;
}

export interface CurrencyGaps {
  /**
   * collectionEntered tells a month in which no collection is expected from one whose collections
   * are merely small. It looks at the month's own flows alone.
   */
  rows: (Gap & { companyId: string; month: string; currency: string; collectionEntered: boolean })[];
  /** Without what the companies pay one another, which their own rows hold. */
  totals: (Gap & { currency: string })[];
  note: string | null;
}

interface GapInput extends CashScope {
  asOf: string;
  dueItems: readonly DuePayment[];
  unrecordedLoans?: readonly UnrecordedLoans[];
  cashflowItems: readonly EngineCashflowItem[];
  fromMonth: string;
  toMonth: string;
  labeler?: Labeler;
}

/**
 * One movement of money, whatever record it came from. Without a day its month is the empty
 * string, which sorts before any real month, so such a flow can't pass the filter by months.
 */
interface Flow {
  companyId: string;
  month: string;
  currency: string;
  side: 'payments' | 'collections';
  money: ConversionItem;
  isWithinGroup: boolean;
}

type FlowField = 'companyId' | 'currency' | 'isWithinGroup';

/**
 * A side without a value counts as zero: payments of 500 against no collections leave a gap of
 * 500. Where some payments lack an amount, the gap is marked partial and carries their list along.
 */
function gapOf(flows: readonly Flow[]): Gap {
  const sum = (side: Flow['side']) =>
    sumItems(flows.filter((flow) => flow.side === side).map(({ money }) => money));
  const [payments, collections] = [sum('payments'), sum('collections')];
  const value = (payments.value ?? ZERO).minus(collections.value ?? ZERO);
  const sources = [...payments.sources, ...collections.sources];
  const gap = payments.missing?.length
    ? partial(value, sources, payments.missing, 'para')
    : figure(value, sources, { unit: 'para' });
  return { payments, collections, gap };
}

/**
 * Amounts are summed and written per currency, since sums of different currencies can't be added
 * without a rate. With nothing overdue the list is empty, so no sentence gets into the note.
 */
function overdueNote(overdue: readonly EngineCashflowItem[]): string[] {
  const amounts = byCurrency(overdue).map(([currency, items]) =>
    formatMoney(sumItems(items.map((item) => cashflowMoneyItem(item, PLAIN_LABELER))).value, currency),
  );
  return amounts.length
    ? [
        `${overdue.length} beklenen tahsilat (${amounts.join(', ')}), vadesi geçtiği için katılmadı; yeni vadesini girin.`,
      ]
    : [];
}

/**
 * Each currency's payments against its own collections, month by month: no rate comes into it. What is overdue is to be
 * paid now, while nobody can count on an overdue collection.
 */
export function currencyGaps({
  asOf,
  dueItems,
  unrecordedLoans,
  cashflowItems,
  fromMonth,
  toMonth,
  labeler = PLAIN_LABELER,
  ...scope
}: GapInput): CurrencyGaps {
  const last = monthEnd(toMonth);
  // Months are compared as text, which works because "2025-09" sorts before "2025-10"; fromMonth
  // and toMonth both belong to the span.
  const within = ({ month }: Flow) => month >= fromMonth && month <= toMonth;
  const flow = (
    { companyId, currency, isWithinGroup }: Pick<EngineCashflowItem, FlowField>,
    day: string | null,
    side: Flow['side'],
    money: ConversionItem,
  ): Flow => ({
    companyId,
    month: day?.slice(0, 7) ?? '',
    currency,
    side,
    money,
    isWithinGroup: isWithinGroup === true,
  });
  const own = dueItems.filter((item) => inCashScope(scope, item));
  // Planned payments are asked for from the empty date on, so overdue ones come too and are moved
  // to asOf: with asOf 2025-03-10, one of 2025-02-27 counts in March. Collections start at asOf
  // instead.
  const flows = [
    ...own.map((item) => flow(item, item.expectedDay, 'payments', moneyItemOf(item))),
    ...plannedPayments(cashflowItems, scope, '', last).map((item) =>
      flow(item, item.payDay < asOf ? asOf : item.payDay, 'payments', cashflowMoneyItem(item, labeler)),
    ),
    ...awaitedCollections(cashflowItems, scope, asOf, last).map((item) =>
      flow(item, item.payDay, 'collections', {
        ...cashflowMoneyItem(item, labeler),
        estimated: false,
      }),
    ),
  ].filter(within);
  // It may fall due in any month.
  const unplanned = [
    ...own.filter(isUnplanned).map((item) => flow(item, null, 'payments', moneyItemOf(item))),
    ...unrecordedPayments(unrecordedLoans, scope).map((loans) => flow(loans, null, 'payments', loans)),
  ];
  // The same unplanned payments join each month's cell of their company and currency. The rows of
  // several months therefore hold them repeatedly and mustn't be added up to get a total.
  const withUnplanned = (cell: readonly Flow[], isOfCell: (open: Flow) => boolean) =>
    gapOf([...cell, ...unplanned.filter(isOfCell)]);
  // A row arises only from a flow within the span, so a company with nothing but unplanned
  // payments in a currency gets no row for it. The first flow of a cell lends the row its company,
  // month and currency, which are the same throughout the cell.
  const rows = [
    ...Map.groupBy(flows, ({ companyId, month, currency }) => `${month}:${companyId}:${currency}`).values(),
  ]
    .flatMap((cell) =>
      cell.slice(0, 1).map(({ companyId, month, currency }) => ({
        companyId,
        month,
        currency,
        ...withUnplanned(cell, (open) => open.companyId === companyId && open.currency === currency),
        collectionEntered: cell.some(({ side }) => side === 'collections'),
      })),
    )
    .sort(
      (a, b) =>
        compareKeys(a.month, b.month) ||
        compareKeys(a.companyId, b.companyId) ||
        compareCurrency(a.currency, b.currency),
    );
  // Totals are built from the flows, not from the rows, so each unplanned payment is in them once.
  // Currencies are gathered before the group's own flows are taken out, so a currency used only
  // within the group still has its line.
  const totals = byCurrency(flows).map(([currency, all]) => ({
    currency,
    ...withUnplanned(
      all.filter(({ isWithinGroup }) => !isWithinGroup),
      (open) => open.currency === currency,
    ),
  }));
  // The overdue ones end on the day before asOf and the counted ones begin on asOf, so the two
  // spans share no day.
  const notes = [
    ...overdueNote(awaitedCollections(cashflowItems, scope, '', addDays(asOf, -1))),
    ...(flows.some(({ isWithinGroup }) => isWithinGroup) ? [WITHIN_GROUP_NOTE] : []),
  ];
  return { rows, totals, note: notes.join(' ') || null };
}
