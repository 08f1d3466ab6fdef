// Premiums for the staff: no return of the calendar tells what they are, so only the months around one tell that it was forgotten.
import { NO_DATE } from '#shared/dates/compare-keys.ts';
import { addDays, daysBetween } from '#shared/dates/iso-date.ts';
import { addMonthsClamped, monthOf } from '#shared/dates/months.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { UNPAID_TAX_TOLD_DAYS } from '#shared/nakitplan/plan.ts';
import { monthsPaidBy } from '#shared/parametre/payment-months.ts';
import { TAKVIM_VERGI_TURLERI } from '#shared/parametre/seeds/calendar.ts';
import { ofisTaxKey } from '#shared/parametre/tax-deadline.ts';
import { missingStatementText, unseenPaymentText } from '#shared/takvim/vergi/missing-statement.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { foldText } from '#shared/text/folding.ts';
import type { Db } from '../../connection.ts';
import type { CashflowItemRow } from '../nakit/cashflow-items.ts';
import type { CompanyRow } from '../sirket/companies.ts';
import { asDeferred } from './deferred-premiums.ts';
import { type TaxPayment, type TaxRecords, taxRecords } from './filed-taxes.ts';
import { loadedStatements } from './loaded-statements.ts';
import { DAYS_BOOKED_LATER, PREMIUM_DUE_DAYS, premiumInstalments, premiumsSent } from './moved-taxes.ts';
import { listOfisObligations } from './office.ts';
import { hasSameStaff, type Told, toldByTaxes, WHOLE_SHARE } from './premium-months.ts';
import { companiesByDeadlines, owesTax, type TaxDeadlineRow, taxDeadlinesBetween } from './tax-calendar.ts';

const MONTHS_TOLD = 12;
/** Who has staff in the season alone pays for more months in a row nothing. */
const MOST_FORGOTTEN = 3;
/** Who has paid so many months in a row still has staff in the next one, as far as anybody knows. */
const MONTHS_IN_A_ROW = 3;
/** Where nothing else tells of the staff, so much less may be but a part. */
const MUCH_LESS = 0.6;
/** "SGK prim tahsilatı gecikmeli" */
const TOLD_LATE = /\bgeci[kg]|\bgec (?:odeme|odenen)/;

const PREMIUM = ofisTaxKey(TAKVIM_VERGI_TURLERI.sgk);

export interface MissedPremium {
  company: CompanyRow;
  deadline: TaxDeadlineRow;
  later: readonly TaxDeadlineRow[];
  text: string;
  /** Less tax is withheld since, or none as before: the staff may have left. Or less than usual was paid for as many. */
  isUnsure: boolean;
  isPart?: boolean;
  /** Nothing was paid before it, as the records begin with it. */
  isFirst?: boolean;
  /** The statement that would show its payment was forgotten between others. */
  isUnseen?: boolean;
  /** It seems to be deferred, and paid in instalments. */
  isDeferred?: boolean;
}

interface Month {
  deadline: TaxDeadlineRow;
  paidMinor: number;
  made: readonly TaxPayment[];
  payments: number;
  lastPaidOn: string;
  /** A payment says that it was made late. */
  isToldLate: boolean;
  /** The account whose statements alone show its payments. */
  movedFrom: string | null;
  /** Something else may have paid it, or is planned to. */
  isOpen: boolean;
  /** It was planned for a day that has passed. */
  wasPlanned: boolean;
}

const asPaid = (made: readonly TaxPayment[], paidMinor: number) => ({
  made,
  paidMinor,
  payments: made.length,
  lastPaidOn:
    made
      .map(({ item }) => item.settledOn ?? '')
      .sort()
      .at(-1) ?? '',
  isToldLate: made.some(({ item }) => TOLD_LATE.test(foldText(item.title))),
});

