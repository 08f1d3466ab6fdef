// Premiums for the staff: no return of the calendar tells what they are, so only the months around one tell that it was forgotten.
import { storedTotals } from '#shared/beyanname/records/totals.ts';
import { NO_DATE } from '#shared/dates/compare-keys.ts';
import { addDays, daysBetween } from '#shared/dates/iso-date.ts';
import { addMonthsClamped, monthOf } from '#shared/dates/months.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { UNPAID_TAX_TOLD_DAYS } from '#shared/nakitplan/plan.ts';
import { monthsPaidBy } from '#shared/parametre/payment-months.ts';
import { TAKVIM_VERGI_TURLERI } from '#shared/parametre/seeds/calendar.ts';
import { ofisTaxKey } from '#shared/parametre/tax-deadline.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { foldText } from '#shared/text/folding.ts';
import type { Db } from '../../connection.ts';
import { getDeclaration } from '../beyanname/declarations.ts';
import type { CompanyRow } from '../sirket/companies.ts';
import { type TaxPayment, taxRecords } from './filed-taxes.ts';
import { PREMIUM_DUE_DAYS, premiumsSent, statementsHold } from './moved-taxes.ts';
import { listOfisObligations } from './office.ts';
import { companiesByDeadlines, owesTax, type TaxDeadlineRow, taxDeadlinesBetween } from './tax-calendar.ts';

const MONTHS_TOLD = 12;
/** Who has staff in the season alone pays for more months in a row nothing. */
const MOST_FORGOTTEN = 3;
/** Who has paid so many months in a row still has staff in the next one, as far as anybody knows. */
const MONTHS_IN_A_ROW = 3;
/** With staff in two places each has a slip; less than this share of the months around it lacks one. */
const WHOLE_SHARE = 0.8;

/** What was paid on the last day may be booked after the holidays. */
const DAYS_BOOKED_LATER = 7;

/** "SGK prim tahsilatı gecikmeli" */
const TOLD_LATE = /\bgeci[kg]|\bgec (?:odeme|odenen)/;

const PREMIUM = ofisTaxKey(TAKVIM_VERGI_TURLERI.sgk);
const WITHHELD = ofisTaxKey(TAKVIM_VERGI_TURLERI.muhtasar);

