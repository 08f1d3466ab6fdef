// Amounts to pay to banks, each in its month and with its value in lira.
import { monthOf } from '../../dates/months.ts';
import { type LiraConverter, liraConverter } from '../../kur/lira-value.ts';
import type { RateTableRow } from '../../kur/rate-lookup.ts';
import { sumItems } from '../../money/bucket.ts';
import { orderedCurrencies } from '../../money/currency-order.ts';
import { type Decimal, ZERO } from '../../money/decimal.ts';
import { type Figure, missing, partial } from '../../money/figure.ts';
import { dedupeIssues, type Issue } from '../../money/issue.ts';
import { mergeSources } from '../../money/merge-sources.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import { compareText } from '../../text/folding.ts';
import type { PaymentCategory } from '../plan/breakdown.ts';
import { AMOUNT_EXCLUDING_ISSUES } from './financing-cost.ts';

export interface EntryOwner {
  /** None for a commission that was entered by hand. */
  productId: string | null;
  companyId: string;
  bankId: string;
  currency: string;
  title: string;
}

/**
 * An amount in its own currency beside its lira value, which may be missing. The three installment
 * fields are set together or are all null.
 */
export interface PaymentEntry extends EntryOwner {
  id: string;
  installmentId: string | null;
  installmentNo: number | null;
  installmentCount: number | null;
  month: string;
  dueDate: string | null;
  category: PaymentCategory;
  native: Decimal;
  tryEquivalent: Figure;
  note: string;
  estimated: boolean;
  sources: SourceRef[];
  paymentWindowStart?: string;
}

/**
 * Only an absent value counts as unpriced; a lira value of zero is a value.
 */
const unpricedCurrencies = (entries: readonly PaymentEntry[]) =>
  orderedCurrencies(entries.flatMap((entry) => (entry.tryEquivalent.value ? [] : entry.currency)));

/** The sum in lira; without the rate of one entry there is none. */
export function sumEntries(entries: readonly PaymentEntry[]): Figure {
  // With 100 TRY and 10 USD that has no rate, the result is a missing figure, not 100. It still
  // carries the sources of both entries.
  const currencies = unpricedCurrencies(entries);
  if (currencies.length)
    return missing(
      `Kur eksik olduğu için TL karşılığı hesaplanmadı: ${currencies.join(', ')} kuru bekleniyor.`,
      mergeSources(entries.flatMap((entry) => entry.sources)),
      currencies.map((currency) => `${currency} kuru`),
      'para',
    );
  // The sum is fed with an estimate if either the amount itself or the rate behind its lira value
  // is one.
  return sumItems(
    entries.map(({ tryEquivalent: lira, sources, estimated }) => ({
      amount: lira.value ?? ZERO,
      sources,
      estimated: estimated || lira.status === 'tahmini',
    })),
  );
}

/** In lira; "converted" is the part of the total that is owed in other currencies. */
export interface PaymentTotals extends Record<PaymentCategory | 'total' | 'converted', Figure> {
  hasForeign: boolean;
}

/** `excluded` names what will be paid too, but is in no entry. */
export function paymentTotals(
  entries: readonly PaymentEntry[],
  excluded: readonly string[] = [],
): PaymentTotals {
  // The excluded names aren't split by category, so each figure that has a value becomes partial.
  // A missing figure stays missing, as it has no value to qualify. The default covers categories
  // without entries.
  const sum = (own: readonly PaymentEntry[] = []) => {
    const total = sumEntries(own);
    return excluded.length && total.value ? partial(total.value, total.sources, excluded, 'para') : total;
  };
  const of = Object.groupBy(entries, (entry) => entry.category);
  // This cuts across the categories and must not be added to the total. Interest of 100 TRY and
  // principal of 10 USD at a rate of 40 give a total of 500, of which 400 is converted.
  const foreign = entries.filter((entry) => entry.currency !== 'TRY');
  return {
    principal: sum(of.principal),
    interest: sum(of.interest),
    commission: sum(of.commission),
    other: sum(of.other),
    unallocated: sum(of.unallocated),
    total: sum(entries),
    converted: sum(foreign),
    hasForeign: foreign.length > 0,
  };
}

