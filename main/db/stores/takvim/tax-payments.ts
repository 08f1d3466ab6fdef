// Tax payments that were entered by hand, for no deadline of the calendar.
import { compareKeys } from '#shared/dates/compare-keys.ts';
import { addDays, daysBetween } from '#shared/dates/iso-date.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { TAX_COVER_WINDOW_DAYS, UNPAID_TAX_TOLD_DAYS } from '#shared/nakitplan/plan.ts';
import { monthsPaidBy, quarterPaidBy, yearPaidBy } from '#shared/parametre/payment-months.ts';
import { taxesPaidBy } from '#shared/parametre/payment-title.ts';
import {
  instalmentNamedIn,
  isDeferredTax,
  mayNameFee,
  monthsOfLabel,
  namesBothInstalments,
  provisionalTaxQuarter,
  taxesNamedIn,
} from '#shared/parametre/tax-deadline.ts';
import type { FiscalYears } from '#shared/sirket/periods/fiscal-year.ts';
import { monthsOfPeriod, quarterOf } from '#shared/sirket/periods/period-label.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import type { CashflowItemRow } from '../nakit/cashflow-items.ts';
import type { TaxDeadlineRow, taxDeadlinesBetween } from './tax-calendar.ts';

/** A company's returns. */
interface Returns {
  firstFilingOf(deadline: TaxDeadlineRow): { filedAt: string | null } | null;
  /** Whether a month's return is one of three months. */
  isByQuarter(deadline: TaxDeadlineRow): boolean;
}

/** Whether a payment may be of what a deadline's slip asked for by then. */
type HasSlip = (payment: CashflowItemRow, deadline: TaxDeadlineRow) => boolean;

const taxesNamed = new WeakMap<TaxDeadlineRow, ReadonlySet<string>>();

/** Many companies have the same deadlines. */
function taxesOf(deadline: TaxDeadlineRow): ReadonlySet<string> {
  const { taxType, title, note } = deadline;
  const taxes = taxesNamed.get(deadline) ?? taxesNamedIn(`${taxType} ${title} ${note ?? ''}`);
  taxesNamed.set(deadline, taxes);
  return taxes;
}

/** Of partners and the self-employed: no part of what is owed for the staff. */
export const paysOwnPremium = (title: string): boolean =>
  /\bbag[- ]?kur/.test(title) && !/\b(?:sgk|ssk)\b(?!\W*bag)/.test(title);

/** Unless both name an instalment, and another one, or the payment is a premium for oneself. */
function isOfSame({ title, periodLabel }: TaxDeadlineRow, payment: string): boolean {
  const [owed, own] = [title, payment].map((name) => paysOwnPremium(normalizeForSearch(name)));
  if (own && !owed) return false;
  const paid = namesBothInstalments(payment) ? undefined : instalmentNamedIn(payment);
  return !paid || (instalmentNamedIn(`${title} ${periodLabel}`) ?? paid) === paid;
}

const STAMP_DUTY = 'damgavergisi';

export const namesStampDuty = (title: string): boolean => taxesPaidBy(title)?.has(STAMP_DUTY) ?? false;

/** The months from which taxes without a return may be paid (197 md. 9, 1319 md. 30). */
const PAYABLE_FROM: Readonly<Record<string, readonly string[]>> = {
  mtv: ['01', '07'],
  emlakvergisi: ['03', '11'],
};

function isPayableOn(day: string, tax: string, { dueDate }: TaxDeadlineRow): boolean {
  const first = PAYABLE_FROM[tax]?.findLast((month) => month <= dueDate.slice('yyyy-'.length));
  return first !== undefined && `${dueDate.slice(0, 'yyyy-'.length)}${first}-01` <= day && day <= dueDate;
}

const halfOf = ({ title, periodLabel }: TaxDeadlineRow) => instalmentNamedIn(`${title} ${periodLabel}`);

/**
 * “Ocak ve Temmuz MTV” names the months in which such a tax falls due, any other title those for which a tax is owed. Beside
 * a year they are that year's.
 */
function halvesNamedBy(payment: CashflowItemRow, tax: string): string[] {
  if (!(tax in PAYABLE_FROM) || isDeferredTax(payment.title) || yearPaidBy(payment.title)) return [];
  return [
    ...new Set(monthsPaidBy(payment).map((month) => (month.slice('yyyy-'.length) <= '06' ? '1' : '2'))),
  ];
}

