/*
 * Builds the views that look at cash over a period: currency gaps, payment density, financing
 * charges and maturities. Each function takes data that is already loaded and the caller's
 * filters, hands both to a shared calculation, and converts the amounts and their sources for
 * sending. The views by month start from the month of the data's own date when none is chosen; the
 * maturity view works with a range and pages instead.
 */
import { financingChargesReport } from '#shared/banka/maliyet/financing-charges.ts';
import { manualCommissionReport } from '#shared/banka/maliyet/manual-commissions.ts';
import type { PaymentEntry } from '#shared/banka/maliyet/payment-entries.ts';
import { paymentMatrix } from '#shared/banka/maliyet/payment-matrix.ts';
import type { InputOf, ProcedureContract } from '#shared/contracts/define.ts';
import {
  type FinancingView,
  type FxGapView,
  type financingGet,
  type fxGapGet,
  MATURITY_PAGE_SIZE,
  type MaturityView,
  type maturityCalendarGet,
  type PaymentDensityView,
  type paymentDensityGet,
} from '#shared/contracts/nakit/period-views.ts';
import { addMonths, monthOf } from '#shared/dates/months.ts';
import { decimalText } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { duePayments } from '#shared/nakit/daily/due-payments.ts';
import { currencyGaps } from '#shared/nakit/periods/currency-gaps.ts';
import { maturitiesWithin, maturityCalendar } from '#shared/nakit/periods/maturity-calendar.ts';
import { paymentDensity } from '#shared/nakit/periods/payment-density.ts';
import { cappedFigures } from '#shared/wire/capped-figures.ts';
import { toFigureDto, toSourceRefDto } from '#shared/wire/figure-dto.ts';
import type { CashNames, NakitData } from '../records/cash-data.ts';
import { dueItemDto, issueDto } from '../records/dtos.ts';

/**
 * The company is no filter here: which companies a view covers is decided by the data handed in.
 */
type Filters<Contract extends ProcedureContract> = Omit<InputOf<Contract>, 'companyId'>;

/** Of more rows each amount comes with its first source only; the window asks for the others when one is opened. */
const MANY_GAPS = 200;

export function fxGapView(
  data: NakitData,
  { bankId, currency, months, fromMonth = monthOf(data.asOf) }: Filters<typeof fxGapGet>,
): FxGapView {
  const { asOf, labeler } = data;
  // Both ends are included, hence the minus one: 3 months from 2024-11 run to 2025-01, and 1 month
  // ends where it starts.
  const toMonth = addMonths(fromMonth, months - 1);
  const gaps = currencyGaps({
    asOf,
    dueItems: duePayments(data),
    unrecordedLoans: data.unrecordedLoans,
    cashflowItems: data.cashflowWithPromises,
    fromMonth,
    toMonth,
    bankId,
    currency,
    labeler,
  });
  // With exactly 200 rows the usual cap applies; from 201 on, each amount keeps one source.
  return { asOf, fromMonth, toMonth, ...cappedFigures(gaps, gaps.rows.length > MANY_GAPS ? 1 : undefined) };
}

export function paymentDensityView(
  data: NakitData,
  { bankId, currency, month = monthOf(data.asOf) }: Filters<typeof paymentDensityGet>,
): PaymentDensityView {
  const { asOf, rateTable } = data;
  const { days, maxCount } = paymentDensity({
    dueItems: duePayments(data),
    month,
    rateTable,
    asOf,
    bankId,
    currency,
  });
  // The items are taken out of each day before its figures are capped, because they have a
  // converter of their own.
  return {
    asOf,
    month,
    maxCount,
    days: days.map(({ items, ...day }) => ({
      ...cappedFigures(day),
      items: items.map((item) => dueItemDto(item, data)),
    })),
  };
}

function entryDto(entry: PaymentEntry, names: CashNames): FinancingView['entries'][number] {
  // The rate isn't stored on the entry itself but found among the sources of its lira equivalent.
  // An entry without such a source, or whose source has no amount, is sent with a null rate.
  const rate = entry.tryEquivalent.sources.find(({ kind }) => kind === 'kur');
  return {
    ...entry,
    bankName: names.bankName(entry.bankId),
    nativeMinor: decimalToMinor(entry.native),
    tryEquivalent: toFigureDto(entry.tryEquivalent),
    rate: rate?.amount
      ? { value: decimalText(rate.amount), date: rate.date ?? null, label: rate.label }
      : null,
  };
}

/** The commissions that were entered by hand stand beside the estimates, never among them. */
export function financingView(
  data: NakitData,
  { bankId, months: count, startMonth = monthOf(data.asOf) }: Filters<typeof financingGet>,
): FinancingView {
  const { asOf, products, payments, rateTable, banks, companies, labeler } = data;
  // One window serves both the charges and the manual commissions, so the two cover the same
  // months. It is also spread into the answer.
  const window = { asOf, startMonth, endMonth: addMonths(startMonth, count - 1) };
  const { months, entries, totals, issues } = financingChargesReport({
    ...window,
    products,
    earlierTerms: data.earlierTerms(),
    payments,
    rateTable,
    bankId,
    banks,
    companies,
  });
  // The matrix holds just the companies that have an entry. Filtering the full list, rather than
  // listing the set, keeps the companies in their given order.
  const charged = new Set(entries.map(({ companyId }) => companyId));
  const matrix = paymentMatrix(
    entries,
    companies.map(({ id }) => id).filter((id) => charged.has(id)),
    months,
  );
  const manual = manualCommissionReport({
    ...window,
    rows: data.manualCommissions,
    rateTable,
    bankId,
    labeler,
  });
  return {
    ...window,
    ...cappedFigures({ months, totals, matrix, manual }),
    entries: entries.map((entry) => entryDto(entry, data)),
    issues: issues.map((found) => issueDto(found, data)),
  };
}

export function maturityView(
  data: NakitData,
  { bankId, range, offset, whole }: Filters<typeof maturityCalendarGet>,
): MaturityView {
  const { asOf } = data;
  // The calendar is worked out for the whole range and narrowed afterwards, because the overdue
  // list needs outflows that a narrower range may leave out. The range stands after the spread so
  // that it isn't overridden.
  const all = maturityCalendar({ ...data, bankId, range: 'all' });
  const shown = maturitiesWithin(all, range, asOf);
  // The end is exclusive, so shown[end] is the first event after the page, and its date becomes
  // nextDate, or null when nothing follows. With a page size of 50, offset 50 would give positions
  // 50 to 99 and the date of position 100. Asking for the whole still starts at the offset.
  const end = whole ? shown.length : offset + MATURITY_PAGE_SIZE;
  // The total counts the range, not the page. For the range 'all' the separate overdue list is
  // left empty; otherwise it holds outflows whose pay day is before the data's date.
  return {
    asOf,
    overdue: range === 'all' ? [] : all.filter(({ payDay, cashOutflow }) => cashOutflow && payDay < asOf),
    total: shown.length,
    nextDate: shown[end]?.dueDate ?? null,
    events: shown.slice(offset, end).map((event) => ({
      ...event,
      amount: event.amount && toFigureDto(event.amount),
      sources: event.sources.map(toSourceRefDto),
    })),
  };
}
