// Cells of a staff list that hold more or less than the payroll takes them for, as it must read them.
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, isEmptyRow, type Row } from '../../../../sheets/sheet.ts';
import { namesExtra } from '../columns/extras.ts';
import { namesIndemnity, namesNoWage } from '../columns/headings.ts';
import type { Layout } from '../columns/layout.ts';
import { minorIn } from '../columns/table.ts';
import { namesDeduction } from '../columns/withheld.ts';
import { kindOfGross } from '../earnings/gross-headings.ts';
import { FULL_MONTH, partOf } from '../earnings/part-of-month.ts';
import { REMARKED_DAYS } from '../person/remarks.ts';
import { isPersonal } from '../person/surname.ts';

const SHORTEST_MONTH = 28;
const LONGEST_MONTH = 31;

/** Days of rest that are paid, too, beside the days of work. */
const PAID_REST =
  /^((h|hafta|genel|resmi|ulusal bayram|bayram)( genel)? tatili?|ubgt|((yillik|ucretli|mazeret) )+izin(li)?)( gun)?$/;

const RESEARCH_DAYS = /^(ar ge|arge|tasarim|teknokent|tgb|0?5746|0?4691)( merkezi?)? gun$/;

const OF_WORK = /\b(calis\w*|is gun\w*|fiili)\b/;
const WORKDAYS = /^((ayin|aylik|toplam) )?is gun(u|leri)?$/;
const FEWEST_WORKDAYS = 20;
const MOST_WORKDAYS = 27;

const countIn = (cell: Cell): number => readNumber(cell).value?.toNumber() ?? 0;

/** "30 gün" is a count; work of 22 days with 8 of paid rest makes 30 premium days. */
function premiumDays({ titles, headings, columns }: Layout, rows: readonly Row[]) {
  const { days = -1 } = columns;
  const listedIn = (row: Row) => {
    const cell = row[days] ?? null;
    if (typeof cell !== 'string') return cell;
    return /^tam( ay| gün)?$/i.test(cell.trim()) ? FULL_MONTH : cell.replace(/\s*gün$/i, '');
  };
  // Marks and remarks tell of all days.
  const isTold = cellText(titles[days]) === REMARKED_DAYS;
  // Of somebody's premium days no more than all are spent on research: who has more has them beside the others.
  const research = isTold ? -1 : headings.findIndex((heading) => RESEARCH_DAYS.test(heading));
  const ofResearch = (row: Row) => countIn(row[research] ?? null);
  const withResearch = (row: Row) => ofResearch(row) + countIn(listedIn(row));
  const listed = rows.filter(
    (row) => !row.some(namesTotal) && Math.max(ofResearch(row), countIn(listedIn(row))) <= LONGEST_MONTH,
  );
  const rest = headings.flatMap((heading, column) => (PAID_REST.test(heading) && !isTold ? [column] : []));
  const withRest = (row: Row, counted: Cell) =>
    rest.reduce((sum, column) => sum + countIn(row[column] ?? null), countIn(counted));
  // "Normal Gün" makes a whole month with them, unless the days of rest do so for all.
  const isNormal = /\bnormal\b/.test(headings[days] ?? '');
  const isWholeByRest = listed.every((row) => withRest(row, listedIn(row)) <= LONGEST_MONTH);
  // In February a whole month may be 28 days.
  const isMonth = (count: number) =>
    count >= FULL_MONTH ||
    (count >= SHORTEST_MONTH && listed.some((row) => !ofResearch(row) && countIn(listedIn(row)) === count));
  const isWholeByBoth = listed.every((row) => withRest(row, withResearch(row)) <= LONGEST_MONTH);
  const makesMonth = (row: Row) =>
    isMonth(isWholeByBoth ? withRest(row, withResearch(row)) : withResearch(row)) &&
    !(isWholeByRest && withRest(row, listedIn(row)) >= FULL_MONTH);
  const isBeside =
    days >= 0 &&
    listed.some(
      (row) =>
        ofResearch(row) > countIn(listedIn(row)) || (isNormal && ofResearch(row) > 0 && makesMonth(row)),
    ) &&
    listed.every((row) => withResearch(row) <= LONGEST_MONTH);
  const plain = isBeside ? withResearch : listedIn;
  const all = (row: Row) => withRest(row, plain(row));
  const people = rows.filter((row) => countIn(plain(row)) > 0 && !row.some(namesTotal));
  const isWhole = (row: Row) => countIn(plain(row)) >= FULL_MONTH;
  // Days of work don't hold those of leave.
  const isLeave =
    OF_WORK.test(headings[days] ?? '') && rest.some((column) => /izin/.test(headings[column] ?? ''));
  // Premium days hold the rest already: beside it somebody has a whole month of them, or nobody comes to one by it, or it
  // makes more than one; amounts do so, too.
  const isApart =
    rest.length > 0 &&
    people.length > 0 &&
    people.every((row) => Number.isInteger(all(row)) && all(row) <= LONGEST_MONTH) &&
    !people.some((row) => isWhole(row) && all(row) > countIn(plain(row))) &&
    (isLeave || !people.some(isWhole) || people.some((row) => !isWhole(row) && all(row) >= FULL_MONTH));
  const workdays = rest.length ? null : workdaysOf(headings, days, people, plain);
  return {
    rest: [...(isApart ? rest : []), ...(isBeside ? [research] : [])],
    workdays,
    daysOf(row: Row): Cell {
      const counted = countIn(plain(row));
      if (workdays && counted > 0) return Math.round((counted * FULL_MONTH) / workdays);
      return isApart && counted > 0 ? all(row) : plain(row);
    },
  };
}

