// For which of a company's deadlines a payment is by its words and its day.
import { compareKeys, NO_DATE } from '#shared/dates/compare-keys.ts';
import { addDays, daysBetween } from '#shared/dates/iso-date.ts';
import { monthOf } from '#shared/dates/months.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { TAX_COVER_WINDOW_DAYS, UNPAID_TAX_TOLD_DAYS } from '#shared/nakitplan/plan.ts';
import { monthsPaidBy, quarterPaidBy, yearPaidBy } from '#shared/parametre/payment-months.ts';
import { taxesPaidBy } from '#shared/parametre/payment-title.ts';
import { isDeferredTax, mayNameFee, namesBothInstalments } from '#shared/parametre/tax-deadline.ts';
import type { FiscalYears } from '#shared/sirket/periods/fiscal-year.ts';
import { quarterOf } from '#shared/sirket/periods/period-label.ts';
import type { CashflowItemRow } from '../../../nakit/cashflow-items.ts';
import type { TaxDeadlineRow } from '../../tax-calendar.ts';
import type { PaymentWithoutMonth, SlipPayment } from './by-hand.ts';
import {
  halfOf,
  halvesNamedBy,
  holds,
  isOfSame,
  isPayableOn,
  type Months,
  monthsOf,
  PAYABLE_FROM,
  STAMP_DUTY,
  taxesOf,
} from './deadline-words.ts';

/** A company's returns. */
export interface Returns {
  firstFilingOf(deadline: TaxDeadlineRow): { filedAt: string | null } | null;
  /** Whether a month's return is one of three months. */
  isByQuarter(deadline: TaxDeadlineRow): boolean;
}

/** Whether a payment may be of what a deadline's slip asked for by then. */
export type HasSlip = (payment: CashflowItemRow, deadline: TaxDeadlineRow) => boolean;

interface Among {
  deadlines: readonly TaxDeadlineRow[];
  years: FiscalYears | undefined;
  returns: Returns;
  hasSlip: HasSlip;
}

export interface NamedDeadlines extends Partial<PaymentWithoutMonth & SlipPayment> {
  covered: readonly TaxDeadlineRow[];
  /** Its title names the tax. */
  isNamed: boolean;
  /** Where it names taxes and no month: their nearest deadlines, unless all have passed. */
  next?: readonly TaxDeadlineRow[];
}

/** A payment among the deadlines that it may be for. */
class Words {
  readonly item: CashflowItemRow;
  readonly deadlines: readonly TaxDeadlineRow[];
  readonly isDeferred: boolean;
  readonly #among: Among;
  readonly #ofTaxes = new Map<string, readonly TaxDeadlineRow[]>();

  constructor(item: CashflowItemRow, among: Among) {
    this.item = item;
    this.isDeferred = isDeferredTax(item.title);
    // "7440 Ocak KDV taksiti" falls due in January: that month's tax can't have been deferred yet.
    this.deadlines = this.isDeferred
      ? among.deadlines.filter(({ dueDate }) => dueDate <= item.dueDate)
      : among.deadlines;
    this.#among = among;
  }

  /** The deadlines of a tax that it names. */
  ofTax(tax: string): readonly TaxDeadlineRow[] {
    const known = this.#ofTaxes.get(tax);
    if (known) return known;
    const isSame = isOfSame(this.item.title);
    const its = this.deadlines.filter((deadline) => taxesOf(deadline).has(tax) && isSame(deadline));
    this.#ofTaxes.set(tax, its);
    return its;
  }

  daysLate({ dueDate }: TaxDeadlineRow): number {
    return daysBetween(dueDate, this.item.dueDate) ?? 0;
  }

  nearestFirst(deadlines: readonly TaxDeadlineRow[]): TaxDeadlineRow[] {
    if (deadlines.length < 2) return [...deadlines];
    return deadlines
      .map((deadline) => ({ deadline, gap: Math.abs(this.daysLate(deadline)) }))
      .sort((a, b) => a.gap - b.gap)
      .map(({ deadline }) => deadline);
  }

  near(): TaxDeadlineRow[] {
    const reach = TAX_COVER_WINDOW_DAYS.value;
    const [from, to] = [addDays(this.item.dueDate, -reach), addDays(this.item.dueDate, reach)];
    return this.nearestFirst(this.deadlines.filter(({ dueDate }) => dueDate >= from && dueDate <= to));
  }

