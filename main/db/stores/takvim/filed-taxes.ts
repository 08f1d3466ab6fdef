// What companies have filed and paid: the one place that holds returns, the office's work and the cash plan together.
import type { DeclarationKind } from '#shared/beyanname/kinds.ts';
import { storedTotals } from '#shared/beyanname/records/totals.ts';
import { NO_DATE } from '#shared/dates/compare-keys.ts';
import { addDays, daysBetween } from '#shared/dates/iso-date.ts';
import { addMonths, addMonthsClamped, monthOf, monthRange } from '#shared/dates/months.ts';
import { defined } from '#shared/money/defined.ts';
import { fewestThatAddUp, selectionsBySum } from '#shared/nakit/daily/fewest-that-add-up.ts';
import { isDayOfNote } from '#shared/nakit/daily/moved-money.ts';
import { ROUND_MINOR } from '#shared/nakit/ekstre/limits.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { UNPAID_TAX_TOLD_DAYS } from '#shared/nakitplan/plan.ts';
import { yearPaidBy } from '#shared/parametre/payment-months.ts';
import { TAKVIM_VERGI_TURLERI } from '#shared/parametre/seeds/calendar.ts';
import {
  instalmentNamedIn,
  isDeferredTax,
  monthsOfLabel,
  namesBothInstalments,
  ofisTaxKey,
  returnKey,
  taxesNamedIn,
} from '#shared/parametre/tax-deadline.ts';
import { granularityOf, monthsOfPeriod, quarterOf } from '#shared/sirket/periods/period-label.ts';
import { type LateTax, lateTaxOf } from '#shared/takvim/vergi/late-tax.ts';
import {
  type AskedTax,
  type MadePayment,
  paidOfTax,
  sumOfPayments,
  type TaxSlip,
  taxesOn,
  withoutEarlierDuties,
  withoutNoted,
} from '#shared/takvim/vergi/paid-tax.ts';
import { FOLDED_MONTH_NAMES } from '#shared/text/dates.ts';
import { foldText } from '#shared/text/folding.ts';
import type { Db } from '../../connection.ts';
import { leftToAnnualTax } from '../beyanname/annual-tax.ts';
import { taxToPayBy } from '../beyanname/declarations.ts';
import { correctedReturns } from '../beyanname/late-returns.ts';
import { dutiesOnSlips, fixedDutiesOnSlips, surchargesOn } from '../beyanname/slip-duties.ts';
import type { CashflowItemRow } from '../nakit/cashflow-items.ts';
import {
  type Deadline,
  instalmentOf,
  otherReturn,
  type ReturnName,
  returnNameOf,
  withDeadlinesBeside,
} from './asked-deadlines.ts';
import { type AskedSlip, askedSums, dutiesAmong, isPaidLate } from './asked-sums.ts';
import { NOTHING_MOVED, taxesMoved } from './moved-taxes.ts';
import { accrualsOf, listSentCalendarReturns, notedQuarters, paymentsBefore } from './office.ts';
import { OFFSET, type Overpaid, stillOverpaid, type TaxCredit, taxCredits } from './overpaid-returned.ts';
import { annualReturnsOf, leftByAnnualReturn, taxYearOf } from './paid/annual-tax.ts';
import { filedReturns, keyOf } from './paid/filed-returns.ts';
import { OWN_DEADLINES_AROUND_DAYS, taxPayments, tellingAccruals } from './paid/recorded-payments.ts';
import type { TaxCalendarRow, TaxDeadlineRow } from './tax-calendar.ts';
import { type HandPayment, halvesOfYears, paymentsByHand, taxesWithPremiums } from './tax-payments.ts';

const PREMIUM = ofisTaxKey(TAKVIM_VERGI_TURLERI.sgk);

const namesLaterPart = (title: string): boolean =>
  /taksi[td]/.test(foldText(title)) && instalmentNamedIn(title) !== '1';

const ROUNDED_UP_MINOR = defined(
  100_00,
  'Vergi elden ya da havaleyle yuvarlanarak ödenebilir; yüz liraya kadar fazlası sorulmaz.',
  '2025-01-01',
);

/** Premiums are declared with the withheld tax, and penalties are paid with a tax. */
const MAY_HOLD_MORE = /sgk|\bprim|\bceza|usulsuz/;

/** "Şubat KDV" may be January's, due in February, until February's own return is filed. */
function nameSeveralMonths(payments: readonly { item: CashflowItemRow }[]): boolean {
  const months = payments.flatMap(({ item }) => {
    const title = foldText(item.title);
    return FOLDED_MONTH_NAMES.find((month) => title.includes(month)) ?? [];
  });
  return new Set(months).size > 1;
}

const sumOf = (items: readonly CashflowItemRow[]) =>
  items.reduce((sum, { amountMinor }) => sum + amountMinor, 0);

const isRound = ({ item }: { item: CashflowItemRow }) => item.amountMinor % ROUND_MINOR.value === 0;

/** Restructured taxes are older ones. */
const IS_DEFERRED = /\b(?:tecil|ertelen)/;

/** A tax that is paid later than this was deferred or is collected. */
const MONTHS_LATE = 12;

/** A month's last day may be a holiday; parts of one tax follow each other sooner. */
const DAYS_BETWEEN_INSTALMENTS = 25;
/** Of more taxes any sum is sooner or later some of them. */
const MOST_LATE = 5;

const partOf = (minor: number, instalment: 1 | 2 | null): number =>
  instalment ? Math[instalment === 1 ? 'ceil' : 'floor'](minor / 2) : minor;

/** With the first instalment the whole year may be paid. */
const partsOf = (minor: number, instalment: 1 | 2 | null): number[] =>
  instalment === 1 ? [partOf(minor, instalment), minor] : [partOf(minor, instalment)];

const yearOf = (periodLabel: string) => periodLabel.slice(0, 4);

interface DeclaredSlip extends Pick<TaxSlip, 'filedAt' | 'dutiesMinor'> {
  taxMinor: number;
}

interface Filing {
  /** None when only the office's work tells of it. */
  declarationId: string | null;
  filedAt: string | null;
  /** One return for three months. */
  isQuarterly: boolean;
}

export interface TaxState {
  /** None while it isn't filed, and for a deadline that is only a payment. */
  filing: Filing | null;
  toPayMinor: number | null;
  /** At most so much is on the accrual slip, which adds stamp duties to the tax. */
  slipMinor: number | null;
  /** With what may be paid before its day: the second instalment together with the first. */
  atOnceMinor: number | null;
  /** Those of the cash plan: planned for the deadline, or entered for none and covering it. */
  payments: readonly TaxPayment[];
  /** It is filed, where it asks for a return, and paid. */
  isSettled: boolean;
  /** What is left to pay, planned or not; none while the tax isn't known. */
  unpaidMinor: number | null;
  /** Provisional tax whose year has been declared: what was unpaid is now asked for by the annual return. */
  isInAnnualTax: boolean;
  /** For what nobody has planned a payment yet; null when the tax isn't known. */
  unplannedMinor: number | null;
  /** What the cash plan and the office have paid of the tax, and movements that nobody has recorded. */
  paidMinor: number;
  /** The account whose statements alone show what was paid of it. */
  movedFrom: string | null;
  /** The last day on which such a movement, which nobody has recorded, paid some of it. */
  movedOn: string | null;
  /** Their two equal payments would make the tax, but count as one. */
  isOneOfTwo: boolean;
  /** What of the cash plan's payments counts as a part of the office's later one, though it may be another. */
  heldMinor: number;
  /** What was left to pay when its payment was noted as offset. */
  offsetMinor: number;
  /** What was paid beyond the tax since a correction has lowered it. */
  overpaidMinor: number;
  /** What the cash plan, or the bank alone, has paid once more: another payment is the whole tax by itself. */
  paidTwiceMinor: number;
  /** What the cash plan has paid beyond all that the tax's slips may hold. */
  paidBeyondMinor: number;
  /**
   * What returns asked for that a lower one has corrected, without stamp duties and with them, where something was paid too
   * much or is still planned.
   */
  loweredFromMinor: readonly number[];
  /**
   * What the office has paid of it beside the cash plan's payments: an older balance doesn't know it. What was offset, with
   * a VAT refund for instance, left no account on any day.
   */
  paidInOffice: { on: string; minor: number } | null;
  /** The day on which the bank sent back a payment that was made for it. */
  sentBackOn: string | null;
  /** Something is recorded of its payment, in the cash plan or by the office: what it isn't paid with is open. */
  isPaymentTold: boolean;
}

export interface TaxPayment {
  item: CashflowItemRow;
  /** What of it is for this deadline. */
  minor: number;
  isLinked: boolean;
  /** A bank's movement that nobody has recorded. */
  isMoved?: boolean;
}

export interface TaxRecords {
  /** The return for which a deadline asks; none where it is only a payment. */
  kindOf(deadline: Deadline): DeclarationKind | null;
  filingOf(companyId: string, deadline: Deadline): Filing | null;
  /** The company files by the quarter, as the office has noted or its last return before tells, and this one with a later month. */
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
  /** What was paid for the staff's premiums of a month, also by movements that no record explains. */
  premiumsFor(companyId: string, deadline: Deadline): readonly CashflowItemRow[];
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
  /** Whoever settles a planned payment from its movement asks what it was before. */
  { areMatchesPaid = true } = {},
): TaxRecords {
  const onRecord = recordsBeside(db, asked, companyIds, areMatchesPaid, NOTHING_MOVED);
  let all: ReturnType<typeof recordsBeside> | undefined;
  /** Read only once somebody asks what was paid. */
  const withMoved = () => {
    if (all) return all;
    const [first = NO_DATE] = asked.map(({ dueDate }) => dueDate).sort();
    const from = addDays(first, -OWN_DEADLINES_AROUND_DAYS);
    const moved = asked.length
      ? taxesMoved(db, companyIds, from, onRecord.made, onRecord.sumsAsked)
      : NOTHING_MOVED;
    all =
      moved.payments.length || moved.perhaps.length
        ? recordsBeside(db, asked, companyIds, areMatchesPaid, moved)
        : onRecord;
    return all;
  };
  return {
    ...onRecord,
    toPayOf: (...of) => withMoved().toPayOf(...of),
    stateOf: (...of) => withMoved().stateOf(...of),
    perhapsPaidBy: (...of) => withMoved().perhapsPaidBy(...of),
    deferredFor: (...of) => withMoved().deferredFor(...of),
    premiumsFor: (...of) => withMoved().premiumsFor(...of),
    leftInOfficeOn: (...of) => withMoved().leftInOfficeOn(...of),
    lateOf: (...of) => withMoved().lateOf(...of),
    onRecordOf: onRecord.stateOf,
  };
}

