// What companies have paid too much of a tax, or not at all, whether or not an office has opened its work.
import { addDays } from '#shared/dates/iso-date.ts';
import { addMonthsClamped, monthOf } from '#shared/dates/months.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { paidTooMuchTexts } from '#shared/nakitplan/paid-too-much.ts';
import { UNPAID_TAX_TOLD_DAYS } from '#shared/nakitplan/plan.ts';
import { returnKey } from '#shared/parametre/tax-deadline.ts';
import type { Db } from '../../connection.ts';
import type { CashflowItemRow } from '../nakit/cashflow-items.ts';
import type { CompanyRow } from '../sirket/companies.ts';
import { taxRecords } from './filed-taxes.ts';
import { statementsHold } from './moved-taxes.ts';
import { engagementSpans } from './office.ts';
import { companiesByDeadlines, owesTax, type TaxDeadlineRow, taxDeadlinesBetween } from './tax-calendar.ts';

const MONTHS_TOLD = 12;
/** The second half of a year's income tax, due in July, may be paid with the return of March. */
const MONTHS_AHEAD = 5;

export interface OverpaidTax {
  company: CompanyRow;
  deadline: TaxDeadlineRow;
  /** All rows of the calendar that tell of the deadline. */
  rowIds: readonly string[];
  text: string;
}

export function overpaidTaxes(db: Db, companies: readonly CompanyRow[], today: string): OverpaidTax[] {
  const from = addMonthsClamped(today, -MONTHS_TOLD);
  const to = addMonthsClamped(today, MONTHS_AHEAD);
  const byId = new Map(companies.map((company) => [company.id, company]));
  return companiesByDeadlines(db, [...byId.keys()], from).flatMap(({ companyIds, years }) => {
    const { deadlines, rowIdsOf } = taxDeadlinesBetween(db, from, to, years);
    const { plannedFor, byHandFor, toPayOf, stateOf } = taxRecords(db, deadlines, companyIds);
    return companyIds.flatMap((companyId) => {
      const company = byId.get(companyId);
      return deadlines.flatMap((deadline): OverpaidTax | [] => {
        // A loaded statement or the office alone may show that a declared tax was paid.
        const mayBePaid =
          plannedFor(companyId, deadline).length > 0 ||
          byHandFor(companyId, deadline).length > 0 ||
          toPayOf(companyId, deadline) !== null;
        if (!company || !mayBePaid || !owesTax(db, company, deadline)) return [];
        const state = stateOf(companyId, deadline);
        const text = state.isInAnnualTax ? '' : paidTooMuchTexts(deadline.title, state).join(' ');
        return text ? { company, deadline, rowIds: rowIdsOf(deadline.id), text } : [];
      });
    });
  });
}

/** Taxes are paid in whole liras, too: what that leaves open the calendar tells. */
const LEAST_TOLD_MINOR = 2_00;

interface Unpaid {
  deadline: TaxDeadlineRow;
  minor: number;
  /** The cash plan expects its payment, though on a day that has passed. */
  isPlanned: boolean;
}

export interface UnpaidTax extends Unpaid {
  company: CompanyRow;
  /** The day on which the bank sent its payment back. */
  sentBackOn: string | null;
  /** Those after it that nobody has paid either, until the next payment. */
  later: readonly Unpaid[];
  /** What went to the tax office and may have paid it. */
  perhaps: readonly CashflowItemRow[];
}

/**
 * Declared taxes whose day has long passed, so that most often only their payment isn't recorded: those that nobody has paid, or
 * not in full, though the payment before or after is on record, or by then that of another tax.
 */
