// Tax payments that were entered by hand, for no deadline of the calendar.
import type { FiscalYears } from '#shared/sirket/periods/fiscal-year.ts';
import type { CashflowItemRow } from '../../../nakit/cashflow-items.ts';
import type { TaxDeadlineRow, taxDeadlinesBetween } from '../../tax-calendar.ts';
import { type HasSlip, namedDeadlines, type Returns } from './named-deadlines.ts';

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

/** It names taxes and no month, and was made before the nearest last day of one. */
export interface PaymentToCome {
  item: CashflowItemRow;
  next: readonly TaxDeadlineRow[];
}

/** Companies with the deadlines that they have in common, each once. */
export type OwnDeadlines = { companyIds: readonly string[]; years: FiscalYears | undefined } & ReturnType<
  typeof taxDeadlinesBetween
>;

/** Of two fiscal years with one name, both returns have the calendar's row. */
export const deadlineKey = ({ id, ofShortYear }: Pick<TaxDeadlineRow, 'id' | 'ofShortYear'>) =>
  `${id}${ofShortYear ? ' kısa' : ''}`;

/** The payments of a company that cover its deadlines. */
export interface Covering {
  coveringOf(deadline: Pick<TaxDeadlineRow, 'id' | 'ofShortYear'>): readonly HandPayment[];
  /** The deadlines that share a payment with others. */
  sharing: readonly TaxDeadlineRow[];
  withoutMonth: readonly PaymentWithoutMonth[];
  toCome: readonly PaymentToCome[];
  ofSlip: readonly SlipPayment[];
}

const NOTHING_COVERED: Covering = {
  coveringOf: () => [],
  sharing: [],
  withoutMonth: [],
  toCome: [],
  ofSlip: [],
};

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
  if (!own) return NOTHING_COVERED;
  const withoutMonth: PaymentWithoutMonth[] = [];
  const toCome: PaymentToCome[] = [];
  const ofSlip: SlipPayment[] = [];
  const covering = new Map<string, HandPayment[]>();
  const shared = new Set<TaxDeadlineRow>();
  for (const item of payments) {
    const found = namedDeadlines(item, { ...own, returns, hasSlip });
    const { covered: nearest, isNamed, filed = [], areHalves, next = [], slips = [] } = found;
    const covered = together(item.id) ?? nearest;
    if (filed.length) withoutMonth.push({ item, nearest: covered, filed, areHalves });
    else if (slips.length) ofSlip.push({ item, slips });
    if (next.length) toCome.push({ item, next });
    for (const deadline of covered) {
      const payment = { item, deadlines: covered.length, isNamed };
      for (const id of own.rowIdsOf(deadline.id)) {
        const key = deadlineKey({ ...deadline, id });
        covering.set(key, [...(covering.get(key) ?? []), payment]);
      }
      if (covered.length > 1) shared.add(deadline);
    }
  }
  return {
    coveringOf: (deadline) => covering.get(deadlineKey(deadline)) ?? [],
    sharing: [...shared],
    withoutMonth,
    toCome,
    ofSlip,
  };
}
