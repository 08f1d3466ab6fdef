// What companies have filed and paid: the one place that holds returns, the office's work and the cash plan together.
import type { DeclarationKind } from '#shared/beyanname/kinds.ts';
import { NO_DATE } from '#shared/dates/compare-keys.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import type { LateTax } from '#shared/takvim/vergi/late-tax.ts';
import type { Db } from '../../connection.ts';
import { owedForTaxes } from '../belge/owed-taxes.ts';
import { ledgerSpans } from '../belge/taxes-paid.ts';
import type { CashflowItemRow } from '../nakit/cashflow-items.ts';
import { type Deadline, returnNameOf, withDeadlinesBeside } from './asked-deadlines.ts';
import { askedSums } from './asked-sums.ts';
import { NOTHING_MOVED, taxesMoved } from './moved-taxes.ts';
import { listSentCalendarReturns } from './office.ts';
import { slipLaw } from './paid/asked/asked-taxes.ts';
import { keyOf } from './paid/asked/filed-returns.ts';
import { CompanyReturns, type Filing, type OfficeWork, readReturns } from './paid/asked/returns.ts';
import { CompanyTaxes, type TaxSources } from './paid/company-taxes.ts';
import type { HandPayment } from './paid/payments/by-hand.ts';
import {
  OWN_DEADLINES_AROUND_DAYS,
  taxPayments,
  tellingAccruals,
} from './paid/payments/recorded-payments.ts';
import { deferredFor, leftInOfficeOn, perhapsPaidBy } from './paid/questions.ts';
import type { TaxState } from './paid/state/tax-state.ts';
import { paysForStaff } from './staff-premiums.ts';

export type { TaxPayment } from './paid/state/paid-taxes.ts';
export type { TaxState };

export interface TaxRecords {
  /** The return for which a deadline asks; none where it is only a payment. */
  kindOf(deadline: Deadline): DeclarationKind | null;
  filingOf(companyId: string, deadline: Deadline): Filing | null;
  /**
   * The company files by the quarter, as the office has noted or its last return before tells, and this one with a later month.
   * Whoever has staff files his return of withheld tax each month.
   */
  comesWithQuarter(companyId: string, deadline: Deadline): boolean;
  /**
   * The return's amount, else the accrual in the office's work, without what was paid with an earlier instalment; none when
   * nobody knows.
   */
  toPayOf(companyId: string, deadline: Deadline): number | null;
  stateOf(companyId: string, deadline: Deadline): TaxState;
  /** Without what only a bank statement shows as paid. */
  onRecordOf(companyId: string, deadline: Deadline): TaxState;
  /** What went to the tax office for nobody knows what, and may have paid a tax or a part of it. */
  perhapsPaidBy(companyId: string, deadline: Deadline): readonly CashflowItemRow[];
  /**
   * The instalments of a deferred tax, which name it or, as a bank writes them, none: the first one came after the deadline.
   */
  deferredFor(companyId: string, deadline: Deadline): readonly CashflowItemRow[];
  /** What went there on a day beside the taxes and stamp duties that were paid. */
  leftInOfficeOn(companyId: string, day: string): readonly number[];
  /** Of a return's tax that is paid, but late, what its payments lack of the surcharge. */
  lateOf(companyId: string, deadline: Deadline): LateTax | null;
  /** The payments that were planned for a deadline. */
  plannedFor(companyId: string, deadline: Deadline): readonly CashflowItemRow[];
  /** The payments that were entered by hand and cover a deadline, whether or not it still has something to pay. */
  byHandFor(companyId: string, deadline: Deadline): readonly HandPayment[];
}

/**
 * What each company has filed and paid for the deadlines, of which several rows of the calendar may tell. What only a loaded
 * statement shows as paid counts as if it were recorded.
 */
export function taxRecords(
  db: Db,
  asked: readonly Deadline[],
  companyIds: readonly string[],
  {
    /** Whoever settles a planned payment from its movement asks what it was before. */
    areMatchesPaid = true,
    /** As if nobody had recorded any payment. */
    isByBankAlone = false,
  } = {},
): TaxRecords {
  const how = { areMatchesPaid, isByBankAlone };
  const onRecord = recordsBeside(db, asked, companyIds, how, NOTHING_MOVED, NO_BOOKS);
  let all: ReturnType<typeof recordsBeside> | undefined;
  /** Read only once somebody asks what was paid. */
  const withMoved = () => {
    if (all) return all;
    const [first = NO_DATE] = asked.map(({ dueDate }) => dueDate).sort();
    const from = addDays(first, -OWN_DEADLINES_AROUND_DAYS);
    const moved = asked.length
      ? taxesMoved(db, companyIds, from, onRecord.made, onRecord.sumsAsked)
      : NOTHING_MOVED;
    const withLedger = new Set(
      asked.length && !isByBankAlone
        ? ledgerSpans(db, [...companyIds].sort()).map(({ companyId }) => companyId)
        : [],
    );
    const owed = asked.length && !isByBankAlone ? owedForTaxes(db, [...companyIds].sort()) : [];
    all =
      moved.payments.length || moved.perhaps.length || withLedger.size || owed.length
        ? recordsBeside(db, asked, companyIds, how, moved, { withLedger, owed })
        : onRecord;
    return all;
  };
  return {
    ...onRecord,
    // Only the tax waits for the quarter: the staff's days are declared with the same return each month (5510 md. 86).
    comesWithQuarter: (companyId, deadline) =>
      onRecord.comesWithQuarter(companyId, deadline) &&
      !(onRecord.kindOf(deadline) === 'muhtasar' && paysForStaff(db, companyId, deadline.dueDate)),
    toPayOf: (...of) => withMoved().toPayOf(...of),
    stateOf: (...of) => withMoved().stateOf(...of),
    perhapsPaidBy: (...of) => withMoved().perhapsPaidBy(...of),
    deferredFor: (...of) => withMoved().deferredFor(...of),
    leftInOfficeOn: (...of) => withMoved().leftInOfficeOn(...of),
    lateOf: (...of) => withMoved().lateOf(...of),
    onRecordOf: onRecord.stateOf,
  };
}