  isFiled(deadline: TaxDeadlineRow, unknownOn = deadline.dueDate): boolean {
    const filing = this.#among.returns.firstFilingOf(deadline);
    return filing !== null && (filing.filedAt ?? unknownOn) <= this.item.dueDate;
  }

  /** The slips that it may pay, the nearest first. */
  slips(mayBe: (deadline: TaxDeadlineRow) => boolean): TaxDeadlineRow[] {
    const { hasSlip } = this.#among;
    return this.nearestFirst(
      this.deadlines.filter((deadline) => mayBe(deadline) && hasSlip(this.item, deadline)),
    );
  }

  isNear(deadline: TaxDeadlineRow): boolean {
    return Math.abs(this.daysLate(deadline)) <= UNPAID_TAX_TOLD_DAYS.value;
  }

  /** The months of a tax that it names; a quarter's, where its return is one of three months. */
  monthsOfTax(tax: string): readonly string[] {
    const { years, returns } = this.#among;
    const quarter = tax === 'gecicivergi' ? [] : quarterPaidBy(this.item);
    const last = quarter.length
      ? this.deadlines.find(
          (deadline) => taxesOf(deadline).has(tax) && monthsOf(deadline)?.last === quarter.at(-1),
        )
      : undefined;
    if (last && returns.isByQuarter(last)) return quarter;
    const quarterEndedBy = years && ((month: string) => years.taxQuarterNamed(quarterOf(month))?.number);
    return monthsPaidBy(this.item, tax, quarterEndedBy);
  }
}

/** “Ocak vergileri” are those of January once its returns are filed: one payment then pays all, though they were due days apart. */
function taxesOfMonths(words: Words): TaxDeadlineRow[] {
  const months = monthsPaidBy(words.item);
  if (!months.length) return [];
  return words.deadlines.filter((deadline) => {
    const its = monthsOf(deadline);
    return its?.first === its?.last && months.includes(its?.first ?? '') && words.isFiled(deadline);
  });
}

/** Of a tax that is paid in halves those of the payment's year, or of an earlier one that it names. */
function bothHalves(
  { item }: Words,
  its: readonly TaxDeadlineRow[],
  year: Months | null | undefined,
): TaxDeadlineRow[] {
  const all = its.filter(halfOf);
  const ofThisYear = all.filter(({ dueDate }) => dueDate.startsWith(item.dueDate.slice(0, 'yyyy'.length)));
  // “2026 gelir vergisi” is the one that is paid in 2026 as well.
  const isEarlier = ofThisYear.some((one) => year && year.last < (monthsOf(one)?.first ?? ''));
  return isEarlier ? all.filter((one) => holds(year ?? null, monthsOf(one))) : ofThisYear;
}

/** What was paid long after its day, or before it. */
function notNearest(
  words: Words,
  tax: string,
  its: readonly TaxDeadlineRow[],
  months: Months | null | undefined,
): TaxDeadlineRow | undefined {
  const { item } = words;
  const ofMonths = its
    .filter((deadline) => months && holds(monthsOf(deadline), months))
    .sort((a, b) => compareKeys(a.dueDate, b.dueDate));
  if (ofMonths.length) return ofMonths.findLast(({ dueDate }) => dueDate <= item.dueDate) ?? ofMonths[0];
  if (words.isDeferred) return undefined;
  // Until its next deadline a late payment is for the last one.
  const [latest] = words.nearestFirst(its.filter((deadline) => words.daysLate(deadline) > 0));
  const payable = its.find((deadline) => isPayableOn(item.dueDate, tax, deadline));
  const isNearEnough = (deadline: TaxDeadlineRow) => {
    if (payable) return deadline === payable;
    if (words.daysLate(deadline) > 0) return deadline === latest && !isOpenCashflowItem(item);
    return words.isNear(deadline) && words.isFiled(deadline, '');
  };
  // Of a tax that is due several times a year a title may name the year alone.
  const ofYear = months ? its.filter((deadline) => holds(months, monthsOf(deadline))) : its;
  return words.nearestFirst(ofYear.filter(isNearEnough))[0];
}