const textOf = (
  { deadline, paidMinor }: Month,
  usualMinor: number,
  around: string,
  missing: string | null = null,
): string =>
  `${deadline.title}: son günü ${formatDate(deadline.dueDate)} idi; ${
    paidMinor
      ? `yalnız ${formatMoneyMinor(paidMinor, 'TRY')} ödenmiş görünüyor, ${around} ${formatMoneyMinor(usualMinor, 'TRY')}: bir bölümü ya da bir işyerinin primi eksik olabilir.`
      : `ödemesi kayıtlı değil, ${around} kayıtlı (${formatMoneyMinor(usualMinor, 'TRY')}).`
  }${missingStatementText(missing ? [missing] : [])} Ödendiyse ödemesini nakit planına kaydedin; ödenmediyse gecikme cezası ve zammı işler (5510 md. 89) ve borç durdukça işveren prim indirimi kaybedilir (md. 81/ı), gecikmeden ödeyin. ${
    paidMinor ? 'Prim teşvik, rapor ya da işten ayrılan nedeniyle azaldıysa' : 'O ay çalışan yoksa'
  } uyarıyı kapatabilirsiniz.`;

/** Whether a late payment for the month before holds this one's as well: nobody pays a month's premium before it is over. */
const isPaidBefore = (month: Month, before: Month, usual: Month | undefined): boolean =>
  monthOf(before.lastPaidOn) > month.deadline.periodLabel &&
  before.paidMinor >= 2 * (usual?.paidMinor || Infinity) * WHOLE_SHARE;

/**
 * Whether the next payment holds those of the months before it as well, or a later month has one more; the one after it is
 * smaller again.
 */
function isMadeUpFor(missing: number, before: Month, after: readonly Month[]): boolean {
  const leastMinor = (missing + 1) * before.paidMinor * WHOLE_SHARE;
  return after.some(
    ({ paidMinor, payments }, index) =>
      (index === 0 || payments > before.payments) &&
      paidMinor >= leastMinor &&
      (after[index + 1]?.paidMinor ?? 0) < leastMinor,
  );
}

const daysAhead = ({ deadline, lastPaidOn }: Month): number => daysBetween(lastPaidOn, deadline.dueDate) ?? 0;

/**
 * Whether the only payment for a month is that of a missing one before it, made late: it says so, or the company has always paid
 * closer to the last day.
 */
const isPaidLate = (next: Month, before: readonly Month[]): boolean =>
  next.payments === 1 &&
  (next.isToldLate ||
    before.every((one) => !one.paidMinor || daysAhead(one) + DAYS_BOOKED_LATER < daysAhead(next)));

/** Of the minimum wage nothing is withheld: a return without a tax proves only that those have left who bore one. */
function staffTold(months: readonly Month[], { withheldIn, wagesIn }: Told) {
  const withStaff = months.flatMap((one) => (one.paidMinor ? (withheldIn(one.deadline) ?? []) : []));
  const leastMinor = withStaff.length ? Math.min(...withStaff) : 0;
  return (month: Month | undefined): 'none' | 'unsure' | 'same' | null => {
    const minor = month ? withheldIn(month.deadline) : null;
    if (!month || minor === null) return null;
    if (minor === 0) return leastMinor && !wagesIn(month.deadline) ? 'none' : 'unsure';
    return minor < leastMinor * WHOLE_SHARE ? 'unsure' : 'same';
  };
}

/** The premiums of one company, month by month, with what else is known of them. */
interface Premiums {
  months: readonly Month[];
  told: Told;
  staffIn: ReturnType<typeof staffTold>;
  /** The office has noted that it has staff. */
  hasStaff: boolean;
  /** Where statements alone show the payments around a month, it lacks one only if its own are loaded, too. */
  isSeen(month: Month, ...around: (Month | undefined)[]): boolean;
  /** The same since the month was over, from which day on it may have been paid. */
  isSeenSinceOver(month: Month, paid: Month): boolean;
  /** The statement that would show its payment, where it was forgotten between others. */
  missingFor(month: Month, ...around: (Month | undefined)[]): string | null;
  /** Something else may have paid so much of a month. */
  mayBePaid(month: Month, missingMinor: number): boolean;
  /** Its sum is known: whatever it lacks is told as that of any tax. */
  isAsked(month: Month): boolean;
  today: string;
}

