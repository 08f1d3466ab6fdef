// Which month's premium for the staff a payment is: what a premium comes to no return of the calendar tells.
import { storedTotals } from '#shared/beyanname/records/totals.ts';
import { NO_DATE } from '#shared/dates/compare-keys.ts';
import { addDays, daysBetween } from '#shared/dates/iso-date.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { monthsPaidBy } from '#shared/parametre/payment-months.ts';
import { TAKVIM_VERGI_TURLERI } from '#shared/parametre/seeds/calendar.ts';
import { monthsOfLabel, ofisTaxKey, taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import type { Db } from '../../connection.ts';
import { getDeclaration } from '../beyanname/declarations.ts';
import type { CashflowItemRow } from '../nakit/cashflow-items.ts';
import { ledgerAccount, loadedStatements } from './loaded-statements.ts';
import { DAYS_BOOKED_LATER, type MovedPayment, PREMIUM_DUE_DAYS } from './moved-taxes.ts';
import type { TaxPayment } from './paid/state/paid-taxes.ts';
import type { TaxState } from './paid/state/tax-state.ts';
import { premiumsShownInLedger } from './premiums-in-ledger.ts';
import { DAYS_BEFORE_LAST, premiumsInTurn } from './premiums-in-turn.ts';
import type { TaxDeadlineRow } from './tax-calendar.ts';

const PREMIUM = ofisTaxKey(TAKVIM_VERGI_TURLERI.sgk);
const WITHHELD = ofisTaxKey(TAKVIM_VERGI_TURLERI.muhtasar);
/** Less than this share of another month's is no longer the same. */
export const WHOLE_SHARE = 0.8;

type OfMonth = Pick<TaxDeadlineRow, 'periodLabel' | 'dueDate'>;

/** What the returns of withheld tax and their payments tell of a company's premiums. */
export interface Told {
  /** Its return of withheld tax; one of three months doesn't tell of each. */
  returnOf(month: OfMonth): TaxState | null;
  withheldIn(month: OfMonth): number | null;
  wagesIn(month: OfMonth): number | null;
  /** What was paid beyond the tax may have paid the premiums that its return (MUHSGK) declares. */
  paidBeyondTax(month: OfMonth): number;
  /** A movement that names premiums beside taxes went to those. */
  isPaidForTaxes(item: CashflowItemRow): boolean;
  /** The days on which taxes were paid. */
  paidOn(): readonly string[];
}

export function toldByTaxes(
  db: Db,
  deadlines: readonly TaxDeadlineRow[],
  stateOf: (deadline: TaxDeadlineRow) => TaxState,
): Told {
  const ofWithheld = Map.groupBy(
    deadlines.filter(({ taxType }) => ofisTaxKey(taxType) === WITHHELD),
    ({ periodLabel }) => periodLabel,
  );
  const withheldOf = ({ periodLabel }: OfMonth) => ofWithheld.get(periodLabel) ?? [];
  const returnOf: Told['returnOf'] = (month) => {
    const [filed] = withheldOf(month);
    const state = filed && stateOf(filed);
    return state?.filing && !state.filing.isQuarterly ? state : null;
  };
  let taxes: readonly TaxPayment[] | undefined;
  const ofTaxes = () => {
    taxes ??= deadlines
      .filter(({ taxType }) => ofisTaxKey(taxType) !== PREMIUM)
      .flatMap((deadline) => stateOf(deadline).payments);
    return taxes;
  };
  const paidForTaxes = ({ id }: CashflowItemRow) => sumOf(ofTaxes().filter(({ item }) => item.id === id));
  return {
    returnOf,
    withheldIn: (month) => returnOf(month)?.toPayMinor ?? null,
    wagesIn(month) {
      const declared = getDeclaration(db, returnOf(month)?.filing?.declarationId ?? '');
      return (declared && storedTotals(declared).matrahMinor) || null;
    },
    paidBeyondTax: (month) =>
      withheldOf(month).reduce((all, other) => {
        const { payments, slipMinor } = stateOf(other);
        // What a bank took for several taxes holds no premium.
        const recorded = payments.filter(({ isMoved }) => !isMoved);
        const besideMinor = recorded.reduce(
          (sum, { item, minor }) => sum + item.amountMinor - paidForTaxes(item) + minor,
          0,
        );
        return all + Math.max(0, besideMinor - (slipMinor ?? 0));
      }, 0),
    isPaidForTaxes: (item) => 2 * paidForTaxes(item) > item.amountMinor,
    paidOn: () =>
      ofTaxes()
        .map(({ item }) => item.settledOn ?? '')
        .filter(Boolean)
        .sort(),
  };
}

/** As much was paid out in both months, or withheld where nobody knows what was. */
export function hasSameStaff({ wagesIn, withheldIn }: Told, month: OfMonth, other: OfMonth): boolean {
  const [one, two] = [
    [wagesIn(month), wagesIn(other)],
    [withheldIn(month), withheldIn(other)],
  ].find((sums) => sums.every(Boolean)) ?? [0, 0];
  return Boolean(one && two && Math.min(one, two) >= Math.max(one, two) * WHOLE_SHARE);
}

interface Month {
  deadline: TaxDeadlineRow;
  state: TaxState;
  /** For this month by their own words, or planned for it. */
  own: readonly TaxPayment[];
  /** For this month or for one before it. */
  unnamed: readonly TaxPayment[];
}

const dayOf = ({ item }: TaxPayment): string => item.settledOn ?? item.dueDate;
const isMade = ({ item }: TaxPayment): boolean => !isOpenCashflowItem(item);
const sumOf = (payments: readonly TaxPayment[]) => payments.reduce((sum, { minor }) => sum + minor, 0);

const paidInOffice = ({ paidMinor, payments }: TaxState): number =>
  Math.max(0, paidMinor - sumOf(payments.filter(isMade)));

/** Whether a month has one payment more than an earlier one, and without its first still a whole month's. */
function hasOneMore(unnamed: readonly TaxPayment[], earlier: readonly TaxPayment[]): boolean {
  const [first, ...others] = unnamed.toSorted((a, b) => dayOf(a).localeCompare(dayOf(b)));
  return (
    first !== undefined &&
    earlier.length > 0 &&
    others.length === earlier.length &&
    sumOf(others) >= sumOf([first]) * WHOLE_SHARE
  );
}

/** What shows that a month is open: nothing tells of a payment, though another month's would be shown there. */
interface Open {
  isSeenUnpaid(month: Month, other: Month): boolean;
  /** And its staff is declared as well. */
  isKnownUnpaid(month: Month, other: Month): boolean;
}

/** The unnamed payments of each month as all of them together are explained best; none where they don't tell. */
function withPaymentsInTurn(
  months: readonly Month[],
  told: Told,
  { isSeenUnpaid, isKnownUnpaid }: Open,
): ReadonlyMap<Month, readonly TaxPayment[]> | null {
  const payments = months
    .flatMap(({ unnamed }) => unnamed)
    .toSorted((a, b) => dayOf(a).localeCompare(dayOf(b)));
  const some = months.findLast(({ unnamed }) => unnamed.length);
  if (!some) return null;
  const areMoved = some.unnamed.every(({ isMoved }) => isMoved);
  const inTurn = premiumsInTurn(
    months.map((month) => {
      const isClosed =
        month.own.length > 0 || month.state.unpaidMinor !== null || paidInOffice(month.state) > 0;
      const isSeen = !isClosed && isSeenUnpaid(month, some);
      const declared = told.returnOf(month.deadline);
      return {
        periodLabel: month.deadline.periodLabel,
        dueDate: month.deadline.dueDate,
        declaredOn: declared?.filing?.filedAt ?? null,
        isClosed,
        // What nobody has loaded is known only since taxes were paid, too.
        isOwed: isSeen && declared !== null && (areMoved || isKnownUnpaid(month, some)),
        isSeen,
      };
    }),
    payments.map((payment) => ({ on: dayOf(payment), minor: payment.minor })),
  );
  if (!inTurn) return null;
  const shares = payments.flatMap((payment, at) => {
    const places = inTurn[at] ?? [];
    const minor = Math.round(payment.minor / places.length);
    return places.map((place) => ({ place, payment: { ...payment, minor } }));
  });
  return new Map(
    months.map((month, at) => [month, shares.flatMap(({ place, payment }) => (place === at ? payment : []))]),
  );
}

/**
 * The unnamed payments of each month, also where they were late. That one was is told by its day, before the return of the month
 * whose turn it is, or by the next one that follows it. Who has been late by weeks since the first payment seems to pay the next month's some days early each time:
 * the month before the first one had the same staff and no payment, and is the first of which anything is known. Who is late
 * stays so as long as a month is open.
 */
function withLatePayments(
  months: readonly Month[],
  told: Told,
  { isSeenUnpaid, isKnownUnpaid }: Open,
): ReadonlyMap<Month, readonly TaxPayment[]> {
  const paid = new Map<Month, readonly TaxPayment[]>(months.map((month) => [month, month.unnamed]));
  const isEarly = (payment: TaxPayment, { deadline }: Month) =>
    (daysBetween(dayOf(payment), deadline.dueDate) ?? 0) >= DAYS_BEFORE_LAST;
  const first = months.findIndex(({ own, unnamed }) => own.some(isMade) || unnamed.length);
  let isLate = false;
  for (const [index, month] of months.entries()) {
    const [before, earlier] = [months[index - 1], months[index - 2]];
    if (!month.unnamed.length || !before) continue;
    const hasNone = (one: Month) => !paid.get(one)?.length && !one.own.length;
    const isOpen = (one: Month) => hasNone(one) && isKnownUnpaid(one, month);
    const isOpenAlike = (one: Month | undefined) =>
      one && isOpen(one) && hasSameStaff(told, one.deadline, month.deadline);
    const mayBeLate = month.unnamed.every((payment) => isEarly(payment, month));
    if (index === first && mayBeLate && isOpenAlike(before) && !isOpenAlike(earlier))
      isLate = months.every((one) => one.unnamed.every((payment) => isEarly(payment, one)));
    const [earliest] = month.unnamed.map(dayOf).sort();
    const declaredOn = told.returnOf(month.deadline)?.filing?.filedAt ?? null;
    const isFollowed =
      hasNone(before) &&
      isSeenUnpaid(before, month) &&
      hasOneMore(month.unnamed, (earlier && paid.get(earlier)) ?? []);
    const late = month.unnamed.filter((payment) => {
      const day = dayOf(payment);
      const isBeforeReturn = declaredOn !== null && day < declaredOn;
      return (
        (isBeforeReturn || ((isLate || isFollowed) && day === earliest)) &&
        isEarly(payment, month) &&
        day > before.deadline.dueDate
      );
    });
    isLate = late.length > 0 && (isFollowed || isOpen(before));
    if (!isLate) continue;
    paid.set(before, late);
    paid.set(
      month,
      month.unnamed.filter((payment) => !late.includes(payment)),
    );
  }
  return paid;
}

/** Who forgot a month pays it together with the next one: as much as both, unless that is the new sum of each month. */
function withSharedPayments(
  months: readonly Month[],
  paid: ReadonlyMap<Month, readonly TaxPayment[]>,
): ReadonlyMap<Month, readonly TaxPayment[]> {
  const shared = new Map(paid);
  const madeFor = (month: Month | undefined) =>
    month ? sumOf([...month.own, ...(shared.get(month) ?? [])].filter(isMade)) : 0;
  for (const [index, month] of months.entries()) {
    const [before, next, after] = [months[index - 1], months[index + 1], months[index + 2]];
    const together = (next && shared.get(next)) ?? [];
    const leastMinor = 2 * madeFor(before) * WHOLE_SHARE;
    const isOpen =
      !month.own.length && !madeFor(month) && month.state.unpaidMinor === null && !paidInOffice(month.state);
    if (!next || !leastMinor || !isOpen) continue;
    if (sumOf(together) < leastMinor || madeFor(after) >= leastMinor) continue;
    const halves = together.map((payment) => ({ ...payment, minor: Math.round(payment.minor / 2) }));
    for (const one of [month, next]) shared.set(one, halves);
  }
  return shared;
}

interface PremiumSources {
  db: Db;
  companyId: string;
  /** All that the company has. */
  deadlines: readonly TaxDeadlineRow[];
  /** As the payments that are recorded make it by their words and days. */
  stateOf(deadline: TaxDeadlineRow): TaxState;
  /** What was paid of each in one entry with the withheld tax. */
  paidWithTax: ReadonlyMap<string, readonly TaxPayment[]>;
  /** What only a bank shows as paid for premiums. */
  moved: readonly MovedPayment[];
  /** What only its ledgers show. */
  ledger: readonly MovedPayment[];
  /** What a ledger takes from a bank account whose statements show no such payment. */
  isUnseen(item: CashflowItemRow): boolean;
  /** The movement of a recorded payment is known; otherwise any may be it. */
  isTold(item: CashflowItemRow): boolean;
}

const namesPremiumAlone = (item: CashflowItemRow): boolean => {
  const taxes = taxesNamedIn(item.title);
  return taxes.size === 1 && taxes.has(PREMIUM) && !monthsPaidBy(item).length;
};

/** The month whose premium is paid on a day. */
const turnOn = (months: readonly TaxDeadlineRow[], day: string): TaxDeadlineRow | undefined =>
  months.findLast(({ dueDate }) => addDays(dueDate, -PREMIUM_DUE_DAYS) <= day);

function monthsBeside(
  { stateOf, paidWithTax, moved, isTold }: PremiumSources,
  premiums: readonly TaxDeadlineRow[],
): Month[] {
  const states = premiums.map((deadline) => ({ deadline, state: stateOf(deadline) }));
  const free = new Map<string, TaxPayment>();
  const months = states.map(({ deadline, state }) => {
    const isFree = (payment: TaxPayment) =>
      isMade(payment) &&
      !payment.isLinked &&
      payment.minor === payment.item.amountMinor &&
      state.unpaidMinor === null &&
      namesPremiumAlone(payment.item) &&
      turnOn(premiums, dayOf(payment)) !== undefined;
    for (const payment of state.payments.filter(isFree)) free.set(payment.item.id, payment);
    const withTax = state.unpaidMinor === null ? (paidWithTax.get(deadline.id) ?? []) : [];
    const others = state.payments.filter(
      (payment) => !isFree(payment) && !withTax.some(({ item }) => item.id === payment.item.id),
    );
    return { deadline, state, own: [...others, ...withTax.filter(({ minor }) => minor > 0)] };
  });
  const recorded = Map.groupBy(free.values(), (payment) => turnOn(premiums, dayOf(payment)));
  const ofBank = moved.map(({ item }) => ({ item, minor: item.amountMinor, isLinked: false, isMoved: true }));
  return months.map(({ deadline, state, own }) => {
    const unnamed = recorded.get(deadline) ?? [];
    const mayBeMore =
      state.unpaidMinor === null &&
      !state.sentBackOn &&
      [...own, ...unnamed].every((payment) => !isMade(payment) || isTold(payment.item));
    const its = monthsOfLabel(deadline.periodLabel);
    const movements = (mayBeMore ? ofBank : []).filter(({ item }) => {
      const named = monthsPaidBy(item);
      if (!named.length) return turnOn(premiums, item.dueDate) === deadline;
      return its !== null && named.every((month) => its.first <= month && month <= its.last);
    });
    const isNamed = ({ item }: TaxPayment) => monthsPaidBy(item).length > 0;
    return {
      deadline,
      state,
      own: [...own, ...movements.filter(isNamed)],
      unnamed: [...unnamed, ...movements.filter((payment) => !isNamed(payment))],
    };
  });
}

/** What only ledgers show, beside all that else is known to have paid premiums. */
function shownInLedger(
  { db, companyId, stateOf, paidWithTax, moved, ledger, isUnseen }: PremiumSources,
  premiums: readonly TaxDeadlineRow[],
): readonly MovedPayment[] {
  const [first] = premiums;
  if (!ledger.length || !first) return [];
  const recorded = [
    ...premiums.flatMap((deadline) => stateOf(deadline).payments),
    ...[...paidWithTax.values()].flat(),
  ];
  const known = [...moved, ...recorded.filter(isMade)].map(({ item }) => item);
  const { isLoaded } = loadedStatements(db, [companyId], first.dueDate);
  const shown = premiumsShownInLedger(ledger, [...new Map(known.map((item) => [item.id, item])).values()], {
    deadlines: premiums,
    turnOn: (day) => turnOn(premiums, day),
    isHeld: (dueDate) => isLoaded(ledgerAccount(companyId), dueDate),
  });
  return shown.filter(({ item }) => !isUnseen(item));
}

/** How a company stands with the premium of each month: every screen asks here which payment is for which. */
export function premiumStates(sources: PremiumSources): ReadonlyMap<string, TaxState> {
  const { db, companyId, deadlines } = sources;
  const premiums = deadlines
    .filter(({ taxType }) => ofisTaxKey(taxType) === PREMIUM)
    .sort((a, b) => a.dueDate.localeCompare(b.dueDate));
  const moved = [...sources.moved, ...shownInLedger(sources, premiums)];
  const [firstDay = NO_DATE] = premiums.map(({ dueDate }) => dueDate);
  const accounts = new Map(moved.map(({ item, from }) => [item.id, from]));
  const accountOf = (payments: readonly TaxPayment[]) =>
    payments.length && payments.every(({ item }) => accounts.has(item.id))
      ? (accounts.get(payments.at(-1)?.item.id ?? '') ?? null)
      : null;
  const told = toldByTaxes(db, deadlines, sources.stateOf);
  let statements: ReturnType<typeof loadedStatements> | undefined;
  let begin: string | undefined;
  const isSeenUnpaid = ({ deadline, state }: Month, other: Month) => {
    if (state.unpaidMinor !== null || paidInOffice(state)) return false;
    const account = accountOf(other.unnamed);
    statements ??= loadedStatements(db, [companyId], firstDay);
    const holds = (days: number) =>
      !account || statements?.isLoaded(account, addDays(deadline.dueDate, days));
    return [0, DAYS_BOOKED_LATER].every(holds);
  };
  const isKnownUnpaid = (month: Month, other: Month) => {
    if (!told.returnOf(month.deadline)) return false;
    begin ??= told.paidOn()[0] ?? NO_DATE;
    return begin <= month.deadline.dueDate && isSeenUnpaid(month, other);
  };
  const months = monthsBeside({ ...sources, moved }, premiums);
  const open = { isSeenUnpaid, isKnownUnpaid };
  const paid = withSharedPayments(
    months,
    withPaymentsInTurn(months, told, open) ?? withLatePayments(months, told, open),
  );
  return new Map(
    months.map((month) => {
      const { deadline, state, own } = month;
      const payments = [...own, ...(paid.get(month) ?? [])].sort((a, b) => dayOf(a).localeCompare(dayOf(b)));
      const known = new Map(state.payments.map(({ item, minor }) => [item.id, minor]));
      if (payments.length === known.size && payments.every(({ item, minor }) => known.get(item.id) === minor))
        return [deadline.id, state];
      const made = payments.filter(isMade);
      const inOfficeMinor = paidInOffice(state);
      const movements = made.flatMap(({ item }) => (accounts.has(item.id) ? item.dueDate : []));
      // The bank may have taken another sum than was planned.
      const isWhole = movements.length > 0 || made.length === payments.length;
      const isSettled = inOfficeMinor > 0 || (made.length > 0 && isWhole);
      return [
        deadline.id,
        {
          ...state,
          payments,
          isSettled,
          unplannedMinor: isSettled || payments.length ? 0 : null,
          paidMinor: inOfficeMinor + sumOf(made),
          movedFrom: inOfficeMinor > 0 ? null : accountOf(made),
          movedOn: movements.sort().at(-1) ?? null,
          isPaymentTold: state.isPaymentTold || payments.length > 0,
        },
      ];
    }),
  );
}
