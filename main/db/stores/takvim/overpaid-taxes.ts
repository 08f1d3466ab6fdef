// What companies have paid too much of a tax, or not at all, whether or not an office has opened its work.
import { NO_DATE } from '#shared/dates/compare-keys.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { addMonthsClamped, monthOf } from '#shared/dates/months.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { paidTooMuchTexts } from '#shared/nakitplan/paid-too-much.ts';
import { UNPAID_TAX_TOLD_DAYS } from '#shared/nakitplan/plan.ts';
import { TAKVIM_VERGI_TURLERI } from '#shared/parametre/seeds/calendar.ts';
import { ofisTaxKey, returnKey } from '#shared/parametre/tax-deadline.ts';
import type { UnseenPayment } from '#shared/takvim/vergi/missing-statement.ts';
import type { Db } from '../../connection.ts';
import { statementsSince } from '../nakit/bank-statements.ts';
import { type CashflowItemRow, listCashflowItems } from '../nakit/cashflow-items.ts';
import { type CompanyRow, listCompanies } from '../sirket/companies.ts';
import { taxRecords } from './filed-taxes.ts';
import { ledgerAccount, loadedStatements } from './loaded-statements.ts';
import { engagementSpans, listSentCalendarReturns } from './office.ts';
import { premiumsPaidTwice } from './premiums-paid-twice.ts';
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
      const premiums = company ? premiumsPaidTwice(companyId, deadlines, stateOf) : [];
      const paidTwice = premiums.flatMap(({ deadline, text }): OverpaidTax | [] =>
        company && owesTax(db, company, deadline)
          ? { company, deadline, rowIds: rowIdsOf(deadline.id), text }
          : [],
      );
      const tooMuch = deadlines.flatMap((deadline): OverpaidTax | [] => {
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
      return [...tooMuch, ...paidTwice];
    });
  });
}

const VAT = ofisTaxKey(TAKVIM_VERGI_TURLERI.kdv);
/** Taxes are paid in whole liras, too: what that leaves open the calendar tells. */
const LEAST_TOLD_MINOR = 2_00;

interface Unpaid {
  deadline: TaxDeadlineRow;
  minor: number;
  /** The cash plan expects its payment, though on a day that has passed. */
  isPlanned: boolean;
  /** The return asks for no tax, but for its stamp duty. */
  isDuty: boolean;
}

export interface UnpaidTax extends Unpaid {
  company: CompanyRow;
  /** The day on which the bank sent its payment back. */
  sentBackOn: string | null;
  /** Those after it that nobody has paid either, until the next payment. */
  later: readonly Unpaid[];
  /** What went to the tax office and may have paid them, or a part of them. */
  perhaps: readonly CashflowItemRow[];
  /** What of other taxes was paid too much and may have been offset with them. */
  creditMinor: number;
  /** They may be paid: what went to the tax office is as much, or nothing tells that the company's payments are on record. */
  isAsked: boolean;
  /** The annual return may ask for it, or has taken it off though nobody has paid it. */
  mayBeInAnnualTax: boolean;
  /** An office's client had no VAT to pay for the same period: a refund of it may have paid this tax. */
  mayBeFromRefund: boolean;
  /** It seems to be deferred and paid in instalments, the last of which isn't long ago. */
  isDeferred: boolean;
  /** The statements that would show their payments, and were forgotten between others. */
  missing: readonly string[];
  /** What ledgers take from bank accounts for them, though those show no such payment. */
  unseen: readonly UnseenPayment[];
}

/** Who pays the monthly instalments of a deferred tax no more has lost the deferral (6183 md. 48). */
export const DEFERRED_DAYS = 62;

/** What went to the tax office and is less than this share of a tax was for something else. */
const LEAST_PART = 0.1;

/**
 * Whether a company's own records, or those of most others, would tell that it has paid a tax of the day: whoever records no
 * payments is asked for none.
 */