type Missed = Omit<MissedPremium, 'company'>;

/** Whether one of the next payments holds what a month lacks as well. */
const isRestPaid = (month: Month, after: readonly Month[], usualMinor: number): boolean =>
  after
    .slice(0, MOST_FORGOTTEN)
    .some((one) => one.paidMinor - usualMinor >= (usualMinor - month.paidMinor) * WHOLE_SHARE);

const highestOf = (some: readonly Month[]): Month | undefined =>
  some.toSorted((a, b) => b.paidMinor - a.paidMinor)[0];

/**
 * What was paid before and after some months in which it was less, though as many people worked in them. Less in several months
 * may be an incentive's: only much less isn't, nor, where no return tells of the staff, between equal months.
 */
function usualAround({ months, told }: Premiums, at: number): number | null {
  const month = months[at];
  const before = highestOf(months.slice(Math.max(0, at - MOST_FORGOTTEN), at));
  const after = highestOf(months.slice(at + 1, at + 1 + MOST_FORGOTTEN));
  if (!month || !before?.paidMinor || !after?.paidMinor) return null;
  const sums = [before.paidMinor, after.paidMinor];
  const usualMinor = Math.min(...sums);
  const isMuchLess = month.paidMinor < usualMinor * MUCH_LESS;
  const isAlone = [months[at - 1], months[at + 1]].every(
    (one) => one && month.paidMinor < one.paidMinor * WHOLE_SHARE,
  );
  const isSteady = usualMinor >= Math.max(...sums) * WHOLE_SHARE;
  const isSame =
    told.withheldIn(month.deadline) === null
      ? isSteady && isMuchLess
      : (isMuchLess || isAlone) &&
        [before, after].some((other) => hasSameStaff(told, month.deadline, other.deadline));
  return isSame ? usualMinor : null;
}

/** With staff in two places one of the slips of a month may be forgotten, and with as many people as before a part of a slip. */
function partlyPaid(premiums: Premiums, at: number): Missed | null {
  const { months, isSeen, mayBePaid, isAsked } = premiums;
  const [before, month, after] = [months[at - 1], months[at], months[at + 1]];
  if (!before || !month || !after) return null;
  const least = Math.min(before.payments, after.payments);
  const isSlipMissing = least > 1 && month.payments < least;
  const usualMinor = isSlipMissing
    ? Math.min(before.paidMinor, after.paidMinor)
    : (usualAround(premiums, at) ?? 0);
  if (month.paidMinor >= usualMinor * WHOLE_SHARE) return null;
  if (!isSlipMissing && isRestPaid(month, months.slice(at + 1), usualMinor)) return null;
  if (isAsked(month) || !isSeen(month, before, month, after)) return null;
  if (mayBePaid(month, usualMinor - month.paidMinor)) return null;
  const text = textOf(month, usualMinor, 'önceki ve sonraki ay');
  // An incentive or a sick worker lowers a month's premium, too.
  return { deadline: month.deadline, later: [], text, isUnsure: !isSlipMissing, isPart: true };
}

/** Whether months without a payment before one that has one were forgotten: of a season's more lie between. */
function isForgottenBefore(end: number, gap: readonly Month[], { months, isSeen, today }: Premiums): boolean {
  if (gap.length !== 1) return gap.length <= MOST_FORGOTTEN;
  // Until a month's own day has passed nothing tells whether its payment isn't the missing one, made late.
  const awaited = months.findLast((one, index) => index >= end && one.paidMinor > 0);
  const isOver = !awaited || (awaited.deadline.dueDate < today && isSeen(awaited, awaited));
  return isOver || !isPaidLate(awaited, months.slice(0, months.indexOf(awaited)));
}

