// Which columns of a staff list pay something on top of the wage, and how much.
import { defined } from '../../../../money/defined.ts';
import {
  EXTRA_KINDS,
  type Extra,
  extraIn,
  HOURS_OF_MONTH,
  isHours,
  LESSONS,
  MOST_OVERTIME,
  mayBeCount,
  NAMED_BONUS,
  NO_AMOUNT,
  namesExtra,
  OVERTIME,
  payOfExtra,
  WAGES_IN_TOTAL,
} from './extras.ts';
import { type Amount, type StaffTable, sumOf } from './table.ts';
import { isWithheld } from './withheld.ts';

/** With the month's own work. */
const MOST_WORKED = HOURS_OF_MONTH.value * 100 + MOST_OVERTIME;
/** Where the heading speaks of pay. */
const MOST_CALLED_PAY = 100_00;
const PAY = /\b(ucret|tutar|odeme)\b/;
/** Per cent. */
const OVERTIME_SURCHARGE = defined(50, '4857 md. 41: fazla çalışma yüzde elli zamlı ödenir.', '2003-06-10');
const COUNTS_LESSONS = /\bders( saat)?$/;
const HOLDS_OTHERS = /\btoplam\b|^(ek|diger) |^prim ikramiye$/;
/** "Yol Yardımı", "Kasa Tazminatı", "Ücret Farkı": only the list's sums tell which of them are wages, and which stand in the gross. */
const ALLOWANCE =
  /^(?!.*\b(kidem|ihbar)\b.*\btaz).+ (yardim\w*|taz|tazminat\w*|zammi?|odenek|odenegi|parasi)$|^(sosyal yardim\w*|yan odeme)$|\b(ucret|maas|zam|ay|donem) fark(i|lari)$/;
const MOST_ALLOWANCES = 4;

const holdsMoney = (table: StaffTable, column: number): boolean =>
  table.places.some((place) => !mayBeCount(table.amounts(column)(place) || 0));

const columnsNamed = (table: StaffTable, isNamed: (heading: string) => boolean): Extra[] =>
  table
    .filled()
    .filter((column) => isNamed(table.heading(column)))
    .map(extraIn);

export const readAllowances = (table: StaffTable): Extra[] =>
  columnsNamed(table, (heading) => ALLOWANCE.test(heading)).slice(0, MOST_ALLOWANCES);

/** Under any other name than those: only sums that come out to the kuruş with them show that they are wages. */
export const readOtherPayments = (table: StaffTable, mayBePaid: (heading: string) => boolean): Extra[] =>
  columnsNamed(
    table,
    (heading) =>
      mayBePaid(heading) && !ALLOWANCE.test(heading) && !namesExtra(heading) && !NO_AMOUNT.test(heading),
  )
    .filter(({ column }) => holdsMoney(table, column))
    .slice(0, MOST_ALLOWANCES);

export const readWagesInTotal = (table: StaffTable): Extra[] =>
  columnsNamed(table, (heading) => WAGES_IN_TOTAL.test(heading)).slice(0, MOST_ALLOWANCES);

/** The columns that count, and what they pay. `wages` are months' wages, `gross` the columns that may hold them. */
export function readExtras(table: StaffTable, wages: readonly number[], gross: readonly Amount[]) {
  const paid = (extras: readonly Extra[]): Amount =>
    sumOf(
      extras.map((extra): Amount => {
        const amount = table.amounts(extra.column);
        return (place) => payOfExtra(extra, amount(place), wages[place] ?? 0);
      }),
    );
  const found = withoutParts(table, overtimeIn(table, wages), paid);
  for (const column of bonusesNamed(table.headings)) {
    // "Prim" may be a premium, taken of the gross or of all that is paid.
    const bases = gross.flatMap((base) => [base, sumOf([base, paid(found)])]);
    const isPremium = /(^| )prim$/.test(table.heading(column)) && isWithheld(table, column, bases);
    if (holdsMoney(table, column) && !isPremium) found.push(extraIn(column));
  }
  found.push(...lessonsIn(table, wages));
  const whole = found.map((extra) => ({ ...extra, parts: heldIn(table, extra.column) }));
  const held = whole.flatMap(({ parts }) => parts);
  const apart = whole.filter(({ column }) => !held.includes(column));
  return { extras: withoutParts(table, apart, paid), paid };
}

/** Of each kind the surest heading counts, of those with a name each. */
function bonusesNamed(headings: readonly string[]): number[] {
  const under = (isNamed: (heading: string) => boolean) =>
    headings.flatMap((heading, column) => (isNamed(heading) ? [column] : []));
  const kinds = EXTRA_KINDS.map((names) => names.find((name) => headings.includes(name)));
  const isWithin = kinds.includes('prim ikramiye');
  return [
    ...kinds
      .filter((kind) => kind && !(kind === 'ikramiye' && isWithin))
      .flatMap((kind) => under((heading) => heading === kind)),
    ...under((heading) => NAMED_BONUS.test(heading)),
  ];
}