/** How many days of work made the whole month, where a list counts them without those of rest. */
function workdaysOf(
  headings: readonly string[],
  days: number,
  people: readonly Row[],
  countOf: (row: Row) => Cell,
): number | null {
  if (!OF_WORK.test(headings[days] ?? '') || !people.length) return null;
  const counts = people.map((row) => countIn(countOf(row)));
  const most = Math.max(...counts);
  // "İş günü", or whatever has the same count of them for everybody.
  const isShared = (column: number) =>
    new Set(people.map((row) => countIn(row[column] ?? null))).size === 1 &&
    countIn(people[0]?.[column] ?? null) >= most;
  const told = headings.findIndex(
    (heading, column) =>
      column !== days && (WORKDAYS.test(heading) || (/\bgun\b/.test(heading) && isShared(column))),
  );
  const ofMonth = new Set(people.map((row) => countIn(row[told] ?? null)));
  const [whole = 0] = ofMonth.size === 1 ? ofMonth : [];
  const full = counts.filter((count) => count === most).length;
  const workdays = whole >= most ? whole : full > 1 && full * 2 >= counts.length ? most : 0;
  return workdays >= FEWEST_WORKDAYS && workdays <= MOST_WORKDAYS ? workdays : null;
}

/** What is paid for the end of a contract is no wage, though a list's total may hold it. */
function totalsWithout({ headings, columns }: Layout): (row: Row) => ReadonlyMap<number, number> {
  const columnsOf = (isNamed: (heading: string) => boolean) =>
    headings.flatMap((heading, column) => (isNamed(heading) ? [column] : []));
  const indemnities = columnsOf(namesNoWage);
  const totals = columnsOf((heading) => kindOfGross(heading) === 'total');
  const earned = columnsOf((heading) => kindOfGross(heading) === 'earned');
  const wages = columnsOf((heading) => kindOfGross(heading) === 'wage');
  const extras = columnsOf(namesExtra);
  const amounts = (row: Row, of: readonly number[]) => of.map((column) => minorIn(row[column]) || 0);
  const sum = (all: readonly number[]) => all.reduce((total, amount) => total + amount, 0);
  return (row) => {
    const paid = sum(amounts(row, indemnities));
    const onTop = sum(amounts(row, extras));
    const monthly = Math.max(0, ...amounts(row, wages));
    const ofDays = monthly * partOf(countIn(row[columns.days ?? -1] ?? null));
    const least = Math.max(0, ...amounts(row, earned)) || ofDays;
    // Whoever left within the month has less than its wage; more than that must come from elsewhere.
    const isWithin = (total: number) =>
      total + 1 >= paid + least + onTop || (total >= paid && total > monthly + onTop + 1 && !earned.length);
    return new Map(
      totals.flatMap((column) => {
        const total = minorIn(row[column]) || 0;
        return paid > 0 && isWithin(total) ? [[column, (total - paid) / 100] as const] : [];
      }),
    );
  };
}

/**
 * "Muhasebe" with its people's sum above them is nobody. Only a list that tells more of its people than their wages shows
 * it, and only throughout: an employee may earn as much as those below him.
 */