/** Whether one who has paid until the month before still has staff, and goes on paying taxes. */
function isForgottenSince(first: Month, paidInRow: number, { told, staffIn, hasStaff, today }: Premiums) {
  const isKnown = hasStaff || first.wasPlanned || paidInRow >= MONTHS_IN_A_ROW;
  // Wages without a tax are those of the minimum wage: a rent bears one.
  const isDeclared =
    staffIn(first) === 'same' || (told.withheldIn(first.deadline) === 0 && told.wagesIn(first.deadline));
  const { dueDate } = first.deadline;
  const isOver = dueDate < addDays(today, -UNPAID_TAX_TOLD_DAYS.value);
  return isOver && (told.paidOn().at(-1) ?? '') > dueDate && (isKnown || Boolean(isDeclared));
}

/** A late one with its day: whoever reads it sees for which month it counts. */
const paymentBefore = (before: Month): string =>
  -daysAhead(before) > DAYS_BOOKED_LATER
    ? `önceki ayın ${formatDate(before.lastPaidOn)} günü yapılan geç ödemesi`
    : 'önceki ayların ödemesi';

function forgotten(premiums: Premiums, at: number): Missed[] {
  const { months, isSeen, missingFor, mayBePaid, staffIn, hasStaff, today } = premiums;
  const [before, month] = [months[at - 1], months[at]];
  if (!before || !month) return [];
  const end = months.findIndex((one, index) => index > at && one.paidMinor > 0);
  const isLast = end < 0;
  const gap = months.slice(at, isLast ? undefined : end).filter((one) => one.deadline.dueDate < today);
  const isPaid = (one: Month) => mayBePaid(one, before.paidMinor);
  if (gap.some(isPaid) || isMadeUpFor(gap.length, before, isLast ? [] : months.slice(end))) return [];
  if (gap.length === 1 && isPaidBefore(month, before, months[at - 2])) return [];
  // Once the staff has left, only a tax as before tells of a new one.
  const left = gap.findIndex((one) => staffIn(one) === 'none');
  const withStaff = gap.filter((one, index) => left < 0 || index < left || staffIn(one) === 'same');
  const [first, ...others] = withStaff.filter((one) => isSeen(one, before, months[end]));
  const around = isLast ? paymentBefore(before) : 'önceki ve sonraki ayınki';
  const monthBefore = months.slice(0, at).findLastIndex((one) => !one.paidMinor);
  const paidInRow = at - monthBefore - 1;
  const isForgotten = (one: Month) =>
    isLast ? isForgottenSince(one, paidInRow, premiums) : isForgottenBefore(end, gap, premiums);
  const unseen = withStaff.flatMap((one): Missed | [] => {
    const missing = missingFor(one, before, months[end]);
    if (!missing || !isForgotten(one)) return [];
    const text = textOf(one, before.paidMinor, around, missing);
    return { deadline: one.deadline, later: [], text, isUnsure: true, isUnseen: true };
  });
  if (!first || !isForgotten(first)) return unseen;
  // Who has paid but once, or was taxed alike without any staff, may withhold tax of a rent.
  const isKnown = hasStaff || first.wasPlanned || paidInRow >= MONTHS_IN_A_ROW;
  const isPerhapsRent = !isKnown && (paidInRow === 1 || staffIn(months[monthBefore]) === 'same');
  const told = {
    deadline: first.deadline,
    later: others.map((one) => one.deadline),
    text: textOf(first, before.paidMinor, around),
    isUnsure: isLast && (staffIn(first) === 'unsure' || isPerhapsRent),
  };
  return [...unseen, told];
}