/** The deadlines of a tax that a payment names. */
function deadlinesOfTax(words: Words, tax: string): readonly TaxDeadlineRow[] {
  const { item, isDeferred } = words;
  const its = words.ofTax(tax);
  const [half, other] = halvesNamedBy(item, tax);
  if (half && !other)
    return words.nearestFirst(its.filter((deadline) => halfOf(deadline) === half)).slice(0, 1);
  const several = half ? [] : words.monthsOfTax(tax);
  const [first, last = first] = [several[0], several.at(-1)];
  const ofSeveral = its.filter((deadline) => {
    const own = several.length > 1 ? monthsOf(deadline) : null;
    return own && several.some((month) => own.first <= month && month <= own.last);
  });
  if (ofSeveral.length) return ofSeveral;
  const months = first && last ? { first, last } : yearPaidBy(item.title);
  if (other || (!isDeferred && namesBothInstalments(item.title))) {
    const halves = bothHalves(words, its, first ? null : months);
    if (halves.length) return halves;
  }
  const nearest = words.near().find((deadline) => its.includes(deadline));
  const isLater = isDeferred || !nearest || (months && months.last < (monthsOf(nearest)?.first ?? ''));
  return [isLater ? notNearest(words, tax, its, months) : nearest].flatMap((deadline) => deadline ?? []);
}

/**
 * Of each tax that a payment names without a month the nearest deadline, unless all have passed: the withheld tax may be due days
 * before the VAT that is paid with it.
 */
function nextOfTaxes(words: Words, taxes: readonly string[]): TaxDeadlineRow[] {
  const { item } = words;
  if (yearPaidBy(item.title) || taxes.some((tax) => words.monthsOfTax(tax).length > 0)) return [];
  const nearest = taxes.flatMap((tax) => words.nearestFirst(words.ofTax(tax))[0] ?? []);
  // Both halves of a year's tax ask for as much.
  const isOver = (deadline: TaxDeadlineRow) =>
    !halfOf(deadline) && (monthsOf(deadline)?.last ?? NO_DATE) < monthOf(item.dueDate);
  const isToCome = nearest.some(({ dueDate }) => item.dueDate <= dueDate);
  return isToCome && nearest.length === taxes.length && nearest.every(isOver) ? nearest : [];
}

/** What a payment that names taxes covers, and for which others of its tax its amount may prove it to be. */
function ofNamedTaxes(words: Words, [tax = '', ...others]: readonly string[]): NamedDeadlines {
  const { item } = words;
  const covered = [tax, ...others].flatMap((one) => deadlinesOfTax(words, one));
  if (words.isDeferred) return { covered, isNamed: true };
  const next = nextOfTaxes(words, [tax, ...others]);
  if (others.length) return { covered, isNamed: true, next };
  const months = words.monthsOfTax(tax);
  if (tax === STAMP_DUTY && !covered.some((deadline) => words.isFiled(deadline))) {
    const isOfMonth = (deadline: TaxDeadlineRow) =>
      !months.length || months.includes(monthsOf(deadline)?.last ?? '');
    return { covered, isNamed: true, slips: words.slips(isOfMonth) };
  }
  if (months.length || yearPaidBy(item.title)) return { covered, isNamed: true };
  const filed = words
    .ofTax(tax)
    .filter((deadline) => words.isFiled(deadline))
    .sort((a, b) => compareKeys(b.dueDate, a.dueDate));
  if (!(tax in PAYABLE_FROM)) return { covered, isNamed: true, filed, next };
  // The slips of both halves may have been written at once: a second payment is for the later one.
  const [first] = covered;
  const since = filed.filter(({ dueDate }) => first && dueDate >= first.dueDate).reverse();
  return { covered, isNamed: true, filed: since, areHalves: true };
}

export function namedDeadlines(item: CashflowItemRow, among: Among): NamedDeadlines {
  const paid = taxesPaidBy(item.title);
  if (!paid) return { covered: [], isNamed: true };
  const words = new Words(item, among);
  const taxes = [...paid];
  if (item.source !== 'vergi' || mayNameFee(item.title)) {
    const isOfNamed = (deadline: TaxDeadlineRow) =>
      !taxes.length || taxes.some((tax) => taxesOf(deadline).has(tax));
    const slips = words.slips((deadline) => words.isNear(deadline) && isOfNamed(deadline));
    return { covered: [], isNamed: true, slips };
  }
  if (taxes.length) return ofNamedTaxes(words, taxes);
  if (words.isDeferred) return { covered: [], isNamed: false };
  const ofMonths = taxesOfMonths(words);
  return {
    covered: ofMonths.length ? ofMonths : words.near(),
    isNamed: false,
    slips: words.slips((deadline) => words.isNear(deadline)),
  };
}
