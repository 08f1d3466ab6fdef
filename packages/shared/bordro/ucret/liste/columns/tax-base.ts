// What a staff list tells of the income-tax base that somebody had before the month.
import type { Row } from '../../../../sheets/sheet.ts';
import { FOLDED_MONTH_NAMES } from '../../../../text/dates.ts';
import { type Amount, minorIn, type StaffTable } from './table.ts';
import { deductionsOf, namesDisabilityDiscount } from './withheld.ts';

const FULL_MONTH = 30;

type Kind =
  /** Of the months before. */
  | 'before'
  | 'month'
  /** With this month's, or without it. */
  | 'through'
  /** As our own table of the month before has it. */
  | 'monthEnd';

const OTHER_BASE = /\b(sgk|sgdp|prim|pek|spek|issizlik|damga|asgari|istisna|indirim)\b/;

function kindOf(heading: string): Kind | null {
  if (OTHER_BASE.test(heading)) return null;
  if (!/\bmatrah\b/.test(heading) && !/^(devreden )?(gelir )?(vergi )?kumulatif$/.test(heading)) return null;
  if (/\bdevreden\b|\bay basi$|\bdonem basi\b|\b(bu )?ay haric$/.test(heading)) return 'before';
  if (/\bay sonu\b/.test(heading)) return 'monthEnd';
  if (/\b(kumulatif|toplam|yillik)\b/.test(heading)) return 'through';
  return /^((bu|cari) )?((ay|donem) )?(gelir )?(vergi )?matrah$/.test(heading) ? 'month' : null;
}

/** The month that a base is named for: another year's is none of this one's. */
export function monthOfBase(heading: string): number | null {
  const named = FOLDED_MONTH_NAMES.findLastIndex((name) => heading.split(' ').includes(name));
  return named < 0 ? null : named + 1;
}
function kindIn(heading: string, period: string): Kind | null {
  const month = monthOfBase(heading);
  const own = Number(period.slice(5));
  if (/\b20\d\d\b/.test(heading) && !heading.includes(period.slice(0, 4))) return null;
  if (month !== null && month > own) return null;
  const kind = kindOf(heading);
  // "Ocak-Haziran Matrahı"
  const isSinceJanuary = /^(.* )?ocak (.* )?matrah$/.test(heading) && month !== null && month > 1;
  if (isSinceJanuary && !kind) return month < own ? 'before' : 'through';
  return month !== null && month < own && kind === 'through' ? 'before' : kind;
}

export const namesTaxBase = (heading: string): boolean => kindOf(heading) !== null;

export const namesBaseBefore = (heading: string): boolean => kindOf(heading) === 'before';

/**
 * In January a cumulative base is the month's own: so it is read as one, which tells who draws a pension or is disabled.
 * Beside last year's hardly anybody's wage would be as much.
 */
export function withJanuarysBase(
  headings: readonly string[],
  rows: readonly Row[],
  period: string,
  isGross: (heading: string) => boolean,
): readonly string[] {
  if (!period.endsWith('-01') || monthBaseColumns(headings).length) return headings;
  const column = headings.findIndex((heading) => kindIn(heading, period) === 'through');
  const filled = rows.filter((row) => minorIn(row[column]) > 0);
  const isWithinPay = (row: Row) =>
    headings.some((heading, at) => isGross(heading) && minorIn(row[at]) >= minorIn(row[column]));
  return filled.filter(isWithinPay).length * 2 > filled.length ? headings.with(column, 'matrah') : headings;
}

export const monthBaseColumns = (headings: readonly string[]): number[] =>
  headings.flatMap((heading, column) => (kindOf(heading) === 'month' ? [column] : []));

/** What the list deducts from somebody's tax base besides his premiums: as a column has it, or as his base shows. */
export function discountsOf(
  table: StaffTable,
  gross: Amount,
  bonuses: readonly number[],
): ReadonlyMap<Row, readonly number[]> {
  const { headings, staff } = table;
  const named = headings.findIndex(namesDisabilityDiscount);
  if (named >= 0) return new Map(staff.map(({ row }, place) => [row, [table.amounts(named)(place)]]));
  const bases = monthBaseColumns(headings).map((column) => table.amounts(column));
  const deductions = deductionsOf(table, gross, bonuses);
  return new Map(
    staff.map(({ row }, place) => {
      const left = bases.flatMap((base) =>
        deductions.flatMap((deducted) =>
          deducted(place) > 0 ? gross(place) - deducted(place) - base(place) : [],
        ),
      );
      // Premiums that the list doesn't have, or only in part, may be as much as a discount.
      return [row, left.some((amount) => Math.abs(amount) <= 2) ? [] : left];
    }),
  );
}

export interface BaseBefore {
  column: number;
  /** This month's own, which the column holds, too: under a heading, or as it follows from the pay. */
  less: number | ((row: Row) => number) | null;
  /** What the column is only likely to hold: the base before, or this month's, too, which `beside` it has a column. */
  assumed: 'before' | 'through' | 'beside' | null;
  isMonthEnd: boolean;
}