/** Whether each return declares as much for one month as for the other, if only that nothing was withheld of the minimum wage. */
const isDeclaredAlike = (told: Told, month: Month, other: Month): boolean =>
  hasSameStaff(told, month.deadline, other.deadline) ||
  [month, other].every(({ deadline }) => told.withheldIn(deadline) === 0 && !told.wagesIn(deadline));

/**
 * The first premiums that the loaded statements would show, though only later ones were paid. Who has paid none for longer had
 * nobody before.
 */
function neverPaid(premiums: Premiums, at: number): Missed[] {
  const { months, told, isSeenSinceOver, mayBePaid } = premiums;
  const end = months.findIndex(({ paidMinor }) => paidMinor > 0);
  const [month, paid, next] = [months[at], months[end], months[end + 1]];
  if (!month || !paid || at > end) return [];
  const unpaid = months.slice(0, end).filter((one) => isSeenSinceOver(one, paid));
  const most = hasSameStaff(told, month.deadline, paid.deadline) ? MOST_FORGOTTEN : 1;
  if (unpaid[0] !== month || unpaid.length > most) return [];
  if (!unpaid.every((one) => isDeclaredAlike(told, one, paid) && !mayBePaid(one, paid.paidMinor))) return [];
  const togetherMinor = (unpaid.length + 1) * (next?.paidMinor || Infinity) * WHOLE_SHARE;
  if (paid.paidMinor >= togetherMinor) return [];
  const later = unpaid.slice(1).map(({ deadline }) => deadline);
  const others = later.length
    ? ` Sonrakiler de kayıtlı değil: ${later.map(({ title }) => title).join(', ')}.`
    : '';
  const text = `${textOf(month, paid.paidMinor, 'sonra ödenen ilk ayınki')}${others}`;
  return [{ deadline: month.deadline, later, text, isUnsure: true, isFirst: true }];
}

/** What was paid and planned for each month. */
function monthsPaid(
  companyId: string,
  owed: readonly TaxDeadlineRow[],
  stateOf: TaxRecords['stateOf'],
  today: string,
): Month[] {
  return owed.map((deadline) => {
    const { payments, paidMinor, isSettled, movedFrom } = stateOf(companyId, deadline);
    const made = payments.filter(({ item }) => !isOpenCashflowItem(item));
    const isAhead = payments.some(({ item }) => isOpenCashflowItem(item) && item.dueDate >= today);
    return {
      deadline,
      movedFrom,
      ...asPaid(made, paidMinor),
      isOpen: paidMinor === 0 && (isSettled || made.length > 0 || isAhead),
      wasPlanned: payments.length > made.length && !isAhead,
    };
  });
}

/** A payment that no month has taken, until that of the next one may be paid. */
function isMovedFor(month: Month, next: Month | undefined, moved: readonly CashflowItemRow[]): boolean {
  const { dueDate, periodLabel } = month.deadline;
  const until = next ? addDays(next.deadline.dueDate, -PREMIUM_DUE_DAYS) : NO_DATE;
  return moved.some((item) => {
    const named = monthsPaidBy(item);
    if (named.length) return named.includes(periodLabel);
    return item.dueDate >= addDays(dueDate, -PREMIUM_DUE_DAYS) && item.dueDate < until;
  });
}

