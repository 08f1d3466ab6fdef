// Tax payments that were entered by hand, for no deadline of the calendar.
import { compareKeys, NO_DATE } from '#shared/dates/compare-keys.ts';
import { addDays, daysBetween } from '#shared/dates/iso-date.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { TAX_COVER_WINDOW_DAYS, UNPAID_TAX_TOLD_DAYS } from '#shared/nakitplan/plan.ts';
import {
  instalmentNamedIn,
  isDeferredTax,
  monthsNamedIn,
  monthsOfLabel,
  provisionalTaxQuarter,
  taxesNamedIn,
} from '#shared/parametre/tax-deadline.ts';
import { monthsOfPeriod } from '#shared/sirket/periods/period-label.ts';
import type { Db } from '../../connection.ts';
import { type CashflowItemRow, listUnlinkedTaxPayments } from '../nakit/cashflow-items.ts';
import type { TaxDeadlineRow } from './tax-calendar.ts';

export type NamedDeadline = Pick<
  TaxDeadlineRow,
  'id' | 'dueDate' | 'taxType' | 'title' | 'note' | 'periodLabel'
>;

const taxesOf = ({ taxType, title, note }: NamedDeadline) =>
  taxesNamedIn(`${taxType} ${title} ${note ?? ''}`);

/** Unless both name an instalment, and another one. */
function isOfInstalment({ title, periodLabel }: NamedDeadline, payment: string): boolean {
  const paid = instalmentNamedIn(payment);
  return !paid || (instalmentNamedIn(`${title} ${periodLabel}`) ?? paid) === paid;
}

function monthsOf(deadline: NamedDeadline): { first: string; last: string } | null {
  const quarter = provisionalTaxQuarter(deadline);
  const [first, , last] = quarter ? monthsOfPeriod(quarter) : [];
  return first && last ? { first, last } : monthsOfLabel(deadline.periodLabel);
}

export interface HandPayment {
  item: CashflowItemRow;
  /** How many deadlines it covers. */
  deadlines: number;
  /** Its title names the deadline's tax. */
  isNamed: boolean;
}

/** Of two fiscal years with one name, both returns have the calendar's row, each on a day of its own. */
const keyOf = (companyId: string, { id, dueDate }: NamedDeadline) => `${companyId} ${id} ${dueDate}`;

/** Provisional tax is due every three months. */
export const LATEST_TAX_PAYMENT_DAYS = 92;

/** Until its next deadline a late payment is for the last one. */
const latestOf = (tax: string): number =>
  tax === 'gecicivergi' ? LATEST_TAX_PAYMENT_DAYS : UNPAID_TAX_TOLD_DAYS.value;
/**
 * The payments that cover a company's deadline: one whose title names a tax covers the nearest deadline of that tax, any
 * other all that are due near it. What was deferred, or is for an earlier month, covers no later tax than its own. What names
 * no month was paid late for the last deadline before, or early for the next one if that return was filed by then: whichever
 * is nearer.
 */
export function paymentsByHand<Deadline extends NamedDeadline>(
  db: Db,
  deadlines: readonly Deadline[],
  companyIds: readonly string[],
  filingOf: (companyId: string, deadline: Deadline) => { filedAt: string | null } | null,
  /** Deadlines around them that nobody asks about: a payment that names its tax may be for one of these. */
  beside: readonly Deadline[] = [],
) {
  const all = [...deadlines, ...beside];
  const isAsked = new Set(deadlines);
  const days = deadlines.map(({ dueDate }) => dueDate).sort();
  const [first, last] = [days.at(0), days.at(-1)];
  const reach = TAX_COVER_WINDOW_DAYS.value;
  const payments =
    first && last
      ? listUnlinkedTaxPayments(db, {
          companyIds,
          from: addDays(first, -UNPAID_TAX_TOLD_DAYS.value),
          to: NO_DATE,
        })
      : [];
  const covering = new Map<string, HandPayment[]>();
  for (const item of payments) {
    const near = all
      .map((deadline) => ({
        deadline,
        gap: Math.abs(daysBetween(item.dueDate, deadline.dueDate) ?? reach + 1),
      }))
      .filter(({ gap }) => gap <= reach)
      .sort((a, b) => a.gap - b.gap);
    const named = [...taxesNamedIn(item.title)];
    const isDeferred = isDeferredTax(item.title);
    const covered = named.length
      ? named.flatMap((tax) => {
          const own = (deadline: Deadline) =>
            taxesOf(deadline).has(tax) && isOfInstalment(deadline, item.title);
          const nearest = near.find(({ deadline }) => own(deadline))?.deadline;
          const months = monthsNamedIn(item, tax);
          const isLater =
            isDeferred || !nearest || (months && months.last < (monthsOf(nearest)?.first ?? ''));
          if (!isLater) return nearest;
          const daysLate = ({ dueDate }: Deadline) => daysBetween(dueDate, item.dueDate) ?? 0;
          const isIts = (deadline: Deadline) => {
            const asked = monthsOf(deadline);
            if (months) return asked && asked.first <= months.first && months.last <= asked.last;
            const most = daysLate(deadline) > 0 ? latestOf(tax) : UNPAID_TAX_TOLD_DAYS.value;
            if (isDeferred || Math.abs(daysLate(deadline)) > most) return false;
            if (daysLate(deadline) > 0) return !isOpenCashflowItem(item);
            const filing = filingOf(item.companyId, deadline);
            return filing !== null && (filing.filedAt ?? '') <= item.dueDate;
          };
          const its = all.filter((deadline) => own(deadline) && isIts(deadline));
          if (!months) return its.sort((a, b) => Math.abs(daysLate(a)) - Math.abs(daysLate(b)))[0] ?? [];
          its.sort((a, b) => compareKeys(a.dueDate, b.dueDate));
          return its.findLast(({ dueDate }) => dueDate <= item.dueDate) ?? its[0] ?? [];
        })
      : isDeferred
        ? []
        : near.flatMap(({ deadline }) => (isAsked.has(deadline) ? deadline : []));
    for (const deadline of covered) {
      const key = keyOf(item.companyId, deadline);
      const payment = { item, deadlines: covered.length, isNamed: named.length > 0 };
      covering.set(key, [...(covering.get(key) ?? []), payment]);
    }
  }
  return (companyId: string, deadline: NamedDeadline): readonly HandPayment[] =>
    covering.get(keyOf(companyId, deadline)) ?? [];
}
