// What is still to come of the payments that companies have planned for their taxes.
import { addDays } from '#shared/dates/iso-date.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { UNPAID_TAX_TOLD_DAYS } from '#shared/nakitplan/plan.ts';
import type { Db } from '../../connection.ts';
import type { CashflowItemRow } from '../nakit/cashflow-items.ts';
import type { Deadline } from './asked-deadlines.ts';
import { type TaxRecords, taxRecords } from './filed-taxes.ts';
import { companiesByDeadlines, listTaxCalendar, taxDeadlinesBetween } from './tax-calendar.ts';

/** Until which day a company's balance knows what the office or a bank's movement has paid. */
type SeenUntil = (companyId: string) => string;

/**
 * What is left of the open payments for taxes of which less is to pay by now than was planned: the return asks for nothing, or
 * the tax is paid, as every other screen says. Every view of the coming cash expects no more.
 */
export function loweredTaxPayments(
  db: Db,
  items: readonly CashflowItemRow[],
  seenUntil: SeenUntil,
): ReadonlyMap<string, number> {
  const open = items.filter((item) => item.source === 'vergi' && isOpenCashflowItem(item));
  const [linked, byHand] = [true, false].map((isLinked) =>
    open.filter(({ linkedTable }) => (linkedTable === 'tax_calendar') === isLinked),
  );
  return new Map([
    ...loweredOfDeadlines(db, linked ?? [], seenUntil),
    ...loweredByHand(db, byHand ?? [], seenUntil),
  ]);
}

const companiesOf = (items: readonly CashflowItemRow[]) => [
  ...new Set(items.map(({ companyId }) => companyId)),
];

/** What is still to pay, without stamp duties and with them, and what was paid of it beside them. */
interface Left {
  minor: number;
  slipMinor: number;
  paidMinor: number;
  /** Of returns without a tax: what was planned of no more than that is for their slips. */
  dutiesMinor: number;
}

const NOTHING_LEFT: Left = { minor: 0, slipMinor: 0, paidMinor: 0, dutiesMinor: 0 };
const UNKNOWN: Left = { ...NOTHING_LEFT, slipMinor: Infinity };

/** What a deadline still asks of its open payments. */
function leftOf({ toPayOf, stateOf, onRecordOf }: TaxRecords, seenUntil: SeenUntil) {
  return (companyId: string, deadline: Deadline): Left => {
    const lastBalance = seenUntil(companyId);
    const moved = stateOf(companyId, deadline);
    const state = (moved.movedOn ?? '') > lastBalance ? onRecordOf(companyId, deadline) : moved;
    const { paidInOffice, slipMinor, paidMinor, unpaidMinor: minor } = state;
    if (toPayOf(companyId, deadline) === 0) {
      if (state.toPayMinor !== 0 || minor === null || slipMinor === null) return NOTHING_LEFT;
      return { ...NOTHING_LEFT, minor, slipMinor: minor, dutiesMinor: slipMinor - paidMinor };
    }
    // What premiums come to, no return tells.
    if (minor === null && state.isSettled && state.movedOn) return NOTHING_LEFT;
    const isSeen = (paidInOffice?.on ?? '') <= lastBalance;
    if (!paidMinor || minor === null || slipMinor === null || !isSeen) return UNKNOWN;
    return { ...NOTHING_LEFT, minor, slipMinor: minor && slipMinor - paidMinor, paidMinor };
  };
}

/** The day on which a movement made a planned payment, though nobody has marked it. */
const movedOn = ({ id }: CashflowItemRow, known: readonly CashflowItemRow[]): string | null =>
  known.find((one) => one.id === id)?.settledOn ?? null;

const sumOfLeft = (one: Left, other: Left): Left => ({
  minor: one.minor + other.minor,
  slipMinor: one.slipMinor + other.slipMinor,
  paidMinor: one.paidMinor + other.paidMinor,
  dutiesMinor: one.dutiesMinor + other.dutiesMinor,
});

/** What is planned after its day for the rest alone: it may hold the surcharge, of which no return tells (6183 md. 51). */
const isLateRest = (
  { dueDate, amountMinor }: CashflowItemRow,
  deadline: Deadline,
  { minor, paidMinor }: Left,
): boolean => minor > 0 && dueDate > deadline.dueDate && amountMinor - paidMinor < minor;

function lowered({ id, amountMinor }: CashflowItemRow, left: Left): [string, number][] {
  if (amountMinor <= left.dutiesMinor) return [];
  const rest = Math.min(Math.max(amountMinor - left.paidMinor, left.minor), left.slipMinor);
  return rest < amountMinor ? [[id, rest]] : [];
}

function loweredOfDeadlines(
  db: Db,
  items: readonly CashflowItemRow[],
  seenUntil: SeenUntil,
): [string, number][] {
  if (!items.length) return [];
  const calendar = listTaxCalendar(db);
  const asked = new Set(items.map(({ linkedId }) => linkedId));
  const deadlines = new Map(calendar.filter(({ id }) => asked.has(id)).map((row) => [row.id, row]));
  const records = taxRecords(db, [...deadlines.values()], companiesOf(items));
  const leftFor = leftOf(records, seenUntil);
  return items.flatMap((item): [string, number][] => {
    const deadline = deadlines.get(item.linkedId ?? '');
    if (!deadline) return [];
    const madeOn = movedOn(item, records.plannedFor(item.companyId, deadline));
    if (madeOn) return madeOn <= seenUntil(item.companyId) ? [[item.id, 0]] : [];
    const left = leftFor(item.companyId, deadline);
    return isLateRest(item, deadline, left) ? [] : lowered(item, left);
  });
}

function loweredByHand(db: Db, items: readonly CashflowItemRow[], seenUntil: SeenUntil) {
  const days = items.map(({ dueDate }) => dueDate).sort();
  const [first, last] = [days.at(0), days.at(-1)];
  if (!first || !last) return [];
  // What is planned for the last of a month's taxes may be for all of them.
  const [from, to] = [addDays(first, -UNPAID_TAX_TOLD_DAYS.value), addDays(last, UNPAID_TAX_TOLD_DAYS.value)];
  /** Of all deadlines that a payment covers. */
  const leftOfItem = new Map<string, Left>();
  for (const { companyIds, years } of companiesByDeadlines(db, companiesOf(items), from)) {
    const { deadlines } = taxDeadlinesBetween(db, from, to, years);
    const records = taxRecords(db, deadlines, companyIds);
    const leftFor = leftOf(records, seenUntil);
    for (const companyId of companyIds)
      for (const deadline of deadlines)
        for (const { item } of records.byHandFor(companyId, deadline)) {
          const before = leftOfItem.get(item.id) ?? NOTHING_LEFT;
          const left = !item.settledOn
            ? leftFor(companyId, deadline)
            : item.settledOn <= seenUntil(companyId)
              ? NOTHING_LEFT
              : UNKNOWN;
          leftOfItem.set(item.id, sumOfLeft(before, left));
        }
  }
  return items.flatMap((item) => lowered(item, leftOfItem.get(item.id) ?? UNKNOWN));
}