/** The halves of each year's vehicle and property tax. */
export function halvesOfYears(deadlines: readonly TaxDeadlineRow[]): [TaxDeadlineRow, TaxDeadlineRow][] {
  const named = deadlines.flatMap((deadline) => {
    const tax = [...taxesOf(deadline)].find((one) => one in PAYABLE_FROM);
    const half = halfOf(deadline);
    return tax ? { deadline, half, year: `${tax} ${deadline.dueDate.slice(0, 'yyyy'.length)}` } : [];
  });
  return named.flatMap((first) => {
    const second = named.find(({ half, year }) => half === '2' && year === first.year);
    return first.half === '1' && second ? [[first.deadline, second.deadline]] : [];
  });
}

/** The withheld taxes with the premiums that their return (MUHSGK) declares. */
export function taxesWithPremiums(
  deadlines: readonly TaxDeadlineRow[],
): (readonly [TaxDeadlineRow, TaxDeadlineRow])[] {
  const ofTax = (tax: string) => deadlines.filter((deadline) => taxesOf(deadline).has(tax));
  const premiums = new Map(ofTax('sgkprimi').map((deadline) => [deadline.periodLabel, deadline]));
  return ofTax('muhtasar').flatMap((tax) => {
    const premium = premiums.get(tax.periodLabel);
    return premium && premium !== tax ? [[tax, premium] as const] : [];
  });
}

type Months = { first: string; last: string };

function monthsOf(deadline: TaxDeadlineRow): Months | null {
  const quarter = provisionalTaxQuarter(deadline);
  const [first, , last] = quarter ? monthsOfPeriod(quarter) : [];
  return first && last ? { first, last } : monthsOfLabel(deadline.periodLabel);
}

const holds = (months: Months | null, part: Months | null): boolean =>
  months !== null && part !== null && months.first <= part.first && part.last <= months.last;

export interface HandPayment {
  item: CashflowItemRow;
  /** How many deadlines it covers. */
  deadlines: number;
  /** Its title names the deadline's tax. */
  isNamed: boolean;
}

/** It names one tax and no month. */
export interface PaymentWithoutMonth {
  item: CashflowItemRow;
  /** What it covers unless its amount proves otherwise. */
  nearest: readonly TaxDeadlineRow[];
  /** All deadlines of the tax whose returns were filed by then, the latest first; of halves the next one first. */
  filed: readonly TaxDeadlineRow[];
  areHalves?: boolean;
}

/**
 * It names no tax, or stamp duty alone, of which the company files no return: it may be just what a return's slip asks for,
 * “Tahakkuk ödemesi” or “Sigorta” as well.
 */
export interface SlipPayment {
  item: CashflowItemRow;
  /** The returns that were filed by then, the nearest first. */
  slips: readonly TaxDeadlineRow[];
}

/** Companies with the deadlines that they have in common, each once. */
export type OwnDeadlines = { companyIds: readonly string[]; years: FiscalYears | undefined } & ReturnType<
  typeof taxDeadlinesBetween
>;

/** Of two fiscal years with one name, both returns have the calendar's row. */
const keyOf = ({ id, ofShortYear }: Pick<TaxDeadlineRow, 'id' | 'ofShortYear'>) =>
  `${id}${ofShortYear ? ' kısa' : ''}`;

/** The payments of a company that cover its deadlines. */
export interface Covering {
  coveringOf(deadline: Pick<TaxDeadlineRow, 'id' | 'ofShortYear'>): readonly HandPayment[];
  /** The deadlines that share a payment with others. */
  sharing: readonly TaxDeadlineRow[];
  withoutMonth: readonly PaymentWithoutMonth[];
  ofSlip: readonly SlipPayment[];
}

/**
 * The payments that cover a company's deadline: one whose title names a tax covers the nearest deadline of that tax, any
 * other all that are due near it. What was deferred, or is for an earlier month, covers no later tax than its own. What names
 * no month was paid late for the last deadline before, or early for the next one if that return was filed by then: whichever
 * is nearer. All deadlines that a company has are compared, whoever asks about which of them. `together` tells of payments
 * whose amount proves for which deadlines they are.
 */