/** gross − premiums = the month's base of at least one; whoever is disabled or above the ceiling has another. */
const isMonthsOwn = ({ staff }: StaffTable, base: Amount, gross: Amount, deductions: readonly Amount[]) =>
  staff.every((_, place) => !(base(place) > gross(place))) &&
  deductions.some((deducted) =>
    staff.some(
      (_, place) => deducted(place) > 0 && Math.abs(gross(place) - deducted(place) - base(place)) <= 2,
    ),
  );

/**
 * This month's own within a cumulative base, where somebody shows that it is in there: whoever came within the month had
 * no base before it, and whoever has earned the same since January has as many months' as there were.
 */
function ownWithin(
  { staff }: StaffTable,
  base: Amount,
  gross: Amount,
  deductions: readonly Amount[],
  months: number,
): Pick<BaseBefore, 'less' | 'assumed'> | null {
  const ownBy = deductions.map(
    (deducted): Amount =>
      (place) =>
        gross(place) - deducted(place),
  );
  const told = [...staff.keys()].filter((place) => base(place) > 0);
  const ofNew = told.filter((place) => staff[place]?.isNew);
  const isShownByNew = (own: Amount) =>
    ofNew.length > 0 && ofNew.every((place) => Math.abs(own(place) - base(place)) <= 2);
  // A part of this month may come to the others' share of it: 27 days in October.
  const ofWhole = told.filter((place) => (staff[place]?.days ?? FULL_MONTH) >= FULL_MONTH);
  const isRepeated = (own: Amount) =>
    ofWhole.some((place) => Math.abs(own(place) * months - base(place)) <= months);
  const sure = ownBy.find(isShownByNew);
  const own = sure ?? ownBy.find(isRepeated);
  if (!own) return null;
  const places = new Map(staff.map(({ row }, place) => [row, place]));
  // A bonus of one month's wage would come to the same.
  return { less: (row) => own(places.get(row) ?? -1) || 0, assumed: sure ? null : 'through' };
}

/** `gross` is the month's, from which this month's base differs by the premiums. */
export function readBaseBefore(
  table: StaffTable,
  gross: Amount,
  bonuses: readonly number[],
  period: string,
): BaseBefore | null {
  const { headings, staff } = table;
  const bases = headings.flatMap((heading, column) => {
    const kind = kindIn(heading, period);
    const amount = table.amounts(column);
    // Under "Matrah" alone may stand that of the premiums.
    const isPremiums = kind === 'month' && table.agree(amount, gross, (place) => amount(place) > 0);
    return kind && !isPremiums ? [{ column, kind, amount }] : [];
  });
  // Each employer taxes his own wages (GVK md. 86/1-b).
  const ofOwn = bases.filter(({ column }) => !/\bisveren/.test(headings[column] ?? ''));
  const columns = ofOwn.length ? ofOwn : bases;
  const found = { less: null, assumed: null, isMonthEnd: false };

  // before + this month's = cumulative
  for (const sum of columns)
    for (const month of columns)
      for (const before of columns) {
        if (new Set([sum, month, before]).size < 3 || month.kind === 'before' || before.kind === 'month')
          continue;
        const added: Amount = (place) => month.amount(place) + before.amount(place);
        const tells = (place: number) => month.amount(place) > 0 && before.amount(place) > 0;
        const isMonths = staff.every((_, place) => !(month.amount(place) > gross(place)));
        if (isMonths && table.agree(added, sum.amount, tells)) return { ...found, column: before.column };
      }

  const of = (kind: Kind) => columns.find((one) => one.kind === kind);
  // Beside the tax's, "Devreden Matrah" may be that of the premiums.
  const before =
    columns.find(
      ({ column, kind }) => kind === 'before' && /\b(kumulatif|vergi)\b/.test(headings[column] ?? ''),
    ) ?? of('before');
  if (before) return { ...found, column: before.column };
  const through = of('through') ?? of('monthEnd');
  if (!through) return null;
  const deductions = deductionsOf(table, gross, bonuses);
  // In the year's first month the cumulative base is the month's own; later the month before may have had the same.
  const isFirst = period.endsWith('-01') && isMonthsOwn(table, through.amount, gross, deductions);
  const month = of('month') ?? (isFirst ? through : undefined);
  const own =
    month || through.kind !== 'through'
      ? null
      : ownWithin(table, through.amount, gross, deductions, Number(period.slice(5)));
  if (own) return { ...found, ...own, column: through.column };
  const isThrough = month && staff.every((_, place) => !(through.amount(place) < month.amount(place)));
  // Whoever came within the month shows it: his base before it was none.
  const isShown = staff.some(
    (_, place) => month && month.amount(place) > 0 && month.amount(place) === through.amount(place),
  );
  const likely = month ? isThrough && !isShown && 'beside' : table.some(through.amount) && 'before';
  return {
    column: through.column,
    less: isThrough ? month.column : null,
    assumed: (through.kind === 'through' && likely) || null,
    isMonthEnd: !month && through.kind === 'monthEnd',
  };
}

export function lessThisMonth(base: number, row: Row, less: BaseBefore['less']): number {
  if (less === null) return base;
  return Math.max(base - (typeof less === 'function' ? less(row) : minorIn(row[less]) || 0), 0);
}
