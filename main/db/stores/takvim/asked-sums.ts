import { storedTotals } from '#shared/beyanname/records/totals.ts';
import { addMonths, monthOf } from '#shared/dates/months.ts';
import { selectionsBySum } from '#shared/nakit/daily/fewest-that-add-up.ts';
import { monthsOfPeriod } from '#shared/sirket/periods/period-label.ts';
import { periodsOfReturn } from '#shared/takvim/vergi/calendar.ts';
import type { Db } from '../../connection.ts';
import { listFiledReturns, taxToPayBy } from '../beyanname/declarations.ts';
import { correctedReturns } from '../beyanname/late-returns.ts';
import {
  dutiesOnSlips,
  EXPECTED_DUTY_SPREAD,
  expectedDuties,
  fixedDutiesOnSlips,
  surchargesOn,
} from '../beyanname/slip-duties.ts';
import type { ReturnName } from './asked-deadlines.ts';
import type { listSentCalendarReturns } from './office.ts';

/** What a slip asks for, or is left of it: the tax, and each sum that stamp duties may add. */
export interface AskedSlip {
  minor: number;
  duties: readonly number[];
  /** The stamp duties of its year aren't known yet. */
  areExpected?: boolean;
  /** At most so much is asked for the wages beside them. */
  wagesMinor?: number;
}

/** The stamp duty of each slip where some or all of them ask for just so much beyond their taxes. */
export function dutiesAmong(
  [slip, ...others]: readonly AskedSlip[],
  overMinor: number,
): readonly number[] | undefined {
  if (!slip || overMinor < 0) return overMinor === 0 ? [] : undefined;
  for (const dutyMinor of [0, ...slip.duties]) {
    const rest = dutiesAmong(others, overMinor - dutyMinor);
    if (rest) return [dutyMinor, ...rest];
  }
  return undefined;
}

/** What is paid at a counter or by transfer is rounded up to whole liras, or to a few of them. */
const FEW_LIRAS = [1_00, 5_00, 10_00] as const;
const ROUNDED_TO = [...FEW_LIRAS, 50_00, 100_00] as const;

const isRoundedUp = (askedMinor: number, paidMinor: number, units: readonly number[]): boolean =>
  paidMinor > askedMinor && units.some((unit) => Math.ceil(askedMinor / unit) * unit === paidMinor);

/** All that slips may ask for together. */
const sumsOfSlips = (slips: readonly AskedSlip[]): number[] =>
  slips.reduce(
    (before, { minor, duties }) =>
      before.flatMap((sum) => [0, ...duties].map((dutyMinor) => sum + minor + dutyMinor)),
    [0],
  );

/** Whether so much is what slips ask for together, rounded up. */
export const areRoundedUp = (slips: readonly AskedSlip[], amountMinor: number): boolean =>
  amountMinor % ROUNDED_TO[0] === 0 &&
  sumsOfSlips(slips).some((sum) => isRoundedUp(sum, amountMinor, ROUNDED_TO));

export const areRoundedDown = (slips: readonly AskedSlip[], amountMinor: number): boolean =>
  sumsOfSlips(slips).some((sum) =>
    ROUNDED_TO.some((unit) => sum > amountMinor && Math.floor(sum / unit) * unit === amountMinor),
  );

/** Whether so much is near what slips ask for together with their stamp duties, which aren't known yet. */
export function areNearExpected(slips: readonly AskedSlip[], amountMinor: number): boolean {
  if (!slips.length || !slips.every(({ areExpected }) => areExpected)) return false;
  const overMinor = amountMinor - slips.reduce((sum, { minor }) => sum + minor, 0);
  const sums = slips.reduce(
    (before, { duties }) => before.flatMap((sum) => duties.map((one) => sum + one)),
    [0],
  );
  return sums.some((sum) => sum > 0 && Math.abs(overMinor - sum) <= sum * EXPECTED_DUTY_SPREAD);
}

type SurchargesOn = ReturnType<typeof surchargesOn>;

interface PaidTogether {
  day: string;
  surcharges: SurchargesOn;
}