export function missedPremiums(db: Db, companies: readonly CompanyRow[], today: string): MissedPremium[] {
  const since = addMonthsClamped(today, -MONTHS_TOLD);
  const from = addMonthsClamped(since, -MONTHS_IN_A_ROW);
  const byId = new Map(companies.map((company) => [company.id, company]));
  const withStaff = new Set(
    listOfisObligations(db, { companyIds: [...byId.keys()] }).flatMap(({ companyId, taxType }) =>
      ofisTaxKey(taxType) === PREMIUM ? companyId : [],
    ),
  );
  return companiesByDeadlines(db, [...byId.keys()], from).flatMap(({ companyIds, years }) => {
    const { deadlines } = taxDeadlinesBetween(db, from, addMonthsClamped(today, 1), years);
    const { stateOf } = taxRecords(db, deadlines, companyIds);
    const statements = loadedStatements(db, companyIds, from);
    const daysToSee = ({ deadline: { dueDate } }: Month, around: readonly (Month | undefined)[]) =>
      around.flatMap((one) => {
        const account = one?.movedFrom;
        if (!account) return [];
        // Who pays late may do so again.
        const daysLate = Math.min(UNPAID_TAX_TOLD_DAYS.value, Math.max(0, -daysAhead(one)));
        return [0, DAYS_BOOKED_LATER, daysLate].map((late) => ({ account, day: addDays(dueDate, late) }));
      });
    const isSeen: Premiums['isSeen'] = (month, ...around) =>
      daysToSee(month, around).every(({ account, day }) => statements.isLoaded(account, day));
    const isSeenSinceOver: Premiums['isSeenSinceOver'] = (month, paid) =>
      paid.movedFrom !== null &&
      statements.haveBegunBy(paid.movedFrom, addDays(month.deadline.dueDate, -PREMIUM_DUE_DAYS)) &&
      isSeen(month, paid);
    const missingFor: Premiums['missingFor'] = (month, ...around) =>
      daysToSee(month, around).flatMap(({ account, day }) => statements.missingFor(account, day) ?? [])[0] ??
      null;
    const sent = Map.groupBy(premiumsSent(db, companyIds, from), ({ companyId }) => companyId);
    const premiums = deadlines
      .filter(({ taxType }) => ofisTaxKey(taxType) === PREMIUM)
      .sort((a, b) => a.dueDate.localeCompare(b.dueDate));
    return companyIds.flatMap((companyId) => {
      const company = byId.get(companyId);
      if (!company) return [];
      const told = toldByTaxes(db, deadlines, (deadline) => stateOf(companyId, deadline));
      const owed = premiums.filter((deadline) => owesTax(db, company, deadline));
      const months = monthsPaid(companyId, owed, stateOf, today);
      const taken = new Set(months.flatMap(({ made }) => made.map(({ item }) => item.id)));
      const moved = (sent.get(companyId) ?? []).filter(
        (item) => !taken.has(item.id) && !told.isPaidForTaxes(item),
      );
      const all: Premiums = {
        months,
        told,
        staffIn: staffTold(months, told),
        hasStaff: withStaff.has(companyId),
        isSeen,
        isSeenSinceOver,
        missingFor,
        mayBePaid: (month, missingMinor) =>
          month.isOpen ||
          isMovedFor(month, months[months.indexOf(month) + 1], moved) ||
          told.paidBeyondTax(month.deadline) >= missingMinor * WHOLE_SHARE,
        isAsked: ({ deadline }) => stateOf(companyId, deadline).toPayMinor !== null,
        today,
      };
      return months.flatMap(({ deadline: { dueDate }, paidMinor }, at) => {
        if (dueDate < since || dueDate >= today) return [];
        const before = months[at - 1]?.paidMinor;
        if (!before && paidMinor) return [];
        const missed = !before
          ? neverPaid(all, at)
          : paidMinor
            ? (partlyPaid(all, at) ?? [])
            : forgotten(all, at);
        const open = [missed].flat().flatMap((one) => {
          const month = months.find(({ deadline }) => deadline === one.deadline);
          const made = month?.made.map(({ item }) => item) ?? [];
          const payments = [...made, ...premiumInstalments(db, companyId, from)];
          const usualMinor = months[at - 1]?.paidMinor ?? 0;
          return asDeferred(one, payments, { usualMinor, today }) ?? [];
        });
        return open.map((one) => {
          const { unseenInBank } = stateOf(companyId, one.deadline);
          if (!unseenInBank) return { company, ...one };
          const text = `${one.text}${unseenPaymentText(unseenInBank)}`;
          return { company, ...one, text, isUnsure: true, isUnseen: true };
        });
      });
    });
  });
}