export interface FinancingChargesReport {
  months: readonly string[];
  entries: PaymentEntry[];
  issues: Issue[];
  totals: PaymentTotals;
  /**
   * Currencies for which at least one entry has no lira value; the totals that contain such an
   * entry are missing.
   */
  missingCurrencies: string[];
}

interface EntryExtra {
  installment?: { id: string; no: number; count: number };
  dueDate?: string | null;
  estimated?: boolean;
  sources?: readonly SourceRef[];
  windowStart?: string | undefined;
}

/** Collects the entries of one report. */
export class EntryBuilder {
  /**
   * Open to the caller, who pushes issues while adding entries. They are read only in finish, so
   * one that is pushed later has no effect on the report.
   */
  readonly issues: Issue[] = [];
  readonly #entries: PaymentEntry[] = [];
  readonly #months: readonly string[];
  /**
   * One converter, bound to the rates and to asOf, serves all entries, whatever their month.
   */
  readonly #toLira: LiraConverter;
  readonly #thisMonth: string;

  constructor(rateTable: readonly RateTableRow[], asOf: string, months: readonly string[]) {
    this.#months = months;
    this.#toLira = liraConverter(rateTable, asOf);
    this.#thisMonth = monthOf(asOf);
  }

  /**
   * Adds an entry, or silently nothing if the month isn't one of the report's or the amount is
   * zero or negative. Callers can therefore offer amounts without checking them first.
   */
  add(
    owner: EntryOwner,
    month: string,
    category: PaymentCategory,
    native: Decimal,
    note: string,
    { installment, dueDate = null, estimated = false, sources = [], windowStart }: EntryExtra = {},
  ): void {
    if (!this.#months.includes(month) || !native.greaterThan(0)) return;
    const tryEquivalent = this.#toLira(native, owner.currency);
    // The serial keeps ids apart when one product has two amounts of the same category and month.
    // A third entry may get p1:-:interest:2025-03:3. It counts only entries that were kept, so an
    // id depends on the order of adding and can change from one report to the next.
    const serial = this.#entries.length + 1;
    this.#entries.push({
      ...owner,
      id: [owner.productId ?? 'manuel', installment?.id ?? '-', category, month, serial].join(':'),
      installmentId: installment?.id ?? null,
      installmentNo: installment?.no ?? null,
      installmentCount: installment?.count ?? null,
      month,
      dueDate,
      category,
      native,
      tryEquivalent,
      note,
      // What was paid in an earlier month cost its own day's rate, not today's.
      estimated: estimated || (owner.currency !== 'TRY' && month < this.#thisMonth),
      sources: [...sources, ...tryEquivalent.sources],
      ...(windowStart && { paymentWindowStart: windowStart }),
    });
  }

  /**
   * Sorts a copy, so the order of adding, on which equal entries fall back, stays as it was. An
   * entry without a due date is compared as empty text.
   */
  finish(): FinancingChargesReport {
    const entries = this.#entries.toSorted(
      (a, b) =>
        compareText(a.month, b.month) ||
        compareText(a.bankId, b.bankId) ||
        compareText(a.dueDate ?? '', b.dueDate ?? '') ||
        compareText(a.title, b.title),
    );
    const issues = dedupeIssues(this.issues);
    // Only issues that keep an amount out of the entries make the totals partial; the others are
    // just reported. Their messages serve as the names of what is excluded, and the set keeps two
    // issues with the same text from naming it twice.
    const excluding = issues.filter(({ code }) => AMOUNT_EXCLUDING_ISSUES.includes(code));
    const totals = paymentTotals(entries, [...new Set(excluding.map(({ message }) => message))]);
    return { months: this.#months, entries, issues, totals, missingCurrencies: unpricedCurrencies(entries) };
  }
}