function paymentsKept(db: Db, companyIds: readonly string[], from: string) {
  const statements = statementsSince(db, undefined, from);
  const accounts = Map.groupBy(statements, ({ companyId }) => companyId);
  const { isLoaded, missingFor, isAwaitedFor } = loadedStatements(db, companyIds, from);
  const others = listCompanies(db).length - 1;
  let paid: { companyId: string; on: string }[] | undefined;
  const paidTaxes = () => {
    paid ??= [
      ...listCashflowItems(db, { kind: 'odeme', statuses: ['gerceklesti'], from }).flatMap(
        ({ companyId, source, settledOn }) =>
          source === 'vergi' && settledOn ? { companyId, on: settledOn } : [],
      ),
      ...listSentCalendarReturns(db).flatMap(({ companyId, state, paidOn }) =>
        state === 'odendi' && paidOn ? { companyId, on: paidOn } : [],
      ),
    ];
    return paid;
  };
  const payers = new Map<string, ReadonlySet<string>>();
  function payersNear(dueDate: string): ReadonlySet<string> {
    const known = payers.get(dueDate);
    if (known) return known;
    const since = addDays(dueDate, -UNPAID_TAX_TOLD_DAYS.value);
    const until = addDays(dueDate, UNPAID_TAX_TOLD_DAYS.value);
    const found = new Set([
      ...statements.flatMap(({ companyId, periodStart, periodEnd }) =>
        (periodStart ?? NO_DATE) <= dueDate && dueDate <= (periodEnd ?? '') ? companyId : [],
      ),
      ...paidTaxes().flatMap(({ companyId, on }) => (since <= on && on <= until ? companyId : [])),
    ]);
    payers.set(dueDate, found);
    return found;
  }
  return {
    isLoaded,
    missingFor,
    isAwaitedFor,
    isShown: (companyId: string, dueDate: string): boolean =>
      [
        ledgerAccount(companyId),
        ...(accounts.get(companyId) ?? []).map(({ bankAccountId }) => bankAccountId),
      ].some((account) => isLoaded(account, dueDate)),
    isKeptForMost(companyId: string, dueDate: string): boolean {
      const near = payersNear(dueDate);
      const kept = near.size - Number(near.has(companyId));
      return kept > 0 && 2 * kept >= others;
    },
  };
}

/**
 * Declared taxes whose day has long passed, so that most often only their payment isn't recorded: those that nobody has paid, or
 * not in full, though the payment before or after is on record, or by then that of another tax. Of a company without any such
 * payment they are asked about where it would be on record.
 */