export interface MissedPremium {
  company: CompanyRow;
  deadline: TaxDeadlineRow;
  later: readonly TaxDeadlineRow[];
  text: string;
  /** Less tax is withheld since, or none as before: the staff may have left. */
  isUnsure: boolean;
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

/**
 * A premium is owed only once its return is filed: what was paid before that is the month's before it, made late, if that one is
 * unpaid. Who always pays late does so as well in a month whose return isn't known yet.
 */
function payOldestFirst(
  months: Month[],
  known: { filedOn(month: Month): string | null; isKnownUnpaid(month: Month, next: Month): boolean },
): void {
  let wasLate = false;
  for (const [index, month] of months.entries()) {
    const before = months[index - 1];
    if (!before || before.paidMinor || before.isOpen || !known.isKnownUnpaid(before, month)) {
      wasLate = false;
      continue;
    }
    const filedOn = known.filedOn(month);
    const isEarly = ({ item }: TaxPayment) => {
      const day = item.settledOn ?? '';
      const isBefore = filedOn ? day < filedOn : wasLate;
      return (
        isBefore &&
        day > before.deadline.dueDate &&
        day < addDays(month.deadline.dueDate, -DAYS_BOOKED_LATER) &&
        !monthsPaidBy(item).length
      );
    };
    const late = month.made.filter(isEarly);
    wasLate = late.length > 0;
    if (!wasLate) continue;
    const lateMinor = late.reduce((sum, { minor }) => sum + minor, 0);
    Object.assign(before, asPaid(late, lateMinor), { movedFrom: month.movedFrom });
    const own = month.made.filter((payment) => !late.includes(payment));
    Object.assign(month, asPaid(own, month.paidMinor - lateMinor));
  }
}

const textOf = ({ deadline, paidMinor }: Month, usualMinor: number, around: string): string =>
  `${deadline.title}: son günü ${formatDate(deadline.dueDate)} idi; ${
    paidMinor
      ? `yalnız ${formatMoneyMinor(paidMinor, 'TRY')} ödenmiş görünüyor, ${around} ${formatMoneyMinor(usualMinor, 'TRY')}: bir işyerinin primi eksik olabilir.`
      : `ödemesi kayıtlı değil, ${around} kayıtlı (${formatMoneyMinor(usualMinor, 'TRY')}).`
  } Ödendiyse ödemesini nakit planına kaydedin; ödenmediyse gecikme cezası ve zammı işler (5510 md. 89) ve borç durdukça işveren prim indirimi kaybedilir (md. 81/ı), gecikmeden ödeyin. O ay çalışan yoksa uyarıyı kapatabilirsiniz.`;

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

export function missedPremiums(db: Db, companies: readonly CompanyRow[], today: string): MissedPremium[] {
  const since = addMonthsClamped(today, -MONTHS_TOLD);
  const from = addMonthsClamped(since, -MONTHS_IN_A_ROW);
  const quiet = addDays(today, -UNPAID_TAX_TOLD_DAYS.value);
  const byId = new Map(companies.map((company) => [company.id, company]));
  /** As the office has noted. */
  const hasStaff = new Set(
    listOfisObligations(db, { companyIds: [...byId.keys()] }).flatMap(({ companyId, taxType }) =>
      ofisTaxKey(taxType) === PREMIUM ? companyId : [],
    ),
  );
  return companiesByDeadlines(db, [...byId.keys()], from).flatMap(({ companyIds, years }) => {
    const { deadlines } = taxDeadlinesBetween(db, from, addMonthsClamped(today, 1), years);
    const { stateOf } = taxRecords(db, deadlines, companyIds);
    const isLoaded = statementsHold(db, companyIds, from);
    /** Where statements alone show the payments around a month, it lacks one only if its own are loaded, too. */
    const isSeen = ({ deadline: { dueDate } }: Month, ...around: (Month | undefined)[]) =>
      around.every(
        (one) =>
          !one?.movedFrom ||
          [0, DAYS_BOOKED_LATER].every((days) => isLoaded(one.movedFrom ?? '', addDays(dueDate, days))),
      );
    const sent = Map.groupBy(premiumsSent(db, companyIds, from), ({ companyId }) => companyId);
    const premiums = deadlines
      .filter(({ taxType }) => ofisTaxKey(taxType) === PREMIUM)
      .sort((a, b) => a.dueDate.localeCompare(b.dueDate));
    return companyIds.flatMap((companyId) => {
      const company = byId.get(companyId);
      if (!company) return [];
      const taken = new Set<string>();
      const months = premiums
        .filter((deadline) => owesTax(db, company, deadline))
        .map((deadline): Month => {
          const { payments, paidMinor, isSettled, movedFrom } = stateOf(companyId, deadline);
          for (const { item } of payments) taken.add(item.id);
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
      const paidOn = deadlines
        .filter(({ taxType }) => ofisTaxKey(taxType) !== PREMIUM)
        .flatMap((deadline) => stateOf(companyId, deadline).payments.map(({ item }) => item.settledOn ?? ''))
        .filter(Boolean)
        .sort();
      /** Its return of withheld tax; one of three months doesn't tell of each. */
      const returnOf = ({ deadline }: Month) => {
        const filed = deadlines.find(
          (other) => ofisTaxKey(other.taxType) === WITHHELD && other.periodLabel === deadline.periodLabel,
        );
        const state = filed && stateOf(companyId, filed);
        return state?.filing && !state.filing.isQuarterly ? state : null;
      };
      payOldestFirst(months, {
        filedOn: (month) => returnOf(month)?.filing?.filedAt ?? null,
        isKnownUnpaid: (month, next) =>
          returnOf(month) !== null && (paidOn[0] ?? NO_DATE) <= month.deadline.dueDate && isSeen(month, next),
      });
      if (!months.some(({ paidMinor }) => paidMinor)) return [];
      const lastPaid = paidOn.at(-1);
      const moved = (sent.get(companyId) ?? []).filter(({ id }) => !taken.has(id));
      /** A payment that no month has taken, until that of the next one may be paid. */
      const movedFor = (month: Month) => {
        const { dueDate, periodLabel } = month.deadline;
        const next = months[months.indexOf(month) + 1]?.deadline.dueDate;
        const until = next ? addDays(next, -PREMIUM_DUE_DAYS) : NO_DATE;
        return moved.some((item) => {
          const named = monthsPaidBy(item);
          if (named.length) return named.includes(periodLabel);
          return item.dueDate >= addDays(dueDate, -PREMIUM_DUE_DAYS) && item.dueDate < until;
        });
      };
      /** The return of withheld tax (MUHSGK) declares the premiums, and one payment may have paid both. */
      const mayBePaid = (month: Month) =>
        month.isOpen ||
        movedFor(month) ||
        deadlines.some((other) => {
          if (ofisTaxKey(other.taxType) !== WITHHELD || other.periodLabel !== month.deadline.periodLabel)
            return false;
          const { payments, slipMinor } = stateOf(companyId, other);
          // A bank may write the return's whole name, and what it took for several taxes holds no premium.
          const recorded = payments.filter(({ isMoved }) => !isMoved);
          const sum = recorded.reduce((all, { item }) => all + item.amountMinor, 0);
          return (
            recorded.some(({ item }) => /sgk|prim/.test(foldText(item.title))) || sum > 2 * (slipMinor ?? sum)
          );
        });
      const withheldIn = (month: Month) => returnOf(month)?.toPayMinor ?? null;
      const tellsWages = (month: Month): boolean => {
        const declared = getDeclaration(db, returnOf(month)?.filing?.declarationId ?? '');
        return Boolean(declared && storedTotals(declared).matrahMinor);
      };
      const withheldWithStaff = months.flatMap((one) => (one.paidMinor ? (withheldIn(one) ?? []) : []));
      const leastMinor = withheldWithStaff.length ? Math.min(...withheldWithStaff) : 0;
      /** Of the minimum wage nothing is withheld: a return without a tax proves only that those have left who bore one. */
      const staffIn = (month: Month): 'none' | 'unsure' | 'same' | null => {
        const minor = withheldIn(month);
        if (minor === null) return null;
        if (minor === 0) return leastMinor && !tellsWages(month) ? 'none' : 'unsure';
        return minor < leastMinor * WHOLE_SHARE ? 'unsure' : 'same';
      };
      return months.flatMap((month, at): MissedPremium | [] => {
        const before = months[at - 1];
        const { deadline, paidMinor } = month;
        if (!before?.paidMinor || deadline.dueDate < since || deadline.dueDate >= today) return [];
        if (paidMinor) {
          const after = months[at + 1];
          const least = Math.min(before.payments, after?.payments ?? 0);
          const usualMinor = Math.min(before.paidMinor, after?.paidMinor ?? 0);
          const isPart = least > 1 && month.payments < least && paidMinor < usualMinor * WHOLE_SHARE;
          const isAsked = stateOf(companyId, deadline).toPayMinor !== null;
          return isPart && !isAsked && isSeen(month, before, month, after) && !mayBePaid(month)
            ? {
                company,
                deadline,
                later: [],
                text: textOf(month, usualMinor, 'önceki ve sonraki ay'),
                isUnsure: false,
              }
            : [];
        }
        const end = months.findIndex((one, index) => index > at && one.paidMinor > 0);
        const gap = months.slice(at, end < 0 ? undefined : end).filter((one) => one.deadline.dueDate < today);
        if (gap.some(mayBePaid) || isMadeUpFor(gap.length, before, end < 0 ? [] : months.slice(end)))
          return [];
        if (gap.length === 1 && isPaidBefore(month, before, months[at - 2])) return [];
        // Until a month's own day has passed nothing tells whether its payment isn't the missing one, made late.
        const awaited =
          end < 0 ? undefined : months.findLast((one, index) => index >= end && one.paidMinor > 0);
        const isOver = !awaited || (awaited.deadline.dueDate < today && isSeen(awaited, awaited));
        if (gap.length === 1 && !isOver && isPaidLate(awaited, months.slice(0, months.indexOf(awaited))))
          return [];
        // Once the staff has left, only a tax as before tells of a new one.
        const left = gap.findIndex((one) => staffIn(one) === 'none');
        const [first, ...others] = gap.filter(
          (one, index) =>
            isSeen(one, before, months[end]) && (left < 0 || index < left || staffIn(one) === 'same'),
        );
        if (!first) return [];
        const monthBefore = months.slice(0, at).findLastIndex((one) => !one.paidMinor);
        const paidInRow = at - monthBefore - 1;
        const isKnown = hasStaff.has(companyId) || first.wasPlanned || paidInRow >= MONTHS_IN_A_ROW;
        // Wages without a tax are those of the minimum wage: a rent bears one.
        const isDeclared = staffIn(first) === 'same' || (withheldIn(first) === 0 && tellsWages(first));
        const isRegular =
          first.deadline.dueDate < quiet &&
          (lastPaid ?? '') > first.deadline.dueDate &&
          (isKnown || isDeclared);
        const withoutStaff = months[monthBefore];
        // Who has paid but once, or was taxed alike without any staff, may withhold tax of a rent.
        const isPerhapsRent =
          !isKnown && (paidInRow === 1 || (withoutStaff !== undefined && staffIn(withoutStaff) === 'same'));
        if (end < 0 ? !isRegular : gap.length > MOST_FORGOTTEN) return [];
        const around = end < 0 ? 'önceki ayların ödemesi' : 'önceki ve sonraki ayınki';
        return {
          company,
          deadline: first.deadline,
          later: others.map((one) => one.deadline),
          text: textOf(first, before.paidMinor, around),
          isUnsure: end < 0 && (staffIn(first) === 'unsure' || isPerhapsRent),
        };
      });
    });
  });
}