export function unpaidTaxes(db: Db, companies: readonly CompanyRow[], today: string): UnpaidTax[] {
  const since = addMonthsClamped(today, -MONTHS_TOLD);
  // The last payment may be a year older.
  const from = addMonthsClamped(since, -MONTHS_TOLD);
  const told = addDays(today, -UNPAID_TAX_TOLD_DAYS.value);
  const byId = new Map(companies.map((company) => [company.id, company]));
  const spanOf = engagementSpans(db, [...byId.keys()]);
  return companiesByDeadlines(db, [...byId.keys()], from).flatMap(({ companyIds, years }) => {
    const { deadlines } = taxDeadlinesBetween(db, from, addDays(today, -1), years);
    const { toPayOf, stateOf, perhapsPaidBy } = taxRecords(db, deadlines, companyIds);
    const isLoaded = statementsHold(db, companyIds, from);
    const inOrder = deadlines.toSorted((a, b) => a.dueDate.localeCompare(b.dueDate));
    const rows = Map.groupBy(deadlines, returnKey);
    const timesDue = (tax: string) => rows.get(tax)?.length ?? 0;
    return companyIds.flatMap((companyId) => {
      const company = byId.get(companyId);
      if (!company) return [];
      const asked = inOrder
        .filter((deadline) => toPayOf(companyId, deadline) && owesTax(db, company, deadline))
        .map((deadline) => ({ deadline, tax: returnKey(deadline), ...stateOf(companyId, deadline) }))
        .filter(({ isInAnnualTax }) => !isInAnnualTax);
      const isPaid = (one: (typeof asked)[number] | undefined) =>
        (one?.isSettled && one.paidMinor > 0 && !one.movedFrom) ?? false;
      /** Statements that alone show what was paid until then, of this tax or of one as frequent, would show it as well. */
      const isMissingInBank = ({ deadline, tax }: (typeof asked)[number]) =>
        asked.some(
          (other) =>
            other.movedFrom &&
            other.deadline !== deadline &&
            monthOf(other.deadline.dueDate) <= monthOf(deadline.dueDate) &&
            timesDue(other.tax) >= timesDue(tax) &&
            isLoaded(other.movedFrom, deadline.dueDate),
        );
      const taxes = Map.groupBy(asked, ({ tax }) => tax);
      /** Who records only what falls due each quarter may have paid what does each month. */
      const isOtherPaid = ({ deadline, tax }: (typeof asked)[number]) =>
        [...taxes].some(
          ([other, owed]) =>
            other !== tax &&
            timesDue(other) >= timesDue(tax) &&
            isPaid(owed.findLast((one) => monthOf(one.deadline.dueDate) <= monthOf(deadline.dueDate))),
        );
      const keptSince = [company.createdAt.slice(0, 10), spanOf(companyId).from ?? ''].sort().at(-1) ?? '';
      /** Returns of the months before are typed in from their slips, long paid. */
      const isSinceKept = ({ deadline: { dueDate } }: (typeof asked)[number]) =>
        dueDate >= keptSince ||
        asked.some((one) => isPaid(one) && monthOf(one.deadline.dueDate) <= monthOf(dueDate));
      return [...taxes.values()].flatMap((owed) =>
        owed.flatMap(({ isSettled }, at): UnpaidTax[] => {
          if (isSettled || owed[at - 1]?.isSettled === false) return [];
          const end = owed.findIndex((one, index) => index > at && one.isSettled);
          const open = owed.slice(at, end < 0 ? undefined : end);
          const before = owed.slice(0, at).findLast(({ movedFrom }) => !movedFrom);
          // Who records payments only since then may have made all those before.
          const unpaid = open
            .filter(
              (one, index) =>
                isPaid(before) ||
                isMissingInBank(one) ||
                open.slice(0, index + 1).some(({ paidMinor }) => paidMinor > 0) ||
                (isPaid(owed[end]) && one === open.at(-1) && isSinceKept(one)) ||
                one.sentBackOn ||
                isOtherPaid(one) ||
                perhapsPaidBy(companyId, one.deadline, one.unpaidMinor ?? Infinity).length > 0,
            )
            .flatMap(({ deadline, sentBackOn, ...state }) => {
              const planned = state.payments.flatMap(({ item }) => (isOpenCashflowItem(item) ? item : []));
              const isAhead = planned.some(({ dueDate }) => dueDate >= today);
              const minor = isAhead ? state.unplannedMinor : state.unpaidMinor;
              const isPlanned = planned.length > 0 && !isAhead;
              if (!minor || minor < LEAST_TOLD_MINOR) return [];
              const perhaps = perhapsPaidBy(companyId, deadline, minor);
              return { deadline, minor, isPlanned, sentBackOn, perhaps };
            });
          return [false, true].flatMap((isAsked): UnpaidTax | [] => {
            const [first, ...later] = unpaid.filter(({ perhaps }) => perhaps.length > 0 === isAsked);
            const last = later.at(-1) ?? first;
            if (!first || !last || last.deadline.dueDate < since) return [];
            if (first.deadline.dueDate >= told && !first.sentBackOn) return [];
            return { company, ...first, later };
          });
        }),
      );
    });
  });
}