export function paymentsByHand(
  payments: readonly CashflowItemRow[],
  own: OwnDeadlines | undefined,
  returns: Returns,
  hasSlip: HasSlip,
  together: (id: string) => readonly TaxDeadlineRow[] | undefined = () => undefined,
): Covering {
  const withoutMonth: PaymentWithoutMonth[] = [];
  const ofSlip: SlipPayment[] = [];
  const covering = new Map<string, HandPayment[]>();
  const shared = new Set<TaxDeadlineRow>();
  const coveredBy = own && payments.length ? coveredAmong(own.deadlines, returns, hasSlip, own.years) : null;
  for (const item of coveredBy ? payments : []) {
    const found = coveredBy?.(item);
    if (!own || !found) continue;
    const { covered: nearest, isNamed, filed = [], areHalves, slips = [] } = found;
    const covered = together(item.id) ?? nearest;
    if (filed.length) withoutMonth.push({ item, nearest: covered, filed, areHalves });
    else if (slips.length) ofSlip.push({ item, slips });
    for (const deadline of covered) {
      const payment = { item, deadlines: covered.length, isNamed };
      for (const id of own.rowIdsOf(deadline.id)) {
        const key = keyOf({ ...deadline, id });
        covering.set(key, [...(covering.get(key) ?? []), payment]);
      }
      if (covered.length > 1) shared.add(deadline);
    }
  }
  return {
    coveringOf: (deadline) => covering.get(keyOf(deadline)) ?? [],
    sharing: [...shared],
    withoutMonth,
    ofSlip,
  };
}