/**
 * What of a payment is each slip's where it holds all stamp duties, of which nobody knows that of the wages, and the surcharge of
 * those whose last day has passed.
 */
export function sharesWithWages(
  slips: readonly (AskedSlip & { dueDate?: string })[],
  amountMinor: number,
  { day, surcharges }: PaidTogether,
): readonly number[] | undefined {
  const spans = slips.map(({ minor, duties, areExpected, wagesMinor = 0, dueDate }) => {
    const isLate = dueDate !== undefined && dueDate < day;
    const surchargeOn = (lateMinor: number) => (isLate ? surcharges.owed(dueDate, lateMinor, day) : 0);
    const [dutyMinor = 0] = duties;
    const ownMinor = minor + Math.floor(dutyMinor * (areExpected ? 1 - EXPECTED_DUTY_SPREAD : 1));
    const slipMinor = minor + Math.max(0, ...duties) + wagesMinor;
    return {
      wagesMinor,
      leastMinor: ownMinor + surchargeOn(minor),
      mostMinor: slipMinor + surchargeOn(slipMinor),
      usualMinor: minor + dutyMinor + surchargeOn(minor + dutyMinor),
    };
  });
  const sumOf = (minors: readonly number[]) => minors.reduce((sum, minor) => sum + minor, 0);
  const wagesMinor = sumOf(spans.map((span) => span.wagesMinor));
  const leastMinor = sumOf(spans.map((span) => span.leastMinor));
  const mostMinor = sumOf(spans.map((span) => span.mostMinor));
  if (!wagesMinor || amountMinor < leastMinor || amountMinor > mostMinor) return undefined;
  // The withheld taxes have what the others leave.
  let restMinor = amountMinor - sumOf(spans.map((span) => span.usualMinor));
  let restWages = wagesMinor;
  return spans.map((span) => {
    const partMinor = span.wagesMinor ? Math.round((restMinor * span.wagesMinor) / restWages) : 0;
    restMinor -= partMinor;
    restWages -= span.wagesMinor;
    return span.usualMinor + partMinor;
  });
}

interface PaidOn {
  dueDate: string;
  day: string;
  surcharges: SurchargesOn;
}

/** What is paid of a slip after its last day: with the surcharge on the tax alone, or on its duties as well, or without it. */
const lateSums = ({ minor, duties }: AskedSlip, { dueDate, day, surcharges }: PaidOn): number[] =>
  minor <= 0 || day <= dueDate
    ? []
    : [0, ...duties].flatMap((dutyMinor) =>
        [minor, minor + dutyMinor].flatMap((lateMinor) =>
          [0, surcharges.owed(dueDate, lateMinor, day), surcharges.most(dueDate, lateMinor, day)].map(
            (surchargeMinor) => minor + dutyMinor + surchargeMinor,
          ),
        ),
      );

/** All that a slip asks for after its last day, with its stamp duty and the surcharge or as it was written in time. */
const wholeLateSums = ({ minor, duties }: AskedSlip, { dueDate, day, surcharges }: PaidOn): number[] =>
  minor <= 0 || day <= dueDate
    ? []
    : (duties.length ? duties : [0]).flatMap((dutyMinor) =>
        [0, minor, minor + dutyMinor].map(
          (lateMinor) => minor + dutyMinor + surcharges.owed(dueDate, lateMinor, day),
        ),
      );

/** With the surcharge until its day, and about the stamp duty that is expected of a year. */
const isNearLate = (
  { minor, duties, areExpected }: AskedSlip,
  amountMinor: number,
  { dueDate, day, surcharges }: PaidOn,
): boolean =>
  areExpected === true &&
  minor > 0 &&
  day > dueDate &&
  duties.some((dutyMinor) => {
    const slipMinor = minor + Math.ceil(dutyMinor * (1 + EXPECTED_DUTY_SPREAD));
    const leastMinor = minor + Math.floor(dutyMinor * (1 - EXPECTED_DUTY_SPREAD));
    return (
      leastMinor + surcharges.owed(dueDate, minor, day) <= amountMinor &&
      amountMinor <= slipMinor + surcharges.owed(dueDate, slipMinor, day)
    );
  });