function groupHeads({ headings, columns }: Layout, below: readonly Row[]): ReadonlySet<Row> {
  const names = [columns.name, columns.firstName, columns.surname];
  const wage = headings.findIndex((heading) => kindOfGross(heading) !== undefined);
  const personal = headings.flatMap((_, column) =>
    !names.includes(column) &&
    below.filter((row) => isPersonal(row[column] ?? null)).length * 2 > below.length
      ? [column]
      : [],
  );
  const isBare = (row: Row) => personal.length > 0 && personal.every((column) => !cellText(row[column]));
  // Somebody may be called "Toplam".
  const listed = below.filter((row) => !(isBare(row) && row.some(namesTotal)));
  const heads = listed.filter((row) => isBare(row) && minorIn(row[wage]) > 0);
  const places = [...heads.map((row) => listed.indexOf(row)), listed.length];
  const groups = heads.map((_, at) => listed.slice((places[at] ?? 0) + 1, places[at + 1]));
  const sumOf = (people: readonly Row[]) => people.reduce((sum, row) => sum + minorIn(row[wage]), 0);
  const areHeads =
    places[0] === 0 &&
    groups.some((people) => people.length > 1) &&
    heads.every((row, at) => sumOf(groups[at] ?? []) === minorIn(row[wage]));
  return new Set(areHeads ? heads : []);
}

/** Below the people may stand once more what each department earns: "Muhasebe", of whom nobody's own row is missing. */
function groupSums({ headings, columns }: Layout, below: readonly Row[]): ReadonlySet<Row> {
  const { name = -1 } = columns;
  const wage = headings.findIndex((heading) => kindOfGross(heading) !== undefined);
  const paid = below.filter((row) => minorIn(row[wage]) > 0 && !row.some(namesTotal));
  const nameIn = (row: Row) => normalizeImportText(row[name]);
  for (const column of headings.keys()) {
    if (column === name || column === wage) continue;
    const groupIn = (row: Row) => normalizeImportText(row[column]);
    const groups = new Set(paid.map(groupIn).filter(Boolean));
    const sums = paid.filter((row) => groups.has(nameIn(row)));
    // Whoever leads others may be named beside them, too: above them, or with his own leader.
    const [first] = sums;
    const isBelow = first && paid.slice(paid.indexOf(first)).every((row) => sums.includes(row));
    if (!isBelow || sums.some((row) => /^[a-z ]+$/.test(groupIn(row)))) continue;
    const earned = new Map<string, number>();
    for (const row of paid)
      if (!sums.includes(row)) earned.set(groupIn(row), (earned.get(groupIn(row)) ?? 0) + minorIn(row[wage]));
    if (
      sums.length === earned.size &&
      sums.every((row) => Math.abs((earned.get(nameIn(row)) ?? 0) - minorIn(row[wage])) <= 1)
    )
      return new Set(sums);
  }
  return new Set();
}

/** The rows as the payroll must take them, the further columns that were read for it, and the sums that are nobody. */
export function correctedRows(
  rows: readonly Row[],
  layout: Layout,
): { rows: Row[]; read: number[]; heads: Row[]; workdays: number | null } {
  const { headerRow, headings, columns } = layout;
  const { rest, workdays, daysOf } = premiumDays(layout, rows.slice(headerRow + 1));
  const totalsOf = totalsWithout(layout);
  const below = rows.slice(headerRow + 1);
  const filled = below.filter((row) => !isEmptyRow(row));
  const heads = new Set([...groupHeads(layout, filled), ...groupSums(layout, filled)]);
  const isNegative = headings.map(
    (heading, at) =>
      namesDeduction(heading) &&
      below.some((row) => minorIn(row[at]) < 0) &&
      !below.some((row) => minorIn(row[at]) > 0),
  );
  const corrected = rows.map((row, index) => {
    if (index <= headerRow) return row;
    if (heads.has(row)) return [];
    const totals = totalsOf(row);
    return row.map((cell, at) => {
      if (isNegative[at] && minorIn(cell) < 0) return -minorIn(cell) / 100;
      // "5 gün" and -5 are missing alike.
      if (at === columns.missingDays && cellText(cell)) {
        const missing = readNumber(cellText(cell).replace(/\s*gün$/i, '')).value?.toNumber();
        return missing === undefined ? cell : Math.abs(missing);
      }
      const isCounted = at === columns.days && [at, ...rest].some((column) => cellText(row[column]));
      return totals.get(at) ?? (isCounted ? daysOf(row) : cell);
    });
  });
  const indemnities = headings.flatMap((heading, column) => (namesIndemnity(heading) ? [column] : []));
  return { rows: corrected, read: [...rest, ...indemnities], heads: [...heads], workdays };
}