function recordsBeside(
  db: Db,
  asked: readonly Deadline[],
  companyIds: readonly string[],
  areMatchesPaid: boolean,
  moved: ReturnType<typeof taxesMoved>,
): Omit<TaxRecords, 'onRecordOf'> & {
  made: readonly CashflowItemRow[];
  sumsAsked(): ReturnType<typeof askedSums>;
} {
  const movedBy = new Map(moved.payments.map((one) => [one.item.id, one]));
  const { calendar, rowIdsOf, instalmentIn, firstsOf, firsts, quartersOf, deadlines } = withDeadlinesBeside(
    db,
    asked,
  );
  const sent = listSentCalendarReturns(db, companyIds);
  const payments = taxPayments(
    db,
    deadlines,
    deadlines.flatMap(({ id }) => rowIdsOf(id)),
    companyIds,
    tellingAccruals(sent),
    areMatchesPaid,
    moved.payments.map(({ item }) => item),
  );
  const ofPayers = payments.own.flatMap((own) => own.deadlines);
  for (const [second, first] of firstsOf(ofPayers)) firsts.set(second, first);
  const seconds = new Map(
    [...firsts].flatMap(([second, first]) =>
      first ? rowIdsOf(first.id).map((id) => [id, second] as const) : [],
    ),
  );
  const namesBy = (nameOf: (row: TaxCalendarRow) => ReturnName | null) =>
    new Map(
      [...deadlines, ...ofPayers, ...[...firsts.values()].flatMap((first) => first ?? [])].map((deadline) => [
        deadline,
        rowIdsOf(deadline.id).flatMap((rowId): ReturnName | [] => {
          const row = calendar.get(rowId);
          const name = row && nameOf(row);
          return name ? { ...name, ofLastYear: !deadline.ofShortYear } : [];
        }),
      ]),
    );
  const named = namesBy(returnNameOf);
  /** The return that tells how much a deadline asks for: a second instalment has none of its own. */
  const billed = namesBy((row) => (instalmentOf(row) === 2 ? otherReturn(row) : returnNameOf(row)));
  /** Also of a deadline that the authority's list has moved, in its own words. */
  const instalments = new Map([...named.keys()].map((deadline) => [deadline, instalmentIn(deadline)]));
  const returns = filedReturns(db, [...billed.values()].flat(), companyIds);
  const works = new Map(
    sent.flatMap((work) => {
      const row = calendar.get(work.calendarId ?? '');
      const name = row && returnNameOf(row);
      return [work.calendarId, name && keyOf(name)].map((key) => [`${work.companyId} ${key}`, work] as const);
    }),
  );
  const plans = Map.groupBy(payments.plans, ({ companyId, linkedId }) => `${companyId} ${linkedId}`);

  const returnOf = (companyId: string, deadline: Deadline, names = named) =>
    names
      .get(deadline)
      ?.map((name) => returns(companyId, name))
      .find(Boolean);
  const workOf = (companyId: string, deadline: Deadline, names = named) =>
    [...rowIdsOf(deadline.id), ...(names.get(deadline) ?? []).map(keyOf)]
      .map((key) => works.get(`${companyId} ${key}`))
      .find((work) => work && !deadline.ofShortYear);
  const filedFirst = new Map<string, string | null>();
  let noted: ReturnType<typeof notedQuarters> | undefined;
  const asFirstFiled = { filingOf: firstFilingOf, hasSlip, isByQuarter };
  let entered: readonly CashflowItemRow[] = payments.byHand;
  let byHand = paymentsByHand(entered, payments.own, asFirstFiled);
  let { withoutMonth, ofSlip } = byHand;
  const handParts = new Map<string, ReadonlyMap<HandPayment, number>>();
  let amounts: ReturnType<typeof taxToPayBy> | undefined;
  const dutiesOf = dutiesOnSlips(db);
  const fixedDutiesOf = fixedDutiesOnSlips(db);
  const surcharges = surchargesOn(db);
  /** What a return asks for, and before each correction, the oldest first; with what stamp duties may add to it. */
  function declaredFor(
    companyId: string,
    deadline: Deadline,
  ): { taxMinor: number | null; dutiesMinor: number; slips: DeclaredSlip[] } {
    const declared = returnOf(companyId, deadline, billed);
    if (!declared?.endsHere) return { taxMinor: declared ? 0 : null, dutiesMinor: 0, slips: [] };
    amounts ??= taxToPayBy(db, [
      ...new Set(
        companyIds.flatMap((id) =>
          [
            ...deadlines,
            ...byHand.sharingOf(id),
            ...withoutMonth.flatMap(({ item, filed }) => (item.companyId === id ? filed : [])),
            ...ofSlip.flatMap(({ item, slips }) => (item.companyId === id ? slips : [])),
          ].flatMap((one) => returnOf(id, one, billed)?.id ?? []),
        ),
      ),
    ]);
    const tax = amounts.get(declared.id);
    if (!tax) return { taxMinor: null, dutiesMinor: 0, slips: [] };
    const corrected = tax.replacesId ? correctedReturns(db, declared.id) : [];
    const { dueDate } = firsts.get(deadline) ?? deadline;
    let dutiesMinor = dutiesOf(tax, tax.filedAt ?? dueDate);
    const slips = corrected
      .map((row) => ({ filedAt: row.filedAt, taxMinor: storedTotals(row).odenecekMinor ?? 0 }))
      .reverse()
      .concat({ filedAt: tax.filedAt, taxMinor: tax.taxMinor ?? 0 })
      .map(({ filedAt, taxMinor }, index) => {
        // Only a correction after the last day bears the return's duty again (DVK table 1, IV/2-b).
        if (index && filedAt && filedAt > dueDate)
          dutiesMinor += dutiesOf({ ...tax, paymentsMinor: 0 }, filedAt);
        return { filedAt: filedAt ?? '', taxMinor, dutiesMinor };
      });
    return { taxMinor: tax.taxMinor, dutiesMinor, slips };
  }

  function filingOf(companyId: string, deadline: Deadline): Filing | null {
    const [declared, work] = [returnOf(companyId, deadline), workOf(companyId, deadline)];
    if (!declared && !work) return null;
    return {
      declarationId: declared?.id ?? null,
      filedAt: declared?.filedAt ?? work?.sentOn ?? null,
      isQuarterly: declared?.isQuarterly ?? false,
    };
  }

  /** On the day of the first return: who paid by then didn't pay before it, though it was corrected later. */
  function firstFilingOf(companyId: string, deadline: Deadline): Pick<Filing, 'filedAt'> | null {
    const filing = filingOf(companyId, deadline);
    const id = filing?.declarationId;
    if (!id) return filing;
    if (!filedFirst.has(id)) filedFirst.set(id, correctedReturns(db, id).at(-1)?.filedAt ?? filing.filedAt);
    return { filedAt: filedFirst.get(id) ?? null };
  }

  /** A second half has the slip of the first. Many a return is typed in after the payment that a bank shows. */
  function hasSlip({ id, companyId, dueDate: day }: CashflowItemRow, deadline: TaxDeadlineRow): boolean {
    const filing =
      firstFilingOf(companyId, deadline) ?? firstFilingOf(companyId, firsts.get(deadline) ?? deadline);
    if (!filing) return false;
    const months = monthsOfLabel(deadline.periodLabel);
    const isOver = months !== null && monthOf(day) > months.last;
    return (filing.filedAt ?? deadline.dueDate) <= day || (movedBy.has(id) && isOver);
  }

  function isByQuarter(companyId: string, deadline: Deadline): boolean {
    const declared = returnOf(companyId, deadline);
    if (declared) return declared.isQuarterly;
    noted ??= notedQuarters(db, companyIds);
    return (named.get(deadline) ?? []).some(
      ({ kind, periodLabel }) =>
        granularityOf(periodLabel) === 'ay' && noted?.(companyId, kind, periodLabel) === true,
    );
  }

  const comesWithQuarter = (companyId: string, deadline: Deadline): boolean =>
    !filingOf(companyId, deadline) &&
    (named.get(deadline) ?? []).some(({ kind, periodLabel }) => {
      if (granularityOf(periodLabel) !== 'ay') return false;
      const quarter = monthsOfPeriod(quarterOf(periodLabel));
      if (quarter.at(-1) === periodLabel) return false;
      const filed = (month: string) => returns(companyId, { kind, periodLabel: month });
      const isByMonth = quarter
        .slice(0, -1)
        .some(
          (month) =>
            filed(month)?.isQuarterly === false ||
            works.has(`${companyId} ${keyOf({ kind, periodLabel: month })}`),
        );
      if (isByMonth) return false;
      const before = monthRange(addMonths(periodLabel, -12), addMonths(periodLabel, -1)).reverse();
      noted ??= notedQuarters(db, companyIds);
      return noted(companyId, kind, periodLabel) ?? before.map(filed).find(Boolean)?.isQuarterly ?? false;
    });

  const ofShortYears = new Map(
    payments.own.flatMap((own) =>
      own.deadlines
        .filter(({ ofShortYear }) => ofShortYear)
        .flatMap((one) => own.companyIds.map((companyId) => [`${companyId} ${one.id}`, one] as const)),
    ),
  );
  /** Of two years with one name both returns have the calendar's row: a payment is for the one whose day is nearer. */
  function isPlannedFor({ companyId, dueDate }: CashflowItemRow, { id, ofShortYear }: Deadline): boolean {
    const gapTo = (day: string | undefined) => Math.abs(daysBetween(day ?? dueDate, dueDate) ?? 0);
    const short = ofShortYears.get(`${companyId} ${id}`);
    return !short || gapTo(short.dueDate) < gapTo(calendar.get(id)?.dueDate) === Boolean(ofShortYear);
  }
  const plannedFor = (companyId: string, deadline: Deadline) =>
    rowIdsOf(deadline.id)
      .flatMap((id) => plans.get(`${companyId} ${id}`) ?? [])
      .filter((item) => isPlannedFor(item, deadline));

  /** What was paid by hand as the first instalment alone. */
  const paidAsFirst = (companyId: string, first: Deadline | null | undefined): number =>
    sumOf(
      (first ? byHand.coveringOf(companyId, first) : [])
        .map(({ item }) => item)
        .filter(
          (item) =>
            !isOpenCashflowItem(item) &&
            instalmentNamedIn(item.title) === '1' &&
            !namesBothInstalments(item.title),
        ),
    );

  /**
   * What the office has written as the return's whole tax. Of one that it paid as written, nobody can tell whether it is
   * the year's or only the first instalment, and of one that was paid as that it is: the second one stays open.
   */
  function accruedOf(companyId: string, deadline: Deadline, instalment: 1 | 2 | null): number | null {
    const work = workOf(companyId, deadline, billed);
    const accrued = work?.accrualMinor ?? null;
    if (instalment !== 2 || !accrued) return accrued;
    const inOffice = work?.state === 'odendi' ? (work.paidMinor ?? 0) : 0;
    const isPaidAsWritten = Math.max(inOffice, paidAsFirst(companyId, firsts.get(deadline))) >= accrued;
    return isPaidAsWritten ? null : accrued;
  }

  /** The most that stamp duties add to the slip of a return that only the office has written. */
  function dutiesBeside(first: Deadline | null | undefined): number {
    const [name] = (first && named.get(first)) ?? [];
    if (!first || !name) return 0;
    const { kind, otherTax = null } = name;
    return dutiesOf({ kind, otherTax, taxMinor: null, paymentsMinor: 0 }, first.dueDate);
  }

  const accruals = new Map<string, ReturnType<typeof accrualsOf>>();
  const writtenFor = (work: (typeof sent)[number]) => {
    const written = accruals.get(work.id) ?? accrualsOf(db, work);
    accruals.set(work.id, written);
    return written;
  };
  /** The slips that the office has written, each with the stamp duties. */
  function slipsInOffice(companyId: string, deadline: Deadline, isPart: boolean): TaxSlip[] {
    const work = workOf(companyId, deadline, isPart ? named : billed);
    if (!work) return [];
    const written = writtenFor(work);
    const instalment = isPart ? null : (instalments.get(deadline) ?? null);
    const first = firsts.get(deadline) ?? deadline;
    const dutiesMinor = instalment === 2 ? 0 : dutiesBeside(first);
    const [name] = named.get(first) ?? [];
    // The first of two halves is paid with the stamp duties on both.
    const fixed = instalment === 1 && name ? fixedDutiesOf({ otherTax: null, ...name }, first.dueDate) : [];
    return written.map(({ minor, on }) => ({
      filedAt: on,
      taxesMinor: minor
        ? [...partsOf(minor, instalment), ...fixed.map((dutyMinor) => partOf(minor + dutyMinor, 1))]
        : [],
      dutiesMinor,
    }));
  }

  /** Whether both halves and the stamp duties on the first slip make what the office has written for the year. */
  function isHalfBeside(dutiesMinor: number, yearMinor: number, halfMinor: number): boolean {
    const restMinor = yearMinor - 2 * halfMinor;
    // Beside a smaller half, the first one with its duties may look like the year.
    return halfMinor > dutiesMinor && restMinor > 0 && restMinor <= dutiesMinor;
  }

  /**
   * The half of a stamp duty that a late first instalment has paid of the second one: which duties it held beside its
   * surcharge, the surcharge tells.
   */
  function splitDutyIn(
    first: Deadline | null | undefined,
    paidMinor: number,
    overMinor: number,
    surchargeShare: number,
  ): number {
    const [name] = (first && named.get(first)) ?? [];
    const duties = first && name ? fixedDutiesOf({ otherTax: null, ...name }, first.dueDate) : [];
    const held = [0, ...duties].flatMap((duty) => [
      { duty, beyond: duty, ahead: 0 },
      { duty, beyond: partOf(duty, 2), ahead: partOf(duty, 2) },
    ]);
    // Just the duty was paid late without a surcharge.
    const gapOf = ({ duty, beyond }: (typeof held)[number]) =>
      beyond === overMinor ? 0 : Math.abs(overMinor - beyond - (paidMinor - duty) * surchargeShare);
    return held.toSorted((one, other) => gapOf(one) - gapOf(other))[0]?.ahead ?? 0;
  }

  /** What a deadline asks for, and what may be paid with it at once: with the first instalment also the second. */
  function askedOf(companyId: string, deadline: Deadline) {
    const { taxMinor: declaredTotal, dutiesMinor, slips } = declaredFor(companyId, deadline);
    const instalment = instalments.get(deadline) ?? null;
    const own = workOf(companyId, deadline);
    // What the office writes beside a second instalment is that part alone.
    const isPart = declaredTotal === null && own !== undefined && instalment === 2;
    const total = isPart ? own.accrualMinor : (declaredTotal ?? accruedOf(companyId, deadline, instalment));
    if (total === null) return null;
    const minor = isPart ? total : partOf(total, instalment);
    const first = firsts.get(deadline);
    const yearMinor = (isPart && first && workOf(companyId, first)?.accrualMinor) || 0;
    const besideMinor = declaredTotal === null ? dutiesBeside(first) : dutiesMinor;
    // Just half of what the office has written for the year is no rest: what was paid of it with the first half isn't off yet.
    const isHalf =
      minor > 0 && (minor === partOf(yearMinor, 2) || isHalfBeside(besideMinor, yearMinor, minor));
    const wholeMinor = isHalf ? yearMinor : total;
    const earlierMinor = instalment === 2 ? wholeMinor - minor : 0;
    return {
      minor,
      slipMinor: minor + (instalment === 2 ? 0 : dutiesMinor),
      atOnceMinor: instalment === 1 ? total : minor,
      slips:
        declaredTotal === null
          ? slipsInOffice(companyId, deadline, isPart)
          : slips.map(
              (slip): TaxSlip => ({
                filedAt: slip.filedAt,
                taxesMinor: slip.taxMinor > 0 ? partsOf(slip.taxMinor, instalment) : [],
                dutiesMinor: instalment === 2 ? 0 : slip.dutiesMinor,
              }),
            ),
      /**
       * Of a payment for the first instalment what pays the second; the first slip holds the stamp duties, unless the payment
       * was just the tax before a correction.
       */
      aheadOf(paid: number, isTaxAlone: boolean, late: { mostMinor: number; withinMinor: number }) {
        if (isPart && !isHalf) return 0;
        const over = paid - earlierMinor;
        // Where the office has written the year's tax with the duties, each half has half of them.
        const mayBeSplit = declaredTotal === null && !isHalf;
        if (late.mostMinor && !isTaxAlone && paid < wholeMinor && over <= besideMinor + late.mostMinor)
          return mayBeSplit ? splitDutyIn(first, paid, over, late.withinMinor / paid) : 0;
        const isSplit = mayBeSplit && 2 * over <= besideMinor;
        if (paid < wholeMinor && over <= (isTaxAlone || isSplit ? 0 : besideMinor)) return 0;
        return Math.max(0, isHalf ? Math.min(over, minor) : over);
      },
    };
  }
  const toPayOf = (companyId: string, deadline: Deadline) => askedOf(companyId, deadline)?.minor ?? null;

  const paidInOfficeOf = (companyId: string, deadline: Deadline) => {
    const work = workOf(companyId, deadline);
    return {
      minor: (work?.state === 'odendi' && work.paidMinor) || 0,
      on: work?.paidOn ?? null,
      leftOn: OFFSET.test(foldText(work?.evidenceRef ?? '')) ? '' : (work?.paidOn ?? ''),
    };
  };

  const wasInOfficeOf = (companyId: string, deadline: Deadline): MadePayment[] => {
    const work = workOf(companyId, deadline);
    return work ? paymentsBefore(db, work) : [];
  };

  /**
   * Of each tax a movement and a recorded payment count beside each other while they make no more than it asks for; else both
   * may tell of the same money, on the day of the bank or of the note.
   */
  function toldOnce(): CashflowItemRow[] {
    const left = new Map(moved.payments.map(({ item }) => [item.id, item.amountMinor]));
    for (const { companyIds: payers, deadlines: own } of payments.own)
      for (const companyId of payers)
        for (const deadline of own) {
          const covering = byHand.coveringOf(companyId, deadline).map(({ item }) => item);
          const ofBank = covering.filter(({ id }) => movedBy.has(id));
          if (!ofBank.length) continue;
          const noted = [...plannedFor(companyId, deadline), ...covering].filter(
            (item) => !isOpenCashflowItem(item) && !movedBy.has(item.id) && !moved.told.has(item.id),
          );
          let notedMinor = sumOf(noted);
          const asks = askedOf(companyId, deadline);
          const made = [...noted, ...ofBank].map(({ amountMinor, settledOn }) => ({
            minor: amountMinor,
            on: settledOn,
          }));
          const mostMinor =
            asks && asks.atOnceMinor + asks.slipMinor - asks.minor + surchargeIn(deadline, made);
          if (mostMinor !== null && sumOfPayments(made) <= mostMinor) continue;
          for (const { id } of ofBank) {
            const minor = left.get(id) ?? 0;
            const againMinor = Math.min(minor, notedMinor);
            left.set(id, minor - againMinor);
            notedMinor -= againMinor;
          }
        }
    return entered.flatMap((item) => {
      const amountMinor = left.get(item.id) ?? item.amountMinor;
      return amountMinor || !item.amountMinor ? { ...item, amountMinor } : [];
    });
  }
  /** What a bank's code says holds where the movement isn't just what another return asks for. */
  function namedByCode(): CashflowItemRow[] {
    const slips = new Map(ofSlip.map((payment) => [payment.item.id, payment.slips]));
    return entered.map((item) => {
      const isJust = slips
        .get(item.id)
        ?.some((deadline) => isAskedOn(item.companyId, deadline, item.dueDate, item.amountMinor));
      return (!isJust && movedBy.get(item.id)?.byCode) || item;
    });
  }
  if (movedBy.size)
    for (const next of [namedByCode, toldOnce]) {
      entered = next();
      byHand = paymentsByHand(entered, payments.own, asFirstFiled);
      ({ withoutMonth, ofSlip } = byHand);
    }

  const together = new Map<string, readonly TaxDeadlineRow[]>();
  /** What of a payment is each return's, where their sums prove it. */
  const provenParts = new Map<string, ReadonlyMap<string, number>>();
  /** A company's own payments: others have the same deadlines. */
  const togetherFor = <P extends { item: CashflowItemRow }>(
    payments: readonly P[],
    companyId: string,
    deadline: TaxDeadlineRow,
  ): P[] =>
    payments.filter(({ item }) => item.companyId === companyId && together.get(item.id)?.includes(deadline));
  const dayOf = ({ item }: { item: CashflowItemRow }) => item.settledOn ?? item.dueDate;
  const inTurn = withoutMonth.toSorted((a, b) => dayOf(a).localeCompare(dayOf(b)));
  /** The first half is paid before the second: no later payment was for it. */
  const turns = new Map(inTurn.map(({ item }, index) => [item.id, index + 1]));
  /**
   * The latest deadlines of its tax, when a payment is exactly what they had left open, by the returns of its day or by
   * those in force. The whole tax of one month may be as much as the next one's, whose return isn't filed yet: only a rest
   * that was paid proves the month, also with its surcharge, or just an older month's tax once the nearest one is filed.
   */
  function paidTogether(
    { item, nearest, filed, areHalves }: (typeof withoutMonth)[number],
    day: string,
  ): TaxDeadlineRow[] | null {
    const turn = turns.get(item.id) ?? 0;
    const isBefore = ({ id }: CashflowItemRow) => !areHalves || (turns.get(id) ?? 0) < turn;
    const { companyId, amountMinor, settledOn } = item;
    const [open, sum] = [[] as TaxDeadlineRow[], { minor: 0, slipMinor: 0 }];
    const provesMonth = !isOpenCashflowItem(item) && nearest.every((deadline) => filed.includes(deadline));
    for (const deadline of filed) {
      const asks = askedOf(companyId, deadline);
      const others = byHand
        .coveringOf(companyId, deadline)
        .filter(({ item: other }) => !together.has(other.id) && isBefore(other));
      const before = togetherFor([...withoutMonth, ...ofSlip], companyId, deadline);
      if (!asks) continue;
      const slip = asks.slips.findLast(({ filedAt }) => filedAt <= day);
      const minor = slip ? (slip.taxesMinor[0] ?? 0) : asks.minor;
      const made = [
        ...plannedFor(companyId, deadline),
        ...[...others, ...before].map((other) => other.item),
      ].flatMap((one) => (one.id === item.id ? [] : { minor: one.amountMinor, on: one.settledOn }));
      const inOffice = paidInOfficeOf(companyId, deadline);
      const paid = paidOfAsked(companyId, deadline, made, inOffice, asks).minor;
      if (minor <= paid) continue;
      open.push(deadline);
      sum.minor += minor - paid;
      sum.slipMinor += minor + asks.slipMinor - asks.minor - paid;
      const isRest = paid > 0 && !isOpenCashflowItem(item);
      const lateMinor =
        isRest && open.length === 1 ? surcharges.most(deadline.dueDate, sum.minor, settledOn) : 0;
      if ((sum.minor <= amountMinor && amountMinor <= sum.minor + lateMinor) || sum.slipMinor === amountMinor)
        return open.length > 1 || isRest || !nearest.length || provesMonth ? open : null;
      const left = minor - paid;
      const withSurcharge = left + surcharges.most(deadline.dueDate, left, settledOn);
      if (provesMonth && left <= amountMinor && amountMinor <= withSurcharge) return [deadline];
      // "KDV 2. taksit" goes on with the month of which a part was paid, and a later half is paid bit by bit, too.
      if (amountMinor < left && (areHalves ? open.length === 1 : isRest && namesLaterPart(item.title)))
        return [deadline];
    }
    return null;
  }
  /** What a slip asked for on a day, without what stamp duties may add to it. */
  function slipOn(companyId: string, deadline: Deadline, day: string) {
    const work = workOf(companyId, deadline);
    const slips = work?.accrualMinor
      ? writtenFor(work).map(({ minor, on }) => ({ filedAt: on, minor, duties: dutiesBeside(deadline) }))
      : (askedOf(companyId, deadline)?.slips ?? []).map(({ filedAt, taxesMinor, dutiesMinor }) => ({
          filedAt,
          minor: taxesMinor[0] ?? 0,
          duties: dutiesMinor,
        }));
    return slips.findLast(({ filedAt }) => filedAt <= day) ?? slips[0];
  }
  /** The slips of a company that nothing else pays, the nearest to a payment first. */
  const openSlips = ({ item: { id, companyId, settledOn, dueDate }, slips }: (typeof ofSlip)[number]) =>
    slips.flatMap((deadline) => {
      // What is still planned a movement may have paid.
      const mayPay = (item: CashflowItemRow) => !movedBy.has(id) || !isOpenCashflowItem(item);
      const isPaid =
        togetherFor(ofSlip, companyId, deadline).length > 0 ||
        plannedFor(companyId, deadline).some(mayPay) ||
        byHand.coveringOf(companyId, deadline).some(({ item, isNamed }) => isNamed && mayPay(item));
      const slip = isPaid ? undefined : slipOn(companyId, deadline, settledOn ?? dueDate);
      if (!slip?.minor) return [];
      const { minor, duties } = slip;
      const mostMinor = minor + duties + surcharges.most(deadline.dueDate, minor + duties, settledOn);
      return { deadline, minor, mostMinor, duties, amountMinor: BigInt(minor) };
    });
  const isFiledBy = ({ companyId, dueDate: day }: CashflowItemRow, deadline: TaxDeadlineRow): boolean => {
    const filing =
      firstFilingOf(companyId, deadline) ?? firstFilingOf(companyId, firsts.get(deadline) ?? deadline);
    return filing !== null && (filing.filedAt ?? deadline.dueDate) <= day;
  };
  /** A movement until the last day. A return that is dated later was mostly typed in then: it may have been filed before. */
  const isInTime = (item: CashflowItemRow, deadline: TaxDeadlineRow): boolean =>
    movedBy.has(item.id) &&
    item.dueDate <= deadline.dueDate &&
    (isFiledBy(item, deadline) ||
      (firstFilingOf(item.companyId, deadline)?.filedAt ?? '') > deadline.dueDate);
  type MayPay = (item: CashflowItemRow, deadline: TaxDeadlineRow) => boolean;
  /**
   * What names no tax pays the slip, or else those, that ask for just as much; a sum about as much may hold stamp duties and the
   * surcharge of a late payment. The slip of a return without a tax still asks for its stamp duty.
   */
  function paySlips(proof: 'withDuty' | 'just' | 'about', mostSlips: number, mayPay: MayPay): void {
    for (const payment of ofSlip) {
      const { id, companyId, amountMinor, source } = payment.item;
      if (together.has(id) || (source !== 'vergi' && !movedBy.has(id) && mostSlips > 1)) continue;
      const slips = payment.slips.filter((deadline) => mayPay(payment.item, deadline));
      if (!slips.length) continue;
      const isOfTaxes = source === 'vergi' || movedBy.get(id)?.isToOffice;
      const open = openSlips({ ...payment, slips }).map((slip) => ({
        ...slip,
        asked: askedOn(companyId, slip.deadline, dayOf(payment)),
      }));
      const [paid] = [...selectionsBySum(open).values()]
        .filter(({ length }) => length > 0 && length <= mostSlips)
        .map((some) => {
          const overMinor = amountMinor - some.reduce((sum, { asked }) => sum + asked.minor, 0);
          return {
            slips: some,
            minor: some.reduce((sum, { minor }) => sum + minor, 0),
            mostMinor: some.reduce((sum, slip) => sum + slip.mostMinor, 0),
            hasDuties:
              overMinor > 0 &&
              dutiesAmong(
                some.map(({ asked }) => asked),
                overMinor,
              ) !== undefined,
          };
        })
        .filter(({ slips: some, minor, mostMinor, hasDuties }) => {
          // Stamp duties alone are as much as many another bill.
          const isJust = minor === amountMinor && (isOfTaxes || some.every(({ duties }) => minor > duties));
          if (proof === 'just') return isJust;
          if (hasDuties) return true;
          return proof === 'withDuty'
            ? isJust
            : isOfTaxes && minor <= amountMinor && amountMinor <= mostMinor;
        })
        .sort(
          (a, b) =>
            // Its own stamp duty proves a tax, any other sum beyond it may be a surcharge.
            Number(b.hasDuties) - Number(a.hasDuties) || a.slips.length - b.slips.length || b.minor - a.minor,
        );
      if (paid)
        together.set(
          id,
          paid.slips.map(({ deadline }) => deadline),
        );
    }
  }
  /** Who pays a year's income tax at once pays both halves with the stamp duties of the first. */
  function payWholeYears(): void {
    for (const payment of ofSlip) {
      const { id, companyId, amountMinor } = payment.item;
      const day = dayOf(payment);
      const firstHalves = payment.slips.filter((deadline) => instalments.get(deadline) === 1);
      if (!firstHalves.length || together.has(id)) continue;
      const open = openSlips({ ...payment, slips: firstHalves }).map(({ deadline }) => deadline);
      const paid = firstHalves.find((deadline) => {
        const asks = askedOf(companyId, deadline);
        const half = askedOn(companyId, deadline, day);
        if (!asks || asks.atOnceMinor <= asks.minor) return false;
        const firstMinor = amountMinor - (asks.atOnceMinor - asks.minor);
        // Once more it was paid twice.
        if (dutiesAmong([half], firstMinor - half.minor))
          return open.includes(deadline) || movedBy.get(id)?.isToOffice;
        const { dueDate } = deadline;
        return open.includes(deadline) && isPaidLate(half, firstMinor, { dueDate, day, surcharges });
      });
      if (paid) together.set(id, [paid]);
    }
  }
  const madeBeside = (
    { id, companyId }: Pick<CashflowItemRow, 'id' | 'companyId'>,
    deadline: TaxDeadlineRow,
  ) =>
    [
      ...plannedFor(companyId, deadline),
      ...byHand.coveringOf(companyId, deadline).flatMap(({ item }) => (together.has(item.id) ? [] : item)),
      ...togetherFor([...withoutMonth, ...ofSlip], companyId, deadline).map(({ item }) => item),
    ].filter((item) => item.id !== id && !isOpenCashflowItem(item));
  // A movement goes to the tax that it proves best: just as much in time before what is late, and that before a sum about as much.
  const isMovedSince: MayPay = (item, deadline) => movedBy.has(item.id) && isFiledBy(item, deadline);
  for (const mostSlips of [1, Infinity]) paySlips('withDuty', mostSlips, isInTime);
  payWholeYears();
  payRests(isInTime);
  paySlips('just', 1, () => true);
  // What is just one slip's tells which month a payment without one is for.
  for (const payment of inTurn) {
    const paid = paidTogether(payment, dayOf(payment)) ?? paidTogether(payment, NO_DATE);
    if (paid) together.set(payment.item.id, paid);
  }
  paySlips('just', Infinity, () => true);
  payRests(isMovedSince);
  payWithSurcharge();
  for (const mayPay of [isInTime, isMovedSince, () => true]) paySlips('about', Infinity, mayPay);
  /** Who paid just what two deadlines ask for has paid both, though the payment names the first one's tax alone. */
  const payBoth = (
    companyId: string,
    both: readonly [TaxDeadlineRow, TaxDeadlineRow],
    wholeMinor: number,
  ) => {
    for (const { item, deadlines: covered } of byHand.coveringOf(companyId, both[0]))
      if (covered === 1 && item.amountMinor === wholeMinor) together.set(item.id, both);
  };
  for (const { companyIds: payers, deadlines: own } of payments.own) {
    const [halves, returns] = [halvesOfYears(own), taxesWithPremiums(own)];
    for (const companyId of payers) {
      const slipMinor = (deadline: TaxDeadlineRow) => workOf(companyId, deadline)?.accrualMinor ?? 0;
      for (const both of halves) if (slipMinor(both[0])) payBoth(companyId, both, 2 * slipMinor(both[0]));
      for (const both of returns) {
        const [taxMinor, premiumMinor] = [slipMinor(both[0]), slipMinor(both[1])];
        if (taxMinor && premiumMinor) payBoth(companyId, both, taxMinor + premiumMinor);
      }
    }
  }
  /**
   * “Gelir vergisi 2. taksit” that was paid since this year's return was filed, in just its amount, is no late one of last
   * year's, unless that still lacks as much.
   */
  for (const { companyIds: payers, deadlines: own } of payments.own) {
    const halves = own.filter((deadline) => firsts.get(deadline));
    for (const second of halves)
      for (const companyId of payers) {
        const first = firsts.get(second);
        const filing = first && firstFilingOf(companyId, first);
        const askedMinor = filing && toPayOf(companyId, second);
        if (!askedMinor) continue;
        const since = filing.filedAt ?? first.dueDate;
        for (const earlier of halves.filter(({ dueDate }) => dueDate < since)) {
          const late = byHand
            .coveringOf(companyId, earlier)
            .filter(({ item }) => !together.has(item.id) && !yearPaidBy(item.title));
          const paidMinor = sumOf(late.map(({ item }) => item));
          const isLacking = toPayOf(companyId, earlier) === askedMinor && paidMinor <= askedMinor;
          if (isLacking) continue;
          for (const { item } of late)
            if (item.amountMinor === askedMinor && dayOf({ item }) >= since) together.set(item.id, [second]);
        }
      }
  }
  /**
   * Of a payment whose nearest return others have paid the whole of, the one that is open and asks for as much: equal rents
   * withhold the same tax each month.
   */
  function openInPlaceOf({ item, nearest, filed, areHalves }: (typeof withoutMonth)[number]) {
    const { companyId, amountMinor, settledOn } = item;
    const [own, ...others] = nearest;
    if (!own || others.length || areHalves || isOpenCashflowItem(item)) return undefined;
    const askedMinor = toPayOf(companyId, own);
    if (!askedMinor || sumOf(madeBeside(item, own)) < askedMinor) return undefined;
    return filed.find((deadline) => {
      const asks = deadline === own ? null : askedOf(companyId, deadline);
      if (!asks) return false;
      const made = madeBeside(item, deadline).map((one) => ({ minor: one.amountMinor, on: one.settledOn }));
      const inOffice = paidInOfficeOf(companyId, deadline);
      const restMinor = asks.minor - paidOfAsked(companyId, deadline, made, inOffice, asks).minor;
      const besideMinor =
        asks.slipMinor - asks.minor + surcharges.most(deadline.dueDate, amountMinor, settledOn);
      const overMinor = amountMinor - restMinor;
      return restMinor > 0 && overMinor >= 0 && overMinor <= besideMinor + ROUNDED_UP_MINOR.value;
    });
  }
  // The largest holds the surcharge of an earlier month, and of equal ones the last may be for the next.
  for (const payment of inTurn.toReversed().sort((a, b) => b.item.amountMinor - a.item.amountMinor)) {
    const open = together.has(payment.item.id) ? undefined : openInPlaceOf(payment);
    if (open) together.set(payment.item.id, [open]);
  }
  /** What is left of a tax that was paid in part or not at all. */
  function leftOn(companyId: string, deadline: TaxDeadlineRow): AskedSlip | null {
    const asks = askedOf(companyId, deadline);
    if (!asks?.minor) return null;
    const made = madeBeside({ id: '', companyId }, deadline).map((item) => ({
      minor: item.amountMinor,
      on: item.settledOn,
    }));
    const inOffice = paidInOfficeOf(companyId, deadline);
    const restMinor = asks.minor - paidOfAsked(companyId, deadline, made, inOffice, asks).minor;
    return restMinor > 0 ? { minor: restMinor, duties: dutiesFor(companyId, deadline) } : null;
  }
  /** The same alone and with the stamp duties. */
  function restsOf(companyId: string, deadline: TaxDeadlineRow): number[] {
    const left = leftOn(companyId, deadline);
    return left ? [0, ...left.duties].map((dutyMinor) => left.minor + dutyMinor) : [];
  }
  /** The stamp duty of a return, unless more than its tax was paid: the tax office may take those of a day in one sum. */
  function dutyLeftOn(companyId: string, deadline: TaxDeadlineRow): number {
    const { minor, duties } = askedOn(companyId, deadline, deadline.dueDate);
    return sumOf(madeBeside({ id: '', companyId }, deadline)) <= minor ? (duties[0] ?? 0) : 0;
  }
  function namesNoTax({ id, title }: CashflowItemRow): boolean {
    return movedBy.has(id) && !taxesNamedIn(title).size && !isDeferredTax(title);
  }
  function paysAnyTax(item: CashflowItemRow): boolean {
    return Boolean(movedBy.get(item.id)?.isToOffice) && namesNoTax(item);
  }
  /** What names the tax office and no tax, and what nothing yet proves to be of one. */
  function leftToOffice(): typeof ofSlip {
    return ofSlip.filter(({ item }) => !together.has(item.id) && paysAnyTax(item));
  }
  function ownDeadlines(companyId: string): TaxDeadlineRow[] {
    return payments.own.flatMap(({ companyIds: payers, deadlines: own }) =>
      payers.includes(companyId) ? own : [],
    );
  }
  /** To the kuruş the surcharge of a tax, or of what a round part of it has left, proves for which one it was paid late. */
  function payWithSurcharge(): void {
    const told = new Set(ofSlip.map(({ item }) => item.id));
    // Long after its day no slip is near any more.
    const untold = entered.flatMap((item) =>
      namesNoTax(item) && !told.has(item.id) ? { item, slips: [] } : [],
    );
    const near = ofSlip.filter(({ item }) => !together.has(item.id) && namesNoTax(item));
    for (const { item } of [...near, ...untold]) {
      const { id, companyId, amountMinor, dueDate: day } = item;
      const parts = leftToOffice().filter(
        (one) => one.item.companyId === companyId && one.item.dueDate < day && isRound(one),
      );
      const [paid] = ownDeadlines(companyId)
        .filter(({ dueDate }) => dueDate < day && addMonthsClamped(dueDate, MONTHS_LATE) >= day)
        .flatMap((deadline) => {
          const left = filingOf(companyId, deadline) ? leftOn(companyId, deadline) : null;
          const { dueDate } = deadline;
          const isPaidAfter = (partMinor: number) =>
            left !== null &&
            isPaidLate({ ...left, minor: left.minor - partMinor }, amountMinor, { dueDate, day, surcharges });
          if (isPaidAfter(0)) return { deadline, ids: [id] };
          const part = parts.find((one) => one.slips.includes(deadline) && isPaidAfter(one.item.amountMinor));
          return part ? { deadline, ids: [part.item.id, id] } : [];
        });
      const slips = paid ? [paid.deadline] : lateTogether(item);
      if (!slips.length) continue;
      if (!told.has(id)) ofSlip.push({ item, slips });
      for (const one of paid?.ids ?? [id]) together.set(one, slips);
    }
  }
  /** Taxes that were paid in one sum, each with its surcharge: those of a month or of one kind, or the last ones that were open. */
  function lateTogether(item: CashflowItemRow): TaxDeadlineRow[] {
    const { companyId, amountMinor, dueDate: day } = item;
    const open = ownDeadlines(companyId)
      .filter(
        ({ dueDate }) =>
          addMonthsClamped(dueDate, MONTHS_LATE) >= day &&
          dueDate <= addDays(day, UNPAID_TAX_TOLD_DAYS.value),
      )
      .flatMap((deadline) => {
        const isFiled =
          filingOf(companyId, deadline) && (deadline.dueDate < day || isFiledBy(item, deadline));
        const rests = isFiled ? restsOf(companyId, deadline) : [];
        return rests.length ? { deadline, rests } : [];
      })
      .sort((a, b) => b.deadline.dueDate.localeCompare(a.deadline.dueDate));
    const groups = [
      ...Map.groupBy(open, ({ deadline }) => monthOf(deadline.dueDate)).values(),
      ...Map.groupBy(open, ({ deadline }) => returnKey(deadline)).values(),
      open,
    ].map((group) => group.slice(0, MOST_LATE));
    // All of a slip bear the surcharge, or the taxes alone.
    const sumsOf: ((rests: readonly number[]) => number | undefined)[] = [
      (rests) => rests[1] ?? rests[0],
      (rests) => rests.at(-1),
      (rests) => rests[0],
    ];
    for (const sumOfSlip of sumsOf)
      for (const surchargeOf of [surcharges.owed, surcharges.most])
        for (const group of groups) {
          const slips = group.map(({ deadline, rests }) => {
            const minor = sumOfSlip(rests) ?? 0;
            const lateMinor = deadline.dueDate < day ? surchargeOf(deadline.dueDate, minor, day) : 0;
            return { deadline, amountMinor: BigInt(minor + lateMinor) };
          });
          const paid = [...selectionsBySum(slips)].find(
            ([sum, some]) =>
              some.length > 1 &&
              some.some(({ deadline }) => deadline.dueDate < day) &&
              // Each is rounded.
              Math.abs(Number(sum) - amountMinor) <= some.length,
          );
          if (paid) return paid[1].map(({ deadline }) => deadline);
        }
    return [];
  }
  /** What is paid alike in other months, too, and no tax explains there, pays off older debts. */
  function isInstalment({ id, companyId, amountMinor, dueDate }: CashflowItemRow): boolean {
    return entered.some(
      (other) =>
        other.companyId === companyId &&
        other.amountMinor === amountMinor &&
        !together.has(other.id) &&
        (movedBy.get(other.id)?.isToOffice || isDeferredTax(other.title)) &&
        !taxesNamedIn(other.title).size &&
        other.id !== id &&
        Math.abs(daysBetween(other.dueDate, dueDate) ?? 0) >= DAYS_BETWEEN_INSTALMENTS,
    );
  }
  /** No slip asks for a round sum: it is a part of the only tax that was open then. Of several the user is asked. */
  function payParts(): boolean {
    const parts = leftToOffice().filter((one) => isRound(one) && !isInstalment(one.item));
    for (const { item, slips } of parts) {
      const [only, ...others] = slips.flatMap((deadline) => {
        const [restMinor] =
          isInTime(item, deadline) || isMovedSince(item, deadline) ? restsOf(item.companyId, deadline) : [];
        return restMinor ? { deadline, restMinor } : [];
      });
      if (only && !others.length && item.amountMinor < only.restMinor) together.set(item.id, [only.deadline]);
    }
    return parts.some(({ item }) => together.has(item.id));
  }
  /** What corrections have lowered of a company's taxes: who pays the next one may take it off. */
  const loweredOf = (companyId: string): number[] =>
    payments.own.flatMap(({ companyIds: payers, deadlines: own }) =>
      (payers.includes(companyId) ? own : []).flatMap((deadline) => {
        const before = askedBefore(companyId, deadline);
        const creditMinor = before.length ? Math.max(...before) - (toPayOf(companyId, deadline) ?? 0) : 0;
        return creditMinor > 0 ? creditMinor : [];
      }),
    );
  /**
   * What is left of a return's slip is paid by those that together are as much and name no tax, or the stamp duty that the
   * return declares as well: the tax office takes what it withheld and its duty as two debts. Those of one day may also be what
   * several returns ask for, in other parts.
   */
  function payRests(mayPay: MayPay, isLast = false): void {
    const left = ofSlip.flatMap((payment) => {
      const slips = payment.slips.filter((deadline) => mayPay(payment.item, deadline));
      const isLeft = slips.length && !together.has(payment.item.id) && !isOpenCashflowItem(payment.item);
      return isLeft ? { ...payment, slips } : [];
    });
    const partOf = ({ item }: (typeof left)[number]) => ({
      id: item.id,
      amountMinor: BigInt(item.amountMinor),
    });
    for (const [companyId, own] of Map.groupBy(left, ({ item }) => item.companyId)) {
      const slips = [...new Set(own.flatMap((payment) => payment.slips))].sort((a, b) =>
        a.dueDate.localeCompare(b.dueDate),
      );
      const openTo = (deadline: TaxDeadlineRow) => {
        const covering = byHand.coveringOf(companyId, deadline).map(({ item }) => item.id);
        return own.filter(
          ({ item, slips: its }) =>
            its.includes(deadline) && !together.has(item.id) && !covering.includes(item.id),
        );
      };
      for (const deadline of slips) {
        const parts = openTo(deadline).map(partOf);
        const [paid = []] = (parts.length ? restsOf(companyId, deadline) : [])
          .map((minor) => fewestThatAddUp(parts, BigInt(minor)))
          .filter(({ length }) => length > 0);
        for (const { id } of paid) together.set(id, [deadline]);
        const rests = !isLast || paid.length || !parts.length ? [] : restsOf(companyId, deadline);
        const late = openTo(deadline).find(
          ({ item }) =>
            movedBy.get(item.id)?.isToOffice &&
            rests.some(
              (restMinor) =>
                restMinor <= item.amountMinor &&
                item.amountMinor <= restMinor + surcharges.most(deadline.dueDate, restMinor, item.settledOn),
            ),
        );
        if (late) together.set(late.item.id, [deadline]);
      }
      for (const ofDay of Map.groupBy(own, ({ item }) => item.dueDate).values()) {
        const parts = ofDay.filter(({ item }) => movedBy.has(item.id) && !together.has(item.id));
        const ofAll = (parts.length > 1 ? slips : []).filter((deadline) =>
          parts.every((one) => openTo(deadline).includes(one)),
        );
        const rests = ofAll.flatMap((deadline) => {
          const [minor] = restsOf(companyId, deadline);
          return minor ? { deadline, amountMinor: BigInt(minor) } : [];
        });
        const duties = ofAll.flatMap((deadline) => {
          const dutyMinor = dutyLeftOn(companyId, deadline);
          return dutyMinor ? { deadline, amountMinor: BigInt(dutyMinor) } : [];
        });
        const sumMinor = BigInt(sumOf(parts.map(({ item }) => item)));
        const [paid] = [rests, [...rests, ...duties]]
          .map((asked) => fewestThatAddUp(asked, sumMinor))
          // Duties alone pay no tax.
          .filter((some) => some.some((one) => rests.some((rest) => rest === one)));
        if (paid)
          for (const { item } of parts)
            together.set(item.id, [...new Set(paid.map(({ deadline }) => deadline))]);
      }
      for (const creditMinor of isLast && own.some(({ item }) => movedBy.has(item.id))
        ? loweredOf(companyId)
        : [])
        for (const deadline of slips) {
          const sums = restsOf(companyId, deadline).map((minor) => minor - creditMinor);
          const less = openTo(deadline).find(
            ({ item }) => movedBy.get(item.id)?.isToOffice && sums.includes(item.amountMinor),
          );
          if (less) together.set(less.item.id, [deadline]);
        }
      if (isLast) payOnceMore(companyId, own);
    }
  }
  /** What is just as much as returns ask for, though they are paid, is those taxes once more: in one sum, or as the debts of a day. */
  function payOnceMore(companyId: string, own: readonly (typeof ofSlip)[number][]): void {
    const left = own.filter(({ item }) => !together.has(item.id) && movedBy.has(item.id));
    for (const ofDay of Map.groupBy(left, ({ item }) => item.dueDate).values()) {
      const sums = selectionsBySum(
        ofDay.map((one) => ({ ...one, amountMinor: BigInt(one.item.amountMinor) })),
      );
      for (const [sum, parts] of [...sums].sort(([a], [b]) => Number(b - a))) {
        const [part, ...others] = parts;
        const isOdd = sum % BigInt(ROUND_MINOR.value) !== 0n;
        if (!part || !isOdd || parts.some(({ item }) => together.has(item.id))) continue;
        const { item, slips: its } = part;
        const asked = its
          .filter((deadline) => !mayBeOfNext(item, deadline))
          .map((deadline) => ({ deadline, ...askedOn(companyId, deadline, item.dueDate) }))
          .flatMap((slip) => (slip.minor ? { ...slip, amountMinor: BigInt(slip.minor) } : []));
        const [again] = [...selectionsBySum(asked)]
          .flatMap(([minor, slips]) => {
            const duties = dutiesAmong(slips, Number(sum - minor));
            return slips.length && duties ? { slips, duties } : [];
          })
          .filter(({ slips }) => !others.length || slips.length === 1)
          .sort((a, b) => a.slips.length - b.slips.length);
        if (!again) continue;
        const deadlines = again.slips.map(({ deadline }) => deadline);
        for (const one of parts) together.set(one.item.id, deadlines);
        if (deadlines.length > 1)
          provenParts.set(
            item.id,
            new Map(
              again.slips.map(({ deadline, minor }, at) => [deadline.id, minor + (again.duties[at] ?? 0)]),
            ),
          );
      }
    }
  }
  /** Equal rents bear the same tax each month: what was paid once more may be that of the next one, whose return isn't recorded. */
  function mayBeOfNext({ companyId, dueDate: day }: CashflowItemRow, deadline: TaxDeadlineRow): boolean {
    return payments.own.some(
      ({ companyIds: payers, deadlines: own }) =>
        payers.includes(companyId) &&
        own.some(
          (next) =>
            next.dueDate > deadline.dueDate &&
            returnKey(next) === returnKey(deadline) &&
            (monthsOfLabel(next.periodLabel)?.last ?? NO_DATE) < monthOf(day) &&
            !filingOf(companyId, firsts.get(next) ?? next),
        ),
    );
  }
  payRests(() => true, true);
  // What is left of a tax may have been paid later, with its surcharge.
  if (payParts()) payRests(() => true, true);
  /** A bank may call both VAT returns “KDV”: what is just the other one's tax pays that. */
  for (const { companyIds: payers, deadlines: own } of payments.own) {
    const ofVat = own.filter((deadline) => ['kdv', 'kdv2'].includes(returnKey(deadline)));
    for (const companyId of payers)
      for (const deadline of ofVat)
        for (const { item, deadlines: covered, isNamed } of byHand.coveringOf(companyId, deadline)) {
          if (covered !== 1 || !isNamed || together.has(item.id) || isOpenCashflowItem(item)) continue;
          const isJust = (one: TaxDeadlineRow) => isAskedOn(companyId, one, item.dueDate, item.amountMinor);
          const other = ofVat.find(
            (one) =>
              one !== deadline &&
              one.periodLabel === deadline.periodLabel &&
              filingOf(companyId, one) &&
              isJust(one) &&
              !madeBeside(item, one).length,
          );
          const isPaid = sumOf(madeBeside(item, deadline)) >= (toPayOf(companyId, deadline) ?? Infinity);
          if (other && isPaid && !isJust(deadline)) together.set(item.id, [other]);
        }
  }
  /** The stamp duties that a return's slips may add to its tax, each sum of them: a correction bears its own. */
  function dutiesFor(companyId: string, deadline: Deadline): number[] {
    const [name] = named.get(deadline) ?? [];
    const days = [
      deadline.dueDate,
      ...(askedOf(companyId, deadline)?.slips ?? []).map(({ filedAt }) => filedAt),
    ];
    return name
      ? [...new Set(days.flatMap((day) => (day ? fixedDutiesOf({ otherTax: null, ...name }, day) : [])))]
      : [];
  }
  /** What a return asked for on a day, alone and with each sum of its stamp duties, which the office's slip holds. */
  function askedOn(companyId: string, deadline: TaxDeadlineRow, day: string): AskedSlip {
    const minor = slipOn(companyId, deadline, day)?.minor ?? 0;
    const duties = dutiesFor(companyId, deadline);
    const [dutyMinor = 0] = duties;
    const isWritten = Boolean(workOf(companyId, deadline)?.accrualMinor) && minor > dutyMinor;
    return isWritten ? { minor: minor - dutyMinor, duties: [dutyMinor] } : { minor, duties };
  }
  function isAskedOn(companyId: string, deadline: TaxDeadlineRow, day: string, amountMinor: number): boolean {
    const slip = askedOn(companyId, deadline, day);
    return dutiesAmong([slip], amountMinor - slip.minor) !== undefined;
  }
  /**
   * Who paid just what several returns of a month or day ask for has paid them all, though the payment names the tax of one:
   * “KDV” of both VAT returns, “Muhtasar” with its stamp duty return.
   */
  for (const { companyIds: payers, deadlines: own } of payments.own) {
    const areBeside = (one: TaxDeadlineRow, other: TaxDeadlineRow) =>
      one !== other && (one.periodLabel === other.periodLabel || one.dueDate === other.dueDate);
    for (const companyId of payers) {
      const taken = new Set<TaxDeadlineRow>();
      for (const deadline of own)
        for (const { item, deadlines: covered, isNamed } of byHand.coveringOf(companyId, deadline)) {
          if (covered !== 1 || !isNamed || together.has(item.id)) continue;
          const day = dayOf({ item });
          const sumsOf = (one: TaxDeadlineRow): [number, number] => {
            const { minor, duties } = askedOn(companyId, one, day);
            return [minor, minor + (duties[0] ?? 0)];
          };
          const sums = sumsOf(deadline);
          if (!sums[0] || item.amountMinor <= sums[1]) continue;
          const open = own.filter(
            (other) =>
              areBeside(deadline, other) &&
              !taken.has(other) &&
              filingOf(companyId, other) &&
              !madeBeside(item, other).length &&
              !paidInOfficeOf(companyId, other).minor,
          );
          const [paid] = sums
            .map((ownMinor, at) => {
              const others = open.flatMap((other) => {
                const minor = sumsOf(other)[at] ?? 0;
                return minor ? { other, amountMinor: BigInt(minor) } : [];
              });
              const own = { other: deadline, amountMinor: BigInt(ownMinor) };
              return [own, ...fewestThatAddUp(others, BigInt(item.amountMinor - ownMinor))];
            })
            .filter(({ length }) => length > 1);
          if (!paid) continue;
          const all = paid.map(({ other }) => other);
          together.set(item.id, all);
          provenParts.set(
            item.id,
            new Map(paid.map(({ other, amountMinor }) => [other.id, Number(amountMinor)])),
          );
          for (const one of all) taken.add(one);
        }
    }
  }
  if (together.size) byHand = paymentsByHand(entered, payments.own, asFirstFiled, together);

  /** What corrections after a day have added to a tax: no payment of that day was for it. */
  function addedSince(companyId: string, deadline: Deadline, day: string): number {
    const slips = askedOf(companyId, deadline)?.slips ?? [];
    const then = slips.findLast(({ filedAt }) => filedAt <= day) ?? slips[0];
    return Math.max(0, (slips.at(-1)?.taxesMinor[0] ?? 0) - (then?.taxesMinor[0] ?? 0));
  }

  /** The stamp duty on the slip of a return that had no tax: somebody paid it together with other taxes. */
  function dutyAlone(
    companyId: string,
    deadline: Deadline,
    { minor, slipMinor, slips }: NonNullable<ReturnType<typeof askedOf>>,
  ): number {
    const work = workOf(companyId, deadline);
    if (!work || !slips.some(({ taxesMinor }) => !taxesMinor.length)) return 0;
    const written = writtenFor(work).map((slip) => slip.minor);
    return Math.max(0, ...written.filter((one) => one <= slipMinor - minor));
  }

  /**
   * A payment that covers several taxes pays no more of them than its own amount: the one that asks for just as much, else
   * the earliest first. What the office has paid isn't in it, unless both together are more than the taxes.
   */
  function handPartsOf(companyId: string): ReadonlyMap<HandPayment, number> {
    const known = handParts.get(companyId);
    if (known) return known;
    const taxes = byHand
      .sharingOf(companyId)
      .toSorted((a, b) => a.dueDate.localeCompare(b.dueDate))
      .flatMap((deadline) => {
        const asks = askedOf(companyId, deadline);
        if (!asks) return [];
        const covering = byHand.coveringOf(companyId, deadline);
        const shared = covering.filter((payment) => payment.deadlines > 1);
        const alone = covering.filter((payment) => payment.deadlines === 1);
        // What was paid for several taxes is not kept from one by what is merely planned for it.
        const isPaid = shared.some(({ item }) => !isOpenCashflowItem(item));
        const others = [...plannedFor(companyId, deadline), ...alone.map(({ item }) => item)].filter(
          (item) => !isPaid || !isOpenCashflowItem(item),
        );
        const planned = sumOf(others);
        const inOffice = paidInOfficeOf(companyId, deadline);
        return {
          deadline,
          shared,
          others,
          inOffice,
          minor: asks.minor + dutyAlone(companyId, deadline, asks) - planned,
          slipMinor: asks.slipMinor - planned,
        };
      });
    const isBesideOffice = ({ id, amountMinor }: CashflowItemRow) =>
      taxes
        .filter(({ shared }) => shared.some(({ item }) => item.id === id))
        .reduce((left, { slipMinor, inOffice }) => left + slipMinor - inOffice.minor, 0) >= amountMinor;
    const justFor = new Map<string, (typeof taxes)[number]>();
    for (const { id, amountMinor } of new Set(
      taxes.flatMap(({ shared }) => shared.map(({ item }) => item)),
    )) {
      const taken = [...justFor.values()];
      const its = taxes.find(
        (tax) =>
          !taken.includes(tax) &&
          [tax.minor, tax.slipMinor, ...askedBefore(companyId, tax.deadline)].includes(amountMinor) &&
          tax.shared.some(({ item }) => item.id === id),
      );
      if (its) justFor.set(id, its);
    }
    const [parts, spent] = [new Map<HandPayment, number>(), new Map<string, number>()];
    for (const tax of taxes) {
      const { deadline, shared, others, inOffice, minor } = tax;
      let rest = minor;
      for (const payment of shared) {
        const { item } = payment;
        const day = item.settledOn;
        const later = day ? others.filter(({ settledOn }) => !settledOn || settledOn > day) : [];
        const added = day ? Math.max(0, addedSince(companyId, deadline, day) - sumOf(later)) : 0;
        const beside = isBesideOffice(item) ? inOffice.minor : 0;
        const isLater = day !== null && inOffice.on !== null && inOffice.on > day;
        const own = rest - (isLater ? Math.max(added, beside) : added + beside);
        const isOfAnother = (justFor.get(item.id) ?? tax) !== tax;
        const part = isOfAnother
          ? 0
          : (provenParts.get(item.id)?.get(deadline.id) ??
            Math.max(0, Math.min(own, item.amountMinor - (spent.get(item.id) ?? 0))));
        parts.set(payment, part);
        spent.set(item.id, (spent.get(item.id) ?? 0) + part);
        rest -= part;
      }
    }
    handParts.set(companyId, parts);
    return parts;
  }

  const paymentsFor = (companyId: string, deadline: Deadline) =>
    [
      ...plannedFor(companyId, deadline).map((item) => ({
        item,
        minor: item.amountMinor,
        isLinked: true,
        isSure: true,
      })),
      ...byHand.coveringOf(companyId, deadline).map((payment) => ({
        item: payment.item,
        minor: handPartsOf(companyId).get(payment) ?? payment.item.amountMinor,
        isLinked: false,
        isMoved: movedBy.has(payment.item.id),
        isSure: payment.isNamed,
      })),
    ].filter(({ minor, isLinked }) => minor > 0 || isLinked);
  const isMade = ({ item }: TaxPayment) => !isOpenCashflowItem(item);
  /** Who has nothing to pay plans 0, and settles nothing. */
  const leavesNothing = (payment: TaxPayment) => isMade(payment) || payment.item.amountMinor === 0;

  /** What was asked for before each correction: as the company's returns tell, else the accruals in the office's work. */
  function askedBefore(companyId: string, deadline: Deadline): number[] {
    const { slips = [] } = askedOf(companyId, deadline) ?? {};
    return slips.slice(0, -1).flatMap(({ taxesMinor }) => taxesMinor);
  }

  /** What was paid late may hold a surcharge as well as stamp duties: the most that it comes to. */
  function surchargeIn({ dueDate }: Deadline, payments: readonly MadePayment[]): number {
    return payments.reduce((sum, { minor, on }) => sum + surcharges.most(dueDate, minor, on), 0);
  }

  /** What of these payments paid a deadline's tax: the stamp duties of a return that was corrected did not. */
  function paidOfAsked(
    companyId: string,
    deadline: Deadline,
    made: readonly MadePayment[],
    inOffice: MadePayment,
    { slips: filed, ...own }: Omit<AskedTax, 'beforeMinor'> & { slips: readonly TaxSlip[] },
  ) {
    const lateMinor = surchargeIn(deadline, [...made, inOffice]);
    const asks = { ...own, slipMinor: own.slipMinor + lateMinor };
    const slips = filed.map((slip) => ({ ...slip, dutiesMinor: slip.dutiesMinor + lateMinor }));
    const areBoth = made.length > 0 && inOffice.minor > 0;
    const isCorrected = slips.length > 1 && (made.length > 0 || inOffice.minor > 0);
    const correctedOn = slips.at(-1)?.filedAt;
    const asked = { ...asks, beforeMinor: isCorrected ? askedBefore(companyId, deadline) : [] };
    const was = areBoth ? wasInOfficeOf(companyId, deadline) : [];
    const inPlan = withoutNoted(made, inOffice, asked, was);
    // The plan holds all that the office has noted, and payments of other days beside it.
    const plannedMinor = sumOfPayments(made);
    if (
      areBoth &&
      !isCorrected &&
      plannedMinor - sumOfPayments(inPlan) === inOffice.minor &&
      plannedMinor <= asked.atOnceMinor &&
      inPlan.every(({ on }) => on !== inOffice.on)
    )
      return { minor: plannedMinor, isOneOfTwo: false, heldMinor: 0 };
    const untilThen = [inOffice, ...inPlan].filter(({ on }) => on !== null && on <= (correctedOn ?? ''));
    // What makes just the earlier tax holds no stamp duties, though a part of it alone may look as if it did.
    const makesEarlier = asked.beforeMinor.includes(sumOfPayments(untilThen));
    if (!isCorrected || makesEarlier) return paidOfTax(inPlan, inOffice, asked, was);
    const ofTax = (payments: readonly MadePayment[]) => withoutEarlierDuties(payments, slips);
    const [first = inOffice, ...others] = ofTax([inOffice, ...inPlan]);
    // Both may tell of the same money.
    const [alone = first] = ofTax([first]);
    return paidOfTax(ofTax(others), alone, asked, was);
  }

  const isSecondPart = ({ title }: CashflowItemRow, { id }: Deadline): boolean =>
    instalmentNamedIn(title) === '2' && !instalmentNamedIn(calendar.get(id)?.title ?? '');

  /** What was paid for a deadline, in the cash plan and in all, before both instalments are looked at together. */
  function paidAlone(companyId: string, deadline: Deadline, payments = paymentsFor(companyId, deadline)) {
    const made = [
      ...payments.filter(isMade).map(({ item, minor }) => ({
        minor,
        on: item.settledOn,
        isSecondPart: isSecondPart(item, deadline),
      })),
      { minor: paidAheadOf(companyId, deadline), on: null },
    ].filter(({ minor }) => minor > 0);
    const inOffice = paidInOfficeOf(companyId, deadline);
    const inPlan = sumOfPayments(made);
    const asks = askedOf(companyId, deadline);
    const paid = asks
      ? paidOfAsked(companyId, deadline, made, inOffice, asks)
      : { minor: Math.max(inPlan, inOffice.minor), isOneOfTwo: false, heldMinor: 0 };
    const { minor: paidMinor, isOneOfTwo, heldMinor } = paid;
    const surchargeMinor = surchargeIn(deadline, [...made, inOffice]);
    const surchargeWithinMinor = (made.length ? made : [inOffice]).reduce(
      (sum, { minor, on }) => sum + surcharges.within(deadline.dueDate, minor, on),
      0,
    );
    return { inPlan, inOffice, paidMinor, isOneOfTwo, heldMinor, surchargeMinor, surchargeWithinMinor };
  }

  /** What was paid for a deadline, in the cash plan and in all. */
  function paidFor(companyId: string, deadline: Deadline, payments?: ReturnType<typeof paymentsFor>) {
    const paid = paidAlone(companyId, deadline, payments);
    const second = seconds.get(deadline.id);
    const restMinor = second ? restPaidWith(companyId, second) : -restPaidWith(companyId, deadline);
    return { ...paid, paidMinor: paid.paidMinor + restMinor };
  }

  /** What a correction has added to the first instalment, where it was paid together with the whole second one. */
  function restPaidWith(companyId: string, second: Deadline): number {
    const first = firsts.get(second);
    const [before, asked] = [first && toPayOf(companyId, first), toPayOf(companyId, second)];
    if (!first || !before || !asked) return 0;
    const restMinor = before - paidAlone(companyId, first).paidMinor;
    return restMinor > 0 && paidAlone(companyId, second).paidMinor >= asked + restMinor ? restMinor : 0;
  }

  /** What was paid with the first instalment beyond that one. */
  function paidAheadOf(companyId: string, deadline: Deadline): number {
    const first = firsts.get(deadline);
    const asked = first && askedOf(companyId, deadline);
    if (!asked) return 0;
    const { paidMinor, surchargeMinor, surchargeWithinMinor } = paidAlone(companyId, first);
    const late = { mostMinor: surchargeMinor, withinMinor: surchargeWithinMinor };
    return asked.aheadOf(paidMinor, askedBefore(companyId, first).includes(paidMinor), late);
  }

  function unpaidOf(companyId: string, deadline: Deadline): number | null {
    const minor = toPayOf(companyId, deadline);
    return minor === null ? null : Math.max(0, minor - paidFor(companyId, deadline).paidMinor);
  }

  const isPaymentTold = (companyId: string, deadline: Deadline): boolean =>
    paymentsFor(companyId, deadline).length > 0 ||
    workOf(companyId, deadline)?.state === 'gonderildi' ||
    paidInOfficeOf(companyId, deadline).minor > 0;

  /** Whether a provisional period is among those whose unpaid tax the annual return has left, which come closest to it. */
  function isInAnnualTax(companyId: string, deadline: Deadline): boolean {
    const [own] = quartersOf(deadline);
    if (!own || !unpaidOf(companyId, deadline)) return false;
    const taxYear = taxYearOf(db, companyId, own);
    const [sentByOffice = null] = annualReturnsOf(taxYear.year).flatMap((name) => {
      const work = works.get(`${companyId} ${keyOf(name)}`);
      // Of income tax the office may have written the first half alone.
      return work ? { askedMinor: name.kind === 'kurumlar' ? work.accrualMinor : null } : [];
    });
    const deadlineOf = (quarter: string) => deadlines.find((other) => quartersOf(other).includes(quarter));
    const left = leftToAnnualTax(db, companyId, taxYear, sentByOffice, (quarter) => {
      const one = deadlineOf(quarter);
      return one ? toPayOf(companyId, one) : null;
    });
    if (!left?.minor) return false;
    const unpaid = taxYear.quarters.flatMap((quarter) => {
      const one = deadlineOf(quarter);
      const minor = one && unpaidOf(companyId, one);
      return minor ? { quarter, minor, isTold: isPaymentTold(companyId, one) } : [];
    });
    return leftByAnnualReturn(unpaid, left).some(({ quarter }) => quarter === own);
  }

  /**
   * The stamp duty on a slip that was paid in part and that nobody has written: it was in the payment where it leaves a round
   * sum, or just as much again, and the tax alone doesn't.
   */
  function dutyPaidWith(companyId: string, deadline: Deadline, minor: number, paidMinor: number): number {
    const tax = amounts?.get(returnOf(companyId, deadline, billed)?.id ?? '');
    const restMinor = minor - paidMinor;
    const isMeant = (rest: number) => rest % ROUND_MINOR.value === 0 || rest === paidMinor;
    if (!tax || isMeant(restMinor)) return 0;
    const duties = fixedDutiesOf(tax, tax.filedAt ?? deadline.dueDate);
    return duties.find((dutyMinor) => isMeant(restMinor + dutyMinor)) ?? 0;
  }

  /**
   * What a deadline asks for as the office has written its slip, with the stamp duties: they are open until the tax is paid,
   * also where the return has none. What was paid of a return that was corrected since is told without them.
   */
  function writtenOnSlip(
    companyId: string,
    deadline: Deadline,
    { minor, slipMinor, slips }: NonNullable<ReturnType<typeof askedOf>>,
    { inPlan, inOffice, paidMinor }: ReturnType<typeof paidFor>,
  ): number {
    // Of the slip of a return without a tax only its stamp duties were paid.
    const isPaid = paidMinor > 0 || inPlan > 0 || inOffice.minor > 0;
    if (isPaid && (slips.length > 1 || (minor && paidMinor >= minor))) return minor;
    const written = workOf(companyId, deadline)?.accrualMinor ?? 0;
    if (!written && paidMinor > 0) return minor + dutyPaidWith(companyId, deadline, minor, paidMinor);
    // It may be the slip of a return that was corrected since.
    const beyond = slips
      .flatMap(taxesOn)
      .flatMap((taxMinor) => (written >= taxMinor ? written - taxMinor : []));
    const besideMinor = Math.min(...beyond);
    // The slip of a return that was filed late holds its surcharge, too (VUK md. 371).
    const [{ filedAt } = { filedAt: null }, ...corrections] = slips;
    const lateMinor = corrections.length ? 0 : surcharges.most(deadline.dueDate, minor, filedAt);
    return besideMinor <= slipMinor - minor + lateMinor ? minor + besideMinor : minor;
  }

  /** What a correction has added since somebody planned just what the return before it asked for. */
  function raisedSincePlanned(
    { minor, slipMinor, slips }: NonNullable<ReturnType<typeof askedOf>>,
    paidMinor: number,
    payments: readonly TaxPayment[],
  ): number {
    const beforeMinor = slips.slice(0, -1).flatMap(taxesOn);
    const open = payments.filter((payment) => !isMade(payment));
    const covered = paidMinor + open.reduce((sum, payment) => sum + payment.minor, 0);
    const planned = beforeMinor.filter(
      (before) => before <= covered && covered <= before + slipMinor - minor,
    );
    return planned.length && covered < minor ? minor - Math.max(...planned) : 0;
  }

  /** What was asked for before a correction has lowered it, also with the stamp duties that may have been on its slip. */
  function loweredFrom(
    companyId: string,
    deadline: Deadline,
    minor: number,
    beforeMinor: readonly number[],
  ): number[] {
    const more = beforeMinor.filter((before) => before > minor);
    const tax = more.length ? amounts?.get(returnOf(companyId, deadline, billed)?.id ?? '') : undefined;
    if (!tax) return more;
    const day = tax.filedAt ?? deadline.dueDate;
    const duties = [0, ...fixedDutiesOf(tax, day), dutiesOf(tax, day)];
    return more.flatMap((before) => duties.map((dutyMinor) => before + dutyMinor));
  }

  /** Of payments after the return that are each the whole tax by themselves, all but one. */
  function paidTwice(
    { minor, slipMinor, atOnceMinor, slips }: NonNullable<ReturnType<typeof askedOf>>,
    payments: ReturnType<typeof paymentsFor>,
  ): number {
    const [slip] = slips;
    // With a first instalment the second may be paid, and after a correction its rest.
    if (!slip || slips.length > 1 || !minor || atOnceMinor !== minor) return 0;
    const whole = payments.filter(
      (payment) =>
        payment.isSure &&
        isMade(payment) &&
        payment.minor >= minor &&
        payment.minor <= slipMinor &&
        (payment.item.settledOn ?? '') >= slip.filedAt,
    );
    if (nameSeveralMonths(whole)) return 0;
    const [, ...again] = whole;
    return again.reduce((sum, payment) => sum + payment.minor, 0);
  }

  /**
   * What other returns, paid on the same days without their months' names, may hold of duties and surcharges beyond what was
   * paid for them: which of the payments has them, nobody knows.
   */
  function mayHoldBeside(companyId: string, { id }: Deadline, made: readonly TaxPayment[]): number {
    const own = new Set(made.map(({ item }) => item.id));
    const days = new Set(withoutMonth.flatMap(({ item }) => (own.has(item.id) ? item.settledOn : [])));
    const others = withoutMonth
      .filter(({ item, filed }) => days.has(item.settledOn) && filed.some((deadline) => deadline.id === id))
      .flatMap(({ item, nearest }) =>
        item.companyId === companyId && !own.has(item.id) ? (together.get(item.id) ?? nearest) : [],
      );
    return [...new Set(others)].reduce((sum, other) => {
      const { inPlan, surchargeMinor } = paidFor(companyId, other);
      return sum + Math.max(0, (askedOf(companyId, other)?.slipMinor ?? 0) + surchargeMinor - inPlan);
    }, 0);
  }

  /**
   * What was paid beyond the tax, its stamp duties and the surcharge of who pays late. With one instalment the other may be
   * paid, so that both are looked at together.
   */
  function paidBeyond(
    companyId: string,
    deadline: Deadline,
    { minor, slipMinor, atOnceMinor }: NonNullable<ReturnType<typeof askedOf>>,
    payments: ReturnType<typeof paymentsFor>,
    { inPlan, surchargeMinor }: ReturnType<typeof paidFor>,
    beforeMinor: readonly number[],
  ): number {
    const first = firsts.get(deadline);
    const made = payments.filter(isMade);
    const all = first ? [...made, ...paymentsFor(companyId, first).filter(isMade)] : made;
    const mayHoldMore = all.some(({ item, isSure }) => !isSure || MAY_HOLD_MORE.test(foldText(item.title)));
    if (!made.length || mayHoldMore || nameSeveralMonths(made)) return 0;
    const paidMinor = first ? inPlan : made.reduce((sum, payment) => sum + payment.minor, 0);
    const wholeMinor = first ? minor + (unpaidOf(companyId, first) ?? minor) : atOnceMinor;
    const mostMinor = Math.max(wholeMinor, ...beforeMinor) + slipMinor - minor + surchargeMinor;
    const beyondMinor = paidMinor - mostMinor - ROUNDED_UP_MINOR.value;
    return beyondMinor > 0 && beyondMinor > mayHoldBeside(companyId, deadline, made)
      ? paidMinor - wholeMinor
      : 0;
  }

  const returnedByHand = paymentsByHand(
    payments.sentBack.flatMap(({ item }) => (item.linkedTable === 'tax_calendar' ? [] : item)),
    payments.own,
    asFirstFiled,
  );
  function sentBackOn(companyId: string, deadline: Deadline): string | null {
    if (!payments.sentBack.length) return null;
    const entered = returnedByHand.coveringOf(companyId, deadline).map(({ item }) => item.id);
    const rowIds = rowIdsOf(deadline.id);
    const own = payments.sentBack.filter(
      ({ item }) =>
        entered.includes(item.id) || (item.companyId === companyId && rowIds.includes(item.linkedId ?? '')),
    );
    return own.at(-1)?.on ?? null;
  }
  /** The movements that nobody has recorded, also those that have paid it with the first half of a tax. */
  function movedFor(
    companyId: string,
    deadline: Deadline,
    payments: readonly TaxPayment[],
  ): Pick<TaxState, 'movedFrom' | 'movedOn'> {
    const made = payments.filter(isMade);
    const first = firsts.get(deadline);
    if (!made.length && first && paidAheadOf(companyId, deadline))
      return movedFor(companyId, first, paymentsFor(companyId, first));
    const moved = made.flatMap(({ item }) => movedBy.get(item.id) ?? []);
    const isAlone = moved.length === made.length && !paidInOfficeOf(companyId, deadline).minor;
    const days = moved.map(({ item }) => item.dueDate).sort();
    return { movedFrom: (isAlone && moved.at(-1)?.from) || null, movedOn: days.at(-1) ?? null };
  }
  function stateAsPaid(companyId: string, deadline: Deadline): TaxState {
    const filing = filingOf(companyId, deadline);
    const asks = askedOf(companyId, deadline);
    const toPayMinor = asks?.minor ?? null;
    const payments = paymentsFor(companyId, deadline);
    const paid = paidFor(companyId, deadline, payments);
    const { inPlan, inOffice, paidMinor, isOneOfTwo, heldMinor, surchargeMinor } = paid;
    const isCompared = paidMinor > (asks?.atOnceMinor ?? 0) || !payments.every(isMade);
    const beforeMinor = isCompared ? askedBefore(companyId, deadline) : [];
    // Beyond the tax the slip of the correction may hold stamp duties, unless what was paid is just the earlier tax.
    const isOverpaid =
      asks !== null &&
      paidMinor > asks.atOnceMinor &&
      paidMinor <= Math.max(0, ...beforeMinor) &&
      (beforeMinor.includes(paidMinor) ||
        paidMinor > asks.atOnceMinor + asks.slipMinor - asks.minor + surchargeMinor);
    // Planned with nothing to pay and then settled: the rest was offset, with a VAT refund for instance.
    const isOffset = payments.some(
      (payment) =>
        payment.isLinked &&
        isMade(payment) &&
        payment.item.amountMinor === 0 &&
        (payment.item.settledOn ?? '') >= (filing?.filedAt ?? ''),
    );
    const askedMinor = asks && writtenOnSlip(companyId, deadline, asks, paid);
    const restMinor = askedMinor === null ? null : isOffset ? 0 : Math.max(0, askedMinor - paidMinor);
    const sure = payments.filter(({ isSure }) => isSure);
    const isPaid =
      restMinor === null ? inOffice.minor > 0 || (sure.length > 0 && sure.every(leavesNothing)) : !restMinor;
    const awaitsReturn = named.get(deadline)?.some(({ otherTax }) => !otherTax) ?? false;
    const isOver = isInAnnualTax(companyId, deadline);
    const isSettled = (isPaid && (filing !== null || !awaitsReturn)) || isOver;
    const isPlanned = restMinor === null ? payments.length > 0 : !payments.every(isMade);
    const raisedMinor = isPlanned && asks ? raisedSincePlanned(asks, paidMinor, payments) : 0;
    const paidTwiceMinor = asks ? paidTwice(asks, payments) : 0;
    const isTold = !asks || isOverpaid || paidTwiceMinor > 0;
    return {
      filing,
      toPayMinor,
      slipMinor: asks?.slipMinor ?? null,
      atOnceMinor: asks?.atOnceMinor ?? null,
      payments,
      isSettled,
      unpaidMinor: restMinor,
      isInAnnualTax: isOver,
      unplannedMinor: isSettled ? 0 : isPlanned ? raisedMinor : restMinor,
      paidMinor,
      ...movedFor(companyId, deadline, payments),
      isOneOfTwo,
      heldMinor,
      offsetMinor: isOffset ? Math.max(0, (askedMinor ?? 0) - paidMinor) : 0,
      loweredFromMinor: asks ? loweredFrom(companyId, deadline, asks.minor, beforeMinor) : [],
      overpaidMinor: asks && isOverpaid ? paidMinor - asks.atOnceMinor : 0,
      paidTwiceMinor,
      paidBeyondMinor: isTold ? 0 : paidBeyond(companyId, deadline, asks, payments, paid, beforeMinor),
      paidInOffice:
        inOffice.on && paidMinor > inPlan ? { on: inOffice.leftOn, minor: paidMinor - inPlan } : null,
      sentBackOn: sentBackOn(companyId, deadline),
      isPaymentTold: isPaymentTold(companyId, deadline),
    };
  }
  const overpaid = new Map<string, ReadonlyMap<Deadline, number>>();
  /** What a company has paid too much of its taxes, and neither got back nor used for others. */
  function overpaidOf(companyId: string): ReadonlyMap<Deadline, number> {
    const known = overpaid.get(companyId);
    if (known) return known;
    const own = payments.own.filter(({ companyIds: ids }) => ids.includes(companyId));
    const states = [...new Set([...deadlines, ...own.flatMap((one) => one.deadlines)])].map((deadline) => ({
      deadline,
      ...stateAsPaid(companyId, deadline),
    }));
    const offset = states.flatMap(
      ({ deadline, offsetMinor, slipMinor, toPayMinor, payments: made }): TaxCredit[] =>
        offsetMinor
          ? [
              {
                id: deadline.id,
                on:
                  made
                    .map(({ item }) => item.settledOn ?? '')
                    .sort()
                    .at(-1) ?? '',
                text: foldText(made.map(({ item }) => item.note ?? '').join(' ')),
                minor: offsetMinor + (slipMinor ?? 0) - (toPayMinor ?? 0),
                leastMinor: offsetMinor,
              },
            ]
          : [],
    );
    const tooMuch = states.flatMap((state): (Overpaid & { deadline: Deadline })[] => {
      const minor = state.overpaidMinor + state.paidTwiceMinor + state.paidBeyondMinor;
      const { deadline, slipMinor, toPayMinor, payments: made } = state;
      const days = made.map(({ item }) => item.settledOn ?? '').sort();
      return minor
        ? [
            {
              deadline,
              on: days.at(-1) ?? '',
              title: calendar.get(deadline.id)?.title ?? '',
              minor,
              dutiesMinor: (slipMinor ?? 0) - (toPayMinor ?? 0),
              payments: made.map(({ item }) => item.id),
            },
          ]
        : [];
    });
    const [first = ''] = tooMuch.map(({ on }) => on).sort();
    const inOffice = sent.flatMap((work): TaxCredit[] => {
      const text = foldText(work.evidenceRef ?? '');
      return work.companyId === companyId && work.paidOn && work.paidMinor && OFFSET.test(text)
        ? [{ id: work.id, on: work.paidOn, text, minor: work.paidMinor }]
        : [];
    });
    const left = stillOverpaid(tooMuch, [...taxCredits(db, companyId, first), ...offset, ...inOffice]);
    const found = new Map([...left].map(([{ deadline }, minor]) => [deadline, minor]));
    overpaid.set(companyId, found);
    return found;
  }
  /** Without what came back since, or paid other taxes. */
  function withoutCredits(companyId: string, deadline: Deadline, state: TaxState): TaxState {
    const { overpaidMinor, paidTwiceMinor, paidBeyondMinor } = state;
    if (!overpaidMinor && !paidTwiceMinor && !paidBeyondMinor) return state;
    const left = overpaidOf(companyId).get(deadline) ?? Infinity;
    return {
      ...state,
      overpaidMinor: Math.min(overpaidMinor, left),
      paidTwiceMinor: Math.min(paidTwiceMinor, left),
      paidBeyondMinor: Math.min(paidBeyondMinor, left),
    };
  }
  function stateOf(companyId: string, deadline: Deadline): TaxState {
    const state = withoutCredits(companyId, deadline, stateAsPaid(companyId, deadline));
    const row = calendar.get(deadline.id);
    if (state.isSettled || state.unpaidMinor !== null || state.sentBackOn || !row) return state;
    const premiums = returnKey(row) === PREMIUM ? moved.premiumOf(companyId, { ...row, ...deadline }) : [];
    const [first] = premiums;
    if (!first) return state;
    const made = premiums.map(({ item }) => ({
      item,
      minor: item.amountMinor,
      isLinked: false,
      isMoved: true,
    }));
    return {
      ...state,
      payments: [...state.payments, ...made],
      movedFrom: first.from,
      movedOn: premiums.at(-1)?.item.dueDate ?? null,
      isSettled: true,
      unplannedMinor: 0,
      paidMinor: state.paidMinor + made.reduce((sum, { minor }) => sum + minor, 0),
    };
  }
  /** What was paid for it on the days on which its tax is paid, by what no tax has taken. */
  function perhapsPaidBy(companyId: string, deadline: Deadline): readonly CashflowItemRow[] {
    const months = monthsOfLabel(calendar.get(deadline.id)?.periodLabel ?? '');
    const [from, to] = [-1, 1].map((side) => addDays(deadline.dueDate, side * UNPAID_TAX_TOLD_DAYS.value));
    return [...leftToOffice().map(({ item }) => item), ...moved.perhaps].flatMap((item) =>
      item.companyId === companyId &&
      item.dueDate >= (from ?? '') &&
      item.dueDate <= (to ?? '') &&
      (!months || monthOf(item.dueDate) > months.last)
        ? item
        : [],
    );
  }
  function deferredFor(companyId: string, deadline: Deadline): readonly CashflowItemRow[] {
    const own = paymentsFor(companyId, deadline)
      .filter(isMade)
      .flatMap(({ item }) => (IS_DEFERRED.test(foldText(item.title)) ? item : []));
    if (own.length) return own;
    const unnamed = moved.payments.flatMap(({ item }) =>
      item.companyId === companyId && !taxesNamedIn(item.title).size && IS_DEFERRED.test(foldText(item.title))
        ? item
        : [],
    );
    return unnamed.some((item) => item.dueDate <= deadline.dueDate) ? [] : unnamed;
  }
  function premiumsFor(companyId: string, deadline: Deadline): readonly CashflowItemRow[] {
    const row = calendar.get(deadline.id);
    if (!row || returnKey(row) !== PREMIUM) return [];
    const made = paymentsFor(companyId, deadline)
      .filter(isMade)
      .map(({ item }) => item);
    const ids = new Set(made.map(({ id }) => id));
    // Where the movement of a recorded payment isn't known, another one may be it.
    const areTold = made.every(({ id }) => movedBy.has(id) || moved.told.has(id));
    const others = areTold ? moved.premiumOf(companyId, { ...row, ...deadline }, { withLate: true }) : [];
    return [...made, ...others.flatMap(({ item }) => (ids.has(item.id) ? [] : item))];
  }
  function leftInOfficeOn(companyId: string, day: string): readonly number[] {
    const left = leftToOffice().flatMap(({ item }) =>
      item.companyId === companyId && item.dueDate === day ? item.amountMinor : [],
    );
    const asked = left.length ? ownDeadlines(companyId) : [];
    const duties = new Set(asked.map((deadline) => dutyLeftOn(companyId, deadline)));
    return left.filter((minor) => !duties.has(minor));
  }
  /** What a payment has left for a deadline beside what it paid of others. */
  function amountFor(companyId: string, { item, minor }: TaxPayment): number {
    const parts = [...handPartsOf(companyId)].filter(([payment]) => payment.item.id === item.id);
    return parts.length ? minor + item.amountMinor - parts.reduce((sum, [, part]) => sum + part, 0) : minor;
  }
  function lateOf(companyId: string, deadline: Deadline): LateTax | null {
    const { dueDate } = deadline;
    const made = paymentsFor(companyId, deadline).filter(isMade);
    const inOffice = paidInOfficeOf(companyId, deadline);
    // What was planned in time and is marked as paid some weeks later was mostly paid on its day.
    const dayOfPayment = ({ item: { dueDate: plannedFor, settledOn, updatedAt } }: TaxPayment) =>
      settledOn &&
      plannedFor <= dueDate &&
      settledOn <= addDays(dueDate, UNPAID_TAX_TOLD_DAYS.value) &&
      isDayOfNote({ date: settledOn, writtenAt: updatedAt })
        ? dueDate
        : (settledOn ?? dueDate);
    const asks = askedOf(companyId, deadline);
    const state = asks?.minor ? stateAsPaid(companyId, deadline) : null;
    const days = [inOffice.on ?? '', ...made.map(dayOfPayment)];
    if (!days.some((on) => on > dueDate)) return null;
    const filing =
      firstFilingOf(companyId, deadline) ?? firstFilingOf(companyId, firsts.get(deadline) ?? deadline);
    if (!asks?.minor || !state || !filing) return null;
    if (state.unpaidMinor !== 0 || state.offsetMinor || state.isInAnnualTax) return null;
    // An offset counts from the day on which it was asked for, a deferred tax bears another interest.
    const isOther = ({ item: { title, note } }: TaxPayment) =>
      isDeferredTax(title) || OFFSET.test(foldText(`${title} ${note ?? ''}`));
    if (made.some(isOther) || (inOffice.minor && !inOffice.leftOn)) return null;
    const ahead = { minor: paidAheadOf(companyId, deadline), on: dueDate };
    const inPlan = [
      ...made.map((payment) => ({
        minor: amountFor(companyId, payment),
        on: dayOfPayment(payment),
      })),
      ahead,
    ];
    // The office's record tells all that was paid until then.
    const noted = inOffice.minor ? [...wasInOfficeOf(companyId, deadline), inOffice] : [];
    const byOffice = noted.map(({ minor, on }, index) => ({
      minor: Math.max(0, minor - (noted[index - 1]?.minor ?? 0)),
      on: on ?? dueDate,
    }));
    const whole = [inPlan, byOffice].filter((payments) => sumOfPayments(payments) >= asks.minor);
    const [name] = named.get(deadline) ?? [];
    const filedAt = filing.filedAt ?? dueDate;
    const [first] = asks.slips;
    const isAtOnce = (payments: readonly MadePayment[]) => sumOfPayments(payments) >= asks.atOnceMinor;
    const late = (whole.length ? whole : [[...inPlan, ...byOffice]]).map((payments) =>
      lateTaxOf(
        {
          // The slip of a late return holds the surcharge until then, and leaves a month (VUK md. 112).
          dueDate: filedAt > dueDate ? addMonthsClamped(filedAt, 1) : dueDate,
          dueMinor: Math.min(asks.minor, ...(first ? taxesOn(first) : [])),
          taxMinor: isAtOnce(payments) ? asks.atOnceMinor : asks.minor,
          dutiesMinor: [
            ...(name ? fixedDutiesOf({ otherTax: null, ...name }, filedAt) : []),
            asks.slipMinor - asks.minor,
          ],
        },
        payments,
        surcharges.owed,
      ),
    );
    return late.reduce((least, one) =>
      least && one && one.missingMinor < least.missingMinor ? one : least && one && least,
    );
  }
  const kindOf = (deadline: Deadline) => named.get(deadline)?.[0]?.kind ?? null;
  /** Of a second instalment what wasn't paid together with the first; none of what the annual return asks for. */
  function leftToPayOf(companyId: string, deadline: Deadline): number | null {
    const minor = toPayOf(companyId, deadline);
    if (kindOf(deadline) === 'gecici' && stateAsPaid(companyId, deadline).isInAnnualTax) return 0;
    if (minor === null || !firsts.has(deadline) || workOf(companyId, deadline)) return minor;
    return Math.max(0, minor - paidAheadOf(companyId, deadline));
  }
  return {
    kindOf,
    filingOf,
    plannedFor,
    byHandFor: byHand.coveringOf,
    comesWithQuarter,
    toPayOf: leftToPayOf,
    stateOf,
    perhapsPaidBy,
    deferredFor,
    premiumsFor,
    leftInOfficeOn,
    lateOf,
    made: [...payments.plans, ...payments.byHand].filter((item) => !isOpenCashflowItem(item)),
    sumsAsked() {
      const years = deadlines.map(({ dueDate }) => Number(yearOf(dueDate)));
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
    },
  };
}