export const isPaidLate = (slip: AskedSlip, amountMinor: number, on: PaidOn): boolean =>
  (amountMinor >= slip.minor && lateSums(slip, on).some((sum) => Math.abs(sum - amountMinor) <= 1)) ||
  isNearLate(slip, amountMinor, on);

/** The same with the duty of the wages, of which only the range is known. */
export const isPaidLateWithWages = (slip: AskedSlip, amountMinor: number, on: PaidOn): boolean =>
  sharesWithWages([{ ...slip, dueDate: on.dueDate }], amountMinor, on) !== undefined;

/**
 * Of a vehicle's tax, which is in whole liras, any sum is near that of some late tax: only the next few liras tell, or the next fifty
 * or hundred above all that the slip asks for by its day.
 */
export const isRoundedUpLate = (slip: AskedSlip, amountMinor: number, on: PaidOn): boolean =>
  lateSums(slip, on).some((sum) => isRoundedUp(sum, amountMinor, FEW_LIRAS)) ||
  wholeLateSums(slip, on).some((sum) => isRoundedUp(sum, amountMinor, ROUNDED_TO));

export interface DueSlip extends AskedSlip {
  dueDate: string | undefined;
}

/** What is paid together is just as much, or so much rounded up to a few liras. */
type HowPaid = 'just' | 'rounded';

/**
 * What each of several slips gets of a payment for all of them: with or without its stamp duties, and once its last day has passed
 * with the surcharge or without it.
 */
export function sharesTogether(
  slips: readonly DueSlip[],
  amountMinor: number,
  { day, surcharges }: { day: string; surcharges: SurchargesOn },
  how: HowPaid = 'just',
): readonly number[] | undefined {
  const isLate = ({ dueDate }: DueSlip) => dueDate !== undefined && dueDate < day;
  const sumOf = (shares: readonly number[]) => shares.reduce((sum, minor) => sum + minor, 0);
  const mostOf = ({ minor, duties, dueDate }: DueSlip) => {
    const slipMinor = minor + Math.max(0, ...duties);
    return slipMinor + (dueDate ? surcharges.most(dueDate, slipMinor, day) : 0) + Math.max(...FEW_LIRAS);
  };
  const leastMinor = sumOf(slips.map(({ minor }) => minor)) - slips.length;
  if (amountMinor < leastMinor || amountMinor > sumOf(slips.map(mostOf))) return undefined;
  const isPaid = (sumMinor: number, mayBeOff: boolean) =>
    how === 'rounded'
      ? isRoundedUp(sumMinor, amountMinor, FEW_LIRAS)
      : // Each surcharge is rounded.
        Math.abs(sumMinor - amountMinor) <= (mayBeOff ? slips.length : 0);
  const late = how === 'rounded' ? [surcharges.owed] : [surcharges.owed, surcharges.most];
  const surchargeRules = slips.some(isLate) ? [null, ...late] : [null];
  // All of a slip bear the surcharge, or the taxes alone.
  for (const surchargeOf of surchargeRules)
    for (const isOnDuties of surchargeOf ? [true, false] : [true]) {
      const sharesOf = ({ minor, duties, dueDate }: DueSlip) =>
        [0, ...duties].map((dutyMinor) => {
          const lateMinor = isOnDuties ? minor + dutyMinor : minor;
          const isBorne = surchargeOf && dueDate !== undefined && dueDate < day;
          return minor + dutyMinor + (isBorne ? surchargeOf(dueDate, lateMinor, day) : 0);
        });
      const paid = slips
        .reduce<number[][]>(
          (before, slip) => before.flatMap((some) => sharesOf(slip).map((one) => [...some, one])),
          [[]],
        )
        .find((some) => isPaid(sumOf(some), surchargeOf !== null));
      if (paid) return paid;
    }
  return undefined;
}

/** Nobody takes what was paid later than this for a tax that it doesn't name. */
const MONTHS_LATE = 12;
/** No surcharge of these months comes to more than the tax. */
const MOST_WITH_SURCHARGE = 2;