const NO_BOOKS = { withLedger: new Set<string>(), owed: [] };

/** What is looked up for a company once and then kept. */
function keptFor<Found>(read: (companyId: string) => Found): (companyId: string) => Found {
  const known = new Map<string, Found>();
  return (companyId) => {
    const found = known.get(companyId) ?? read(companyId);
    known.set(companyId, found);
    return found;
  };
}

function recordsBeside(
  db: Db,
  asked: readonly Deadline[],
  companyIds: readonly string[],
  { areMatchesPaid, isByBankAlone }: Record<'areMatchesPaid' | 'isByBankAlone', boolean>,
  moved: ReturnType<typeof taxesMoved>,
  { withLedger, owed }: Pick<TaxSources, 'withLedger' | 'owed'>,
): Omit<TaxRecords, 'onRecordOf'> & {
  made: readonly CashflowItemRow[];
  sumsAsked(): ReturnType<typeof askedSums>;
} {
  const beside = withDeadlinesBeside(db, asked);
  const { calendar, rowIdsOf, deadlines } = beside;
  const sent = listSentCalendarReturns(db, companyIds).map((work) =>
    isByBankAlone ? { ...work, paidOn: null, paidMinor: null } : work,
  );
  const sumsOf = keptFor((companyId) =>
    sumsAsked(db, [companyId], beside, listSentCalendarReturns(db, [companyId])),
  );
  const noted = taxPayments(
    db,
    deadlines,
    deadlines.flatMap(({ id }) => rowIdsOf(id)),
    companyIds,
    tellingAccruals(sent),
    areMatchesPaid,
    moved.payments.map(({ item }) => item),
    new Set([...withLedger, ...owed.map(({ companyId }) => companyId)]),
    (companyId, ...paid) => {
      const { isAsked, isWithWages } = sumsOf(companyId);
      return isAsked(companyId, ...paid) || isWithWages(companyId, ...paid);
    },
  );
  const movements = new Set(moved.payments.map(({ item }) => item.id));
  const recorded = isByBankAlone
    ? { ...noted, plans: [], sentBack: [], byHand: noted.byHand.filter(({ id }) => movements.has(id)) }
    : noted;
  const ofPayers = recorded.own.flatMap((own) => own.deadlines);
  const returns = readReturns(db, companyIds, beside, ofPayers, sent);
  const law = slipLaw(db);
  const returnsOf = keptFor((companyId) => new CompanyReturns(companyId, returns));
  const taxesOf = keptFor(
    (companyId) =>
      new CompanyTaxes({ db, law, beside, returns, recorded, moved, sent, withLedger, owed }, companyId),
  );
  return {
    kindOf: (deadline) => returns.namesOf(deadline)[0]?.kind ?? null,
    filingOf: (companyId, deadline) => returnsOf(companyId).filingOf(deadline),
    comesWithQuarter: (companyId, deadline) => returnsOf(companyId).comesWithQuarter(deadline),
    toPayOf: (companyId, deadline) => taxesOf(companyId).leftToPayOf(deadline),
    stateOf: (companyId, deadline) => taxesOf(companyId).stateOf(deadline),
    perhapsPaidBy: (companyId, deadline) =>
      perhapsPaidBy(
        taxesOf(companyId).open,
        [...moved.perhaps, ...recorded.perhaps],
        deadline,
        calendar.get(deadline.id)?.periodLabel ?? '',
      ),
    deferredFor: (companyId, deadline) => deferredFor(taxesOf(companyId).paid, moved, deadline),
    leftInOfficeOn: (companyId, day) => leftInOfficeOn(taxesOf(companyId).open, day),
    lateOf: (companyId, deadline) => taxesOf(companyId).lateOf(deadline),
    plannedFor: (companyId, deadline) => taxesOf(companyId).paid.payments.plannedFor(deadline),
    byHandFor: (companyId, deadline) => taxesOf(companyId).paid.payments.coveringOf(deadline),
    made: [...recorded.plans, ...recorded.byHand].filter((item) => !isOpenCashflowItem(item)),
    sumsAsked: () => sumsAsked(db, companyIds, beside, sent),
  };
}

function sumsAsked(
  db: Db,
  companyIds: readonly string[],
  { calendar, deadlines }: ReturnType<typeof withDeadlinesBeside>,
  sent: readonly OfficeWork[],
): ReturnType<typeof askedSums> {
  const years = deadlines.map(({ dueDate }) => Number(dueDate.slice(0, 'yyyy'.length)));
  // Of a deadline that was put off the last one counts.
  const lastDays = new Map(
    [...calendar.values()]
      .toSorted((a, b) => a.dueDate.localeCompare(b.dueDate))
      .flatMap((row) => {
        const name = returnNameOf(row);
        return name ? [[keyOf(name), row.dueDate] as const] : [];
      }),
  );
  return askedSums(
    db,
    companyIds,
    [...new Set(years.flatMap((year) => [`${year - 1}`, `${year}`]))],
    sent,
    (name) => lastDays.get(keyOf(name)),
  );
}