function coveredAmong(
  allDeadlines: readonly TaxDeadlineRow[],
  returns: Returns,
  hasSlip: HasSlip,
  years: FiscalYears | undefined,
) {
  const reach = TAX_COVER_WINDOW_DAYS.value;
  const quarterEndedBy = years && ((month: string) => years.taxQuarterNamed(quarterOf(month))?.number);
  return (
    item: CashflowItemRow,
  ): { covered: readonly TaxDeadlineRow[]; isNamed: boolean } & Partial<
    PaymentWithoutMonth & SlipPayment
  > => {
    const isDeferred = isDeferredTax(item.title);
    // "7440 Ocak KDV taksiti" falls due in January: that month's tax can't have been deferred yet.
    const deadlines = isDeferred
      ? allDeadlines.filter(({ dueDate }) => dueDate <= item.dueDate)
      : allDeadlines;
    const daysLate = ({ dueDate }: TaxDeadlineRow) => daysBetween(dueDate, item.dueDate) ?? 0;
    const nearer = (a: TaxDeadlineRow, b: TaxDeadlineRow) => Math.abs(daysLate(a)) - Math.abs(daysLate(b));
    const [from, to] = [addDays(item.dueDate, -reach), addDays(item.dueDate, reach)];
    const near = deadlines.filter(({ dueDate }) => dueDate >= from && dueDate <= to).sort(nearer);
    const paid = taxesPaidBy(item.title);
    if (!paid) return { covered: [], isNamed: true };
    const named = [...paid];
    const isFiled = (deadline: TaxDeadlineRow) => {
      const filing = returns.firstFilingOf(deadline);
      return filing !== null && (filing.filedAt ?? deadline.dueDate) <= item.dueDate;
    };
    const slipsOf = (mayBe: (deadline: TaxDeadlineRow) => boolean) =>
      deadlines
        .filter(
          (deadline) =>
            Math.abs(daysLate(deadline)) <= UNPAID_TAX_TOLD_DAYS.value &&
            mayBe(deadline) &&
            hasSlip(item, deadline),
        )
        .sort(nearer);
    if (item.source !== 'vergi' || mayNameFee(item.title)) {
      const isOfNamed = (deadline: TaxDeadlineRow) =>
        !named.length || named.some((tax) => taxesOf(deadline).has(tax));
      return { covered: [], isNamed: true, slips: slipsOf(isOfNamed) };
    }
    if (!named.length) {
      const months = monthsPaidBy(item);
      // "Ocak vergileri" are those of January once its returns are filed: one payment then pays all, though they were due days apart.
      const ofMonths = (months.length ? deadlines : []).filter((deadline) => {
        const its = monthsOf(deadline);
        const filing =
          its?.first === its?.last && months.includes(its?.first ?? '') && returns.firstFilingOf(deadline);
        return filing && (filing.filedAt ?? deadline.dueDate) <= item.dueDate;
      });
      if (isDeferred) return { covered: [], isNamed: false };
      return { covered: ofMonths.length ? ofMonths : near, isNamed: false, slips: slipsOf(() => true) };
    }
    const monthsOfTax = (tax: string): readonly string[] => {
      const quarter = tax === 'gecicivergi' ? [] : quarterPaidBy(item);
      const last = deadlines.find(
        (deadline) =>
          taxesOf(deadline).has(tax) && quarter.length > 0 && monthsOf(deadline)?.last === quarter.at(-1),
      );
      return last && returns.isByQuarter(last) ? quarter : monthsPaidBy(item, tax, quarterEndedBy);
    };
    const covered = named.flatMap((tax) => {
      const own = (deadline: TaxDeadlineRow) => taxesOf(deadline).has(tax) && isOfSame(deadline, item.title);
      const [half, other] = halvesNamedBy(item, tax);
      if (half && !other)
        return (
          deadlines.filter((deadline) => own(deadline) && halfOf(deadline) === half).sort(nearer)[0] ?? []
        );
      const several = half ? [] : monthsOfTax(tax);
      const [first, last = first] = [several[0], several.at(-1)];
      const ofSeveral = deadlines.filter((deadline) => {
        const its = several.length > 1 && own(deadline) ? monthsOf(deadline) : null;
        return its && several.some((month) => its.first <= month && month <= its.last);
      });
      if (ofSeveral.length) return ofSeveral;
      const months = first && last ? { first, last } : yearPaidBy(item.title);
      if (other || (!isDeferred && namesBothInstalments(item.title))) {
        const all = deadlines.filter((deadline) => own(deadline) && halfOf(deadline));
        const ofThisYear = all.filter(({ dueDate }) =>
          dueDate.startsWith(item.dueDate.slice(0, 'yyyy'.length)),
        );
        // “2026 gelir vergisi” is the one that is paid in 2026 as well.
        const year = first ? null : months;
        const isEarlier = ofThisYear.some((one) => year && year.last < (monthsOf(one)?.first ?? ''));
        const halves = isEarlier ? all.filter((one) => holds(year, monthsOf(one))) : ofThisYear;
        if (halves.length) return halves;
      }
      const nearest = near.find(own);
      const isLater = isDeferred || !nearest || (months && months.last < (monthsOf(nearest)?.first ?? ''));
      if (!isLater) return nearest;
      const its = deadlines.filter(own);
      const ofMonths = its.filter((deadline) => months && holds(monthsOf(deadline), months));
      if (ofMonths.length) {
        ofMonths.sort((a, b) => compareKeys(a.dueDate, b.dueDate));
        return ofMonths.findLast(({ dueDate }) => dueDate <= item.dueDate) ?? ofMonths[0] ?? [];
      }
      // Until its next deadline a late payment is for the last one.
      const latest = its.filter((deadline) => daysLate(deadline) > 0).sort(nearer)[0];
      const payable = its.find((deadline) => isPayableOn(item.dueDate, tax, deadline));
      const isNearEnough = (deadline: TaxDeadlineRow) => {
        if (isDeferred) return false;
        if (payable) return deadline === payable;
        if (daysLate(deadline) > 0) return deadline === latest && !isOpenCashflowItem(item);
        if (-daysLate(deadline) > UNPAID_TAX_TOLD_DAYS.value) return false;
        const filing = returns.firstFilingOf(deadline);
        return filing !== null && (filing.filedAt ?? '') <= item.dueDate;
      };
      // Of a tax that is due several times a year a title may name the year alone.
      const ofYear = months ? its.filter((deadline) => holds(months, monthsOf(deadline))) : its;
      return ofYear.filter(isNearEnough).sort(nearer)[0] ?? [];
    });
    const [tax = '', ...others] = named;
    if (others.length || isDeferred) return { covered, isNamed: true };
    const months = monthsOfTax(tax);
    if (tax === STAMP_DUTY && !covered.some(isFiled)) {
      const isOfMonth = (deadline: TaxDeadlineRow) =>
        !months.length || months.includes(monthsOf(deadline)?.last ?? '');
      const slips = deadlines.filter((deadline) => isOfMonth(deadline) && hasSlip(item, deadline));
      return { covered, isNamed: true, slips: slips.sort(nearer) };
    }
    if (months.length || yearPaidBy(item.title)) return { covered, isNamed: true };
    const filed = deadlines.filter(
      (deadline) => taxesOf(deadline).has(tax) && isOfSame(deadline, item.title) && isFiled(deadline),
    );
    // The slips of both halves may have been written at once: a second payment is for the later one.
    if (tax in PAYABLE_FROM) {
      const [first] = covered;
      const since = filed.filter(({ dueDate }) => first && dueDate >= first.dueDate);
      since.sort((a, b) => compareKeys(a.dueDate, b.dueDate));
      return { covered, isNamed: true, filed: since, areHalves: true };
    }
    return { covered, isNamed: true, filed: filed.sort((a, b) => compareKeys(b.dueDate, a.dueDate)) };
  };
}
