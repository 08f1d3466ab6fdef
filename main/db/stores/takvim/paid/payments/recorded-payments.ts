// What companies have recorded as paid and planned for taxes.
import { NO_DATE } from '#shared/dates/compare-keys.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { ROUND_MINOR } from '#shared/nakit/ekstre/limits.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { isTaxCollector } from '#shared/parametre/payment-title.ts';
import type { Db } from '../../../../connection.ts';
import { unappliedMatches } from '../../../nakit/bank-statement-lines.ts';
import {
  type CashflowItemRow,
  listPlannedTaxItems,
  listUnlinkedTaxPayments,
} from '../../../nakit/cashflow-items.ts';
import { returnedPayments } from '../../../nakit/returned-payments.ts';
import type { Deadline } from '../../asked-deadlines.ts';
import type { listSentCalendarReturns } from '../../office.ts';
import { companiesByDeadlines, listTaxCalendar, taxDeadlinesBetween } from '../../tax-calendar.ts';
import type { OwnDeadlines } from './by-hand.ts';
import { type IsAskedOf, ownPayments } from './whose.ts';

/** A short fiscal year's return is due a year before that of the next one, save for holidays; no payment reaches further. */
export const OWN_DEADLINES_AROUND_DAYS = 380;

/** What the slips of each company ask for, but for round sums: a payment of just as much is theirs, whatever it is called. */
export const tellingAccruals = (sent: ReturnType<typeof listSentCalendarReturns>) =>
  new Map(
    Array.from(
      Map.groupBy(sent, ({ companyId }) => companyId),
      ([companyId, works]) => [
        companyId,
        new Set(
          works.flatMap(({ accrualMinor }) =>
            accrualMinor && accrualMinor % ROUND_MINOR.value ? accrualMinor : [],
          ),
        ),
      ],
    ),
  );

/** A planned payment is made once a bank's movement is matched with it, whether or not somebody has marked it. */
function paidByMatches(db: Db, companyIds: readonly string[]) {
  const matches = new Map(unappliedMatches(db, companyIds).map((match) => [match.recordId, match]));
  return (item: CashflowItemRow): CashflowItemRow => {
    const match = isOpenCashflowItem(item) ? matches.get(item.id) : undefined;
    return !match || match.wasApplied
      ? item
      : { ...item, status: 'gerceklesti', settledOn: match.date, amountMinor: Math.abs(match.amountMinor) };
  };
}

/**
 * What was paid and planned for taxes, and all deadlines of the companies that did so: what a payment is for doesn't depend on
 * the deadlines that somebody asks about.
 */
export function taxPayments(
  db: Db,
  asked: readonly Deadline[],
  rowIds: readonly string[],
  companyIds: readonly string[],
  accruals: ReadonlyMap<string, ReadonlySet<number>>,
  areMatchesPaid: boolean,
  moved: readonly CashflowItemRow[],
  /** The companies whose books tell of payments, too. */
  withBooks: ReadonlySet<string>,
  isAskedOf: IsAskedOf,
) {
  const days = asked.map(({ dueDate }) => dueDate).sort();
  const [first, last] = [days.at(0), days.at(-1)];
  if (!first || !last || !companyIds.length)
    return { byHand: [], plans: [], own: [], sentBack: [], perhaps: [] };
  const from = addDays(first, -OWN_DEADLINES_AROUND_DAYS);
  const to = addDays(last, OWN_DEADLINES_AROUND_DAYS);
  const around = listTaxCalendar(db, { from, to }).map(({ id }) => id);
  const planned = listPlannedTaxItems(db, { companyIds, calendarIds: [...new Set([...rowIds, ...around])] });
  const amounts = [...new Set([...accruals.values()].flatMap((own) => [...own]))];
  const recorded = listUnlinkedTaxPayments(db, { companyIds, from, to: NO_DATE, amounts }).filter(
    (item) =>
      item.source === 'vergi' ||
      (accruals.get(item.companyId)?.has(item.amountMinor) &&
        (!item.counterparty || isTaxCollector(item.counterparty))),
  );
  const { own: entered, perhaps } = ownPayments(db, { recorded, moved }, isAskedOf);
  const asPaid = areMatchesPaid ? paidByMatches(db, companyIds) : (item: CashflowItemRow) => item;
  const made = [...planned, ...entered].map(asPaid);
  const returned = returnedPayments(db, made);
  /** A planned payment whose money came back is still to be made. */
  const kept = (items: readonly CashflowItemRow[]) =>
    items.flatMap((item) => (!returned.has(item.id) ? asPaid(item) : isOpenCashflowItem(item) ? item : []));
  const sentBack = made.flatMap((item) => {
    const on = returned.get(item.id);
    return on ? { item, on } : [];
  });
  const payers = [...new Set([...[...planned, ...entered].map(({ companyId }) => companyId), ...withBooks])];
  const own: OwnDeadlines[] = payers.length
    ? companiesByDeadlines(db, payers, from).map(({ companyIds: ids, years }) => ({
        companyIds: ids,
        years,
        ...taxDeadlinesBetween(db, from, to, years),
      }))
    : [];
  return {
    byHand: kept(entered),
    plans: kept(planned),
    own,
    sentBack,
    perhaps,
  };
}