/** A column that holds the others' sum stands for them. */
function withoutParts(
  table: StaffTable,
  extras: readonly Extra[],
  paid: (extras: readonly Extra[]) => Amount,
): Extra[] {
  // Two bonuses of their own may be the same for everybody.
  const names = extras.map(({ column }) => table.heading(column));
  const areOvertime = names.every((name) => OVERTIME.test(name));
  const total = extras.find((extra, at) => {
    const [name = '', own] = [names[at], paid([extra])];
    const mayHold = HOLDS_OTHERS.test(name) || (areOvertime && !/\d/.test(name));
    return mayHold && table.agree(sumOf([own, own]), paid(extras), (place) => own(place) > 0);
  });
  return total && extras.length > 1 ? [total] : [...extras];
}

/** "Toplam Ek Ödeme" holds those of the columns before it that add up to it, whatever they are. */
function heldIn(table: StaffTable, column: number): number[] {
  if (!/\btoplam\b/.test(table.heading(column))) return [];
  const total = table.amounts(column);
  const before = Array.from({ length: column }, (_, at) => column - 1 - at);
  const count = before.findIndex(
    (_, at) =>
      at > 0 && table.agree(table.sumIn(before.slice(0, at + 1)), total, (place) => total(place) > 0),
  );
  return before.slice(0, count + 1);
}

const mostIn = (table: StaffTable, column: number): number =>
  Math.max(...table.places.map((place) => table.amounts(column)(place) || 0));

/** "FM %100", or "FM 1,5" and "FM 2" for what an hour is paid of its wage. */
function surchargeOf(heading: string): number {
  const [, whole = '0', tenths = '0'] = /\D ([1-3])(?: (\d))?$/.exec(heading) ?? [];
  const times = Number(`${whole}.${tenths}`);
  return times > 1 ? (times - 1) * 100 : Number(/\d\d+/.exec(heading)?.[0] ?? OVERTIME_SURCHARGE.value);
}

/** Overtime by its pay, or by its hours where no column has that. */
function overtimeIn(table: StaffTable, wages: readonly number[]): Extra[] {
  const areHours = (extra: Extra) => {
    const amount = table.amounts(extra.column);
    return table.places.every((place) => !amount(place) || isHours(extra, amount(place), wages[place] ?? 0));
  };
  /** Nobody works so many hours: whoever has little there was paid for a part of one. */
  const isPay = (extra: Extra) => {
    // The month's own work is everybody's.
    const mayBeOwnWork =
      areHours(extra) && table.places.every((place) => table.amounts(extra.column)(place) > 0);
    const ofHours = mayBeOwnWork ? MOST_WORKED : MOST_OVERTIME;
    const most = PAY.test(table.heading(extra.column)) ? MOST_CALLED_PAY : ofHours;
    return !extra.inHours && mostIn(table, extra.column) > most;
  };
  const overtime = columnsNamed(table, (heading) => OVERTIME.test(heading))
    .map(({ column }): Extra => {
      const heading = table.heading(column);
      const hourShare = (1 + surchargeOf(heading) / 100) / HOURS_OF_MONTH.value;
      return { column, hourShare, inHours: /\b(saat|sure)\b/.test(heading) };
    })
    // So many hours are those of the month's own work.
    .filter((extra) => !areHours(extra) || mostIn(table, extra.column) <= MOST_OVERTIME || isPay(extra));
  const hours = overtime.filter((extra) => areHours(extra) && !isPay(extra));
  /** Beside them may stand what one of them is paid. */
  const isRate = ({ column, hourShare }: Extra) =>
    hours.length > 0 &&
    table.places.every((place) => {
      const amount = table.amounts(column)(place);
      return !amount || Math.abs(amount - (wages[place] ?? 0) * (hourShare ?? 0)) <= 100;
    });
  const pay = overtime.filter((extra) => !hours.includes(extra) && !isRate(extra));
  return pay.length ? pay.map((extra) => (isPay(extra) ? { ...extra, hourShare: null } : extra)) : hours;
}

function lessonsIn(table: StaffTable, wages: readonly number[]): Extra[] {
  const counts = table.headings.flatMap((heading, column) =>
    COUNTS_LESSONS.test(heading) && mostIn(table, column) <= MOST_OVERTIME ? [table.amounts(column)] : [],
  );
  /** For so many lessons it would be less than half of what the wage pays for an hour. */
  const isOfOneLesson = (amount: Amount) =>
    counts.some((count) =>
      table.places.some(
        (place) =>
          amount(place) > 0 &&
          amount(place) * 2 * HOURS_OF_MONTH.value < (count(place) / 100) * (wages[place] ?? 0),
      ),
    );
  return columnsNamed(table, (heading) => LESSONS.test(heading)).filter(
    ({ column }) => mostIn(table, column) > MOST_OVERTIME && !isOfOneLesson(table.amounts(column)),
  );
}