interface AskedSums {
  /**
   * Whether just so much is what the returns of a company ask for, alone or together with others of the same month, each as the
   * tax or with its stamp duties, before and after a correction, or late with their surcharges: only then a movement that names
   * nothing may have paid a tax.
   */
  isAsked: (companyId: string, amountMinor: number, day: string) => boolean;
  /** Whether so much may be that with the stamp duty of the wages, on the days on which it is paid. */
  isWithWages: (companyId: string, amountMinor: number, day: string) => boolean;
  /** Whether so much is all that slips ask for, rounded up, on the days on which they are paid. */
  isRounded: (companyId: string, amountMinor: number, day: string) => boolean;
  /** Whether both sums are the same slip's: who notes the tax alone, or rounds it, has paid it with its stamp duties. */
  areOneSlips: (companyId: string, amounts: readonly number[], day: string) => boolean;
}

export function askedSums(
  db: Db,
  companyIds: readonly string[],
  years: readonly string[],
  sent: readonly ReturnType<typeof listSentCalendarReturns>[number][],
  dueDateOf: (name: ReturnName) => string | undefined,
): AskedSums {
  const filed = listFiledReturns(db, years, companyIds);
  const taxes = taxToPayBy(
    db,
    filed.map(({ id }) => id),
  );
  const dutiesOf = fixedDutiesOnSlips(db);
  const areExpectedOn = expectedDuties(db);
  const mostDutiesOf = dutiesOnSlips(db);
  const asked = [
    ...filed.flatMap(({ id, ...name }) => {
      const { companyId, kind, otherTax, periodLabel } = name;
      const tax = taxes.get(id);
      const months = monthsOfPeriod(periodLabel);
      const [after = '', last = after] = [months.at(0), months.at(-1)];
      const dueDate = dueDateOf({
        ...name,
        periodLabel: periodsOfReturn(kind, periodLabel).at(-1) ?? periodLabel,
      });
      const slips = (tax?.replacesId ? correctedReturns(db, id) : [])
        .map((row) => ({ filedAt: row.filedAt, minor: storedTotals(row).odenecekMinor ?? 0 }))
        .reverse()
        .concat({ filedAt: name.filedAt, minor: tax?.taxMinor ?? 0 });
      return slips.flatMap(({ filedAt, minor }, at) => {
        const duties = filedAt ? dutiesOf({ kind, otherTax }, filedAt) : [];
        const mostMinor = kind === 'muhtasar' && tax && filedAt ? mostDutiesOf(tax, filedAt) : 0;
        const addedMinor = minor - (slips[at - 1]?.minor ?? minor);
        // Without a tax a return's slip asks for its stamp duty.
        const [dutyMinor = 0] = minor || slips.length > 1 ? [] : duties;
        return [minor || dutyMinor, addedMinor].flatMap((askedMinor) =>
          askedMinor > 0
            ? {
                companyId,
                kind: otherTax ? null : kind,
                month: filedAt?.slice(0, 7),
                after,
                last,
                minor: askedMinor,
                duties: dutyMinor ? [] : duties,
                wagesMinor: Math.max(0, mostMinor - Math.max(0, ...duties)),
                dueDate,
                filedAt,
                areExpected: filedAt !== null && areExpectedOn(filedAt),
              }
            : [],
        );
      });
    }),
    ...sent.flatMap(({ companyId, sentOn, accrualMinor }) => {
      const month = sentOn?.slice(0, 7);
      const after = month ? addMonths(month, -1) : '';
      return accrualMinor
        ? {
            companyId,
            kind: null,
            month,
            after,
            last: after,
            minor: accrualMinor,
            duties: [],
            wagesMinor: 0,
            dueDate: undefined,
            filedAt: sentOn,
          }
        : [];
    }),
  ];
  // Who forgot a month pays it with the next one of the same tax.
  const byMonth = new Map<string, (typeof asked)[number]>(
    asked.flatMap((one) => (one.kind ? [[`${one.companyId} ${one.kind} ${one.after}`, one] as const] : [])),
  );
  const withNext = asked.flatMap((one) => {
    const next = byMonth.get(`${one.companyId} ${one.kind} ${addMonths(one.last, 1)}`);
    return next ? [[one, next]] : [];
  });
  const filedTogether = Map.groupBy(asked, ({ companyId, month }) => `${companyId} ${month}`).values();
  const selections = Map.groupBy(
    [...filedTogether, ...withNext].flatMap((together) => {
      const bySum = selectionsBySum(together.map((one) => ({ ...one, amountMinor: BigInt(one.minor) })));
      // A year's income tax is paid in two halves.
      const halves = together.flatMap((one) =>
        [Math.ceil(one.minor / 2), Math.floor(one.minor / 2)].map((minor) => ({ minor, slips: [one] })),
      );
      return [...Array.from(bySum, ([sum, slips]) => ({ minor: Number(sum), slips })), ...halves].flatMap(
        ({ minor, slips }) => {
          const [first] = slips;
          const mostMinor = slips.reduce((sum, { duties }) => sum + Math.max(0, ...duties), minor);
          return first ? { companyId: first.companyId, minor, mostMinor, slips } : [];
        },
      );
    }),
    ({ companyId }) => companyId,
  );
  const surcharges = surchargesOn(db);
  const slipsBy = Map.groupBy(asked, ({ companyId }) => companyId);
  const mayBePaid = ({ after, last }: (typeof asked)[number], day: string) =>
    after < monthOf(day) && monthOf(day) <= addMonths(last, MONTHS_LATE);
  const isOnItsDays = ({ filedAt, dueDate }: (typeof asked)[number], on: string) =>
    Boolean(filedAt && dueDate && filedAt <= on && on <= dueDate);
  type Selection = NonNullable<ReturnType<(typeof selections)['get']>>[number];
  const isWhole = ({ minor, mostMinor, slips }: Selection, amountMinor: number, day: string) =>
    minor <= amountMinor &&
    amountMinor <= mostMinor * MOST_WITH_SURCHARGE &&
    slips.every((slip) => mayBePaid(slip, day)) &&
    (dutiesAmong(slips, amountMinor - minor) !== undefined ||
      areRoundedUp(slips, amountMinor) ||
      (slips.every((slip) => isOnItsDays(slip, day)) && areNearExpected(slips, amountMinor)));
  return {
    isAsked: (companyId, amountMinor, day) =>
      (selections.get(companyId) ?? []).some(
        (selection) =>
          isWhole(selection, amountMinor, day) ||
          (selection.slips.length > 1 &&
            selection.slips.every((slip) => mayBePaid(slip, day)) &&
            selection.minor <= amountMinor &&
            amountMinor <= selection.mostMinor * MOST_WITH_SURCHARGE &&
            sharesTogether(selection.slips, amountMinor, { day, surcharges }) !== undefined),
      ) ||
      (slipsBy.get(companyId) ?? []).some(
        (slip) =>
          slip.dueDate !== undefined &&
          mayBePaid(slip, day) &&
          isPaidLate(slip, amountMinor, { dueDate: slip.dueDate, day, surcharges }),
      ),
    isWithWages: (companyId, amountMinor, day) =>
      (selections.get(companyId) ?? []).some(
        ({ slips }) =>
          slips.every((slip) => isOnItsDays(slip, day)) &&
          sharesWithWages(slips, amountMinor, { day, surcharges }) !== undefined,
      ),
    isRounded: (companyId, amountMinor, day) =>
      (selections.get(companyId) ?? []).some(
        ({ slips }) =>
          slips.every((slip) => isOnItsDays(slip, day)) &&
          areRoundedUp(
            slips.map(({ minor, duties: [dutyMinor = 0] }) => ({ minor: minor + dutyMinor, duties: [] })),
            amountMinor,
          ),
      ),
    areOneSlips: (companyId, amounts, day) =>
      (selections.get(companyId) ?? []).some((selection) =>
        amounts.every((amountMinor) => isWhole(selection, amountMinor, day)),
      ),
  };
}