export function unpaidTaxes(db: Db, companies: readonly CompanyRow[], today: string): UnpaidTax[] {
  const since = addMonthsClamped(today, -MONTHS_TOLD);
  // The last payment may be a year older.
  const from = addMonthsClamped(since, -MONTHS_TOLD);
  const quiet = addDays(today, -UNPAID_TAX_TOLD_DAYS.value);
  const byId = new Map(companies.map((company) => [company.id, company]));
  const spanOf = engagementSpans(db, [...byId.keys()]);
  const { isLoaded, missingFor, isAwaitedFor, isShown, isKeptForMost } = paymentsKept(
    db,
    [...byId.keys()],
    from,
  );
  return companiesByDeadlines(db, [...byId.keys()], from).flatMap(({ companyIds, years }) => {
    const { deadlines } = taxDeadlinesBetween(db, from, addDays(today, -1), years);
    const { toPayOf, stateOf, perhapsPaidBy, deferredFor } = taxRecords(db, deadlines, companyIds);
    const inOrder = deadlines.toSorted((a, b) => a.dueDate.localeCompare(b.dueDate));
    const rows = Map.groupBy(deadlines, returnKey);
    const timesDue = (tax: string) => rows.get(tax)?.length ?? 0;
    return companyIds.flatMap((companyId) => {
      const company = byId.get(companyId);
      if (!company) return [];
      const asksFor = (deadline: TaxDeadlineRow) => {
        const minor = toPayOf(companyId, deadline);
        // The slip of a return without a tax asks for its stamp duty, where the office has written it.
        return minor === 0 ? stateOf(companyId, deadline).unpaidMinor : minor;
      };
      const asked = inOrder
        .filter((deadline) => asksFor(deadline) && owesTax(db, company, deadline))
        .map((deadline) => ({ deadline, tax: returnKey(deadline), ...stateOf(companyId, deadline) }))
        .filter(({ isInAnnualTax }) => !isInAnnualTax);
      const hasNoVat = ({ periodLabel }: TaxDeadlineRow) =>
        (rows.get(VAT) ?? []).some(
          (other) => other.periodLabel === periodLabel && toPayOf(companyId, other) === 0,
        );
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
      let creditMinor = asked.reduce(
        (sum, one) => sum + one.overpaidMinor + one.paidTwiceMinor + one.paidBeyondMinor,
        0,
      );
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
          /** The accounts that pay this tax, or any other where nobody has paid this one yet. */
          const around = [owed[at - 1], owed[end]].filter((one) => one !== undefined);
          const accounts = new Set(
            (around.length ? around : asked).flatMap(({ movedFrom }) => movedFrom ?? []),
          );
          const missingOf = ({ deadline, sentBackOn }: (typeof asked)[number]) =>
            sentBackOn ? [] : [...accounts].flatMap((account) => missingFor(account, deadline.dueDate) ?? []);
          // Who records payments only since then may have made all those before.
          const isSure = (one: (typeof asked)[number], index: number) =>
            isPaid(before) ||
            isMissingInBank(one) ||
            one.paidMinor > 0 ||
            // Of what statements show, only a later one tells whether the next was paid.
            open.slice(0, index).some(({ paidMinor, movedFrom }) => paidMinor > 0 && !movedFrom) ||
            (isPaid(owed[end]) && one === open.at(-1) && isSinceKept(one)) ||
            one.sentBackOn !== null ||
            isOtherPaid(one);
          const mayBeOpen = ({ isPaymentTold, deadline: { dueDate } }: (typeof asked)[number]) =>
            isPaymentTold ||
            isShown(companyId, dueDate) ||
            // Others’ statements say nothing about one whose own are still to come.
            (dueDate >= keptSince &&
              !isAwaitedFor(companyId, dueDate, today) &&
              isKeptForMost(companyId, dueDate));
          const unpaid = open.flatMap((one, index) => {
            const { deadline, sentBackOn, payments, unplannedMinor, unpaidMinor, unseenInBank } = one;
            const planned = payments.flatMap(({ item }) => (isOpenCashflowItem(item) ? item : []));
            const isAhead = planned.some(({ dueDate }) => dueDate >= today);
            const minor = isAhead ? unplannedMinor : unpaidMinor;
            const isPlanned = planned.length > 0 && !isAhead;
            if (!minor || minor < LEAST_TOLD_MINOR) return [];
            const deferred = deferredFor(companyId, deadline);
            const isDeferred = deferred.some(
              ({ settledOn }) => settledOn !== null && addDays(settledOn, DEFERRED_DAYS) >= today,
            );
            const paying = new Set(payments.map(({ item }) => item.id));
            const instalments = deferred.filter(({ id }) => !paying.has(id));
            const sent = [...perhapsPaidBy(companyId, deadline), ...instalments];
            const sentMinor = sent.reduce((sum, { amountMinor }) => sum + amountMinor, 0);
            const perhaps = sentMinor >= minor * LEAST_PART || instalments.length ? sent : [];
            const offsetMinor = creditMinor >= minor ? creditMinor : 0;
            if (offsetMinor) creditMinor -= minor;
            const missing = missingOf(one);
            const mayBePaid =
              sentMinor >= minor ||
              offsetMinor > 0 ||
              isDeferred ||
              missing.length > 0 ||
              unseenInBank !== null ||
              !isSure(one, index);
            const isTold = perhaps.length > 0 || offsetMinor > 0 || missing.length > 0 || unseenInBank;
            if (mayBePaid && !isTold && !mayBeOpen(one)) return [];
            const told = {
              deadline,
              minor,
              isPlanned,
              isDuty: one.toPayMinor === 0,
              sentBackOn,
              perhaps,
              creditMinor: offsetMinor,
              missing,
              unseen: unseenInBank ? [unseenInBank] : [],
            };
            const { mayBeInAnnualTax } = one;
            return { ...told, isAsked: mayBePaid || mayBeInAnnualTax, isDeferred, mayBeInAnnualTax };
          });
          return [false, true].flatMap((isAsked): UnpaidTax | [] => {
            // Of a day that has just passed the payment is mostly made, and not recorded yet.
            const told = unpaid.filter(
              (one) =>
                one.isAsked === isAsked &&
                (one.deadline.dueDate < quiet || one.sentBackOn !== null || one.unseen.length > 0),
            );
            const [first, ...later] = told;
            const last = later.at(-1) ?? first;
            if (!first || !last || last.deadline.dueDate < since) return [];
            const perhaps = [...new Set(told.flatMap((one) => one.perhaps))];
            const mayBeInAnnualTax = told.some((one) => one.mayBeInAnnualTax);
            const missing = [...new Set(told.flatMap((one) => one.missing))];
            const unseen = told.flatMap((one) => one.unseen);
            const mayBeFromRefund =
              spanOf(companyId).from != null && told.some(({ deadline }) => hasNoVat(deadline));
            return {
              company,
              ...first,
              later,
              perhaps,
              mayBeInAnnualTax,
              mayBeFromRefund,
              missing,
              unseen,
            };
          });
        }),
      );
    });
  });
}
