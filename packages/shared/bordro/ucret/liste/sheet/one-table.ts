// A printed payroll as one table below one row of headings: pages repeat theirs, a further list may have other columns,
// and somebody's amounts may take two rows.
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, isEmptyRow, type Row } from '../../../../sheets/sheet.ts';
import { FOLDED_MONTH_NAMES } from '../../../../text/dates.ts';
import { saysDisabled, saysNo, saysYes } from '../columns/cells.ts';
import { headingsOf, plainHeader } from '../columns/headings.ts';
import { HEADER_SEARCH_ROWS, isKnown, layoutOf } from '../columns/layout.ts';
import { namesDeduction } from '../columns/withheld.ts';
import { withRemarkedDays, withRemarksOfNames } from '../person/remarks.ts';
import { traitOfWord } from '../person/traits.ts';
import { hasNumber, monthOfColumns, ofOneMonth, withMonthsInFull } from './months-apart.ts';
import {
  withOwnBonuses,
  withOwnColumns,
  withOwnWages,
  withoutSumOfMonths,
  withSections,
} from './of-period.ts';

const textOf = (row: Row = []): string => row.map(cellText).join('\n').trim();
const filledIn = (row: Row): number[] => row.flatMap((cell, at) => (cellText(cell) ? [at] : []));

/** So many headings of each row stand below one another where somebody takes two rows; above groups of columns fewer do. */
const SHARE_OF_PAIRED = 0.6;

const NAMES = ['ad soyad', 'soyad ad', 'ad', 'personel'];
const isNamed = (heading: string): boolean => isKnown(heading) || namesDeduction(heading);
const namedIn = (titles: readonly Cell[]): number => new Set(titles.map(plainHeader).filter(isNamed)).size;

/** "Brüt" above "Ücreti" is one heading that was broken in two, if most columns say more that way. */
function withBrokenHeadings(rows: readonly Row[]): readonly Row[] {
  const joined = (upper: Row, lower: Row): Row =>
    Array.from({ length: Math.max(upper.length, lower.length) }, (_, at) =>
      `${cellText(upper[at])} ${cellText(lower[at])}`.trim(),
    );
  const head = rows.slice(0, HEADER_SEARCH_ROWS).findIndex((upper, at) => {
    const lower = rows[at + 1] ?? [];
    if (filledIn(upper).length < 3 || filledIn(lower).length < 3 || hasNumber(upper) || hasNumber(lower))
      return false;
    const others = [upper, lower, headingsOf(lower, upper)];
    return namedIn(joined(upper, lower)) > Math.max(...others.map(namedIn));
  });
  const [upper, lower] = [rows[head], rows[head + 1]];
  if (!upper || !lower) return rows;
  const isUpper = (at: number) =>
    textOf(rows[at]) === textOf(upper) && textOf(rows[at + 1]) === textOf(lower);
  return rows.map((row, at) => {
    if (isUpper(at)) return [];
    return at > 0 && isUpper(at - 1) ? joined(upper, lower) : row;
  });
}

/** Whether both rows of headings name columns of their own, as where somebody takes two rows. */
function arePaired(upper: Row, lower: Row): boolean {
  if (hasNumber(upper) || hasNumber(lower)) return false;
  const [above, below] = [filledIn(upper), filledIn(lower)];
  const both = above.filter((at) => below.includes(at));
  const known = upper.map(plainHeader).filter(isKnown);
  const further = new Set(lower.map(plainHeader).filter((name) => isNamed(name) && !known.includes(name)));
  return (
    known.length > 1 &&
    known.some((name) => NAMES.includes(name)) &&
    !lower.some((title) => NAMES.includes(plainHeader(title))) &&
    further.size > 1 &&
    new Set(above.map((at) => cellText(upper[at]))).size === above.length &&
    both.length >= Math.max(above.length, below.length) * SHARE_OF_PAIRED
  );
}

const kindOf = (cell: Cell): string => (readNumber(cell ?? null).value ? 'number' : cellText(cell) && 'text');
const differences = (row: Row, other: Row): number =>
  row.filter((cell, at) => cellText(cell) && cellText(other[at]) && kindOf(cell) !== kindOf(other[at]))
    .length;

/** The lower row of each pair goes on at the right of the upper one. */
function withPairsJoined(rows: readonly Row[]): readonly Row[] {
  const head = rows.slice(0, HEADER_SEARCH_ROWS).findIndex((row, at) => arePaired(row, rows[at + 1] ?? []));
  const [upper, lower] = [rows[head], rows[head + 1]];
  if (!upper || !lower) return rows;
  const width = Math.max(...rows.map((row) => row.length));
  const join = (row: Row, next: Row): Row => [
    ...Array.from({ length: width }, (_, at) => row[at] ?? null),
    ...next,
  ];
  const below = rows.slice(head + 2).filter((row) => filledIn(row).length > 1 && hasNumber(row));
  const [first = [], second = []] = below;
  const label = first.findIndex((cell) => kindOf(cell) === 'text');
  /** The sum of a department may take one row only. */
  const isLower = (row: Row, of: Row) =>
    of.some(namesTotal)
      ? !cellText(row[label])
      : !row.some(namesTotal) && differences(row, second) <= differences(row, first);
  const joined: Row[] = [];
  for (const [at, row] of rows.entries()) {
    const next = rows[at + 1] ?? [];
    const isHeading = textOf(row) === textOf(upper) && textOf(next) === textOf(lower);
    const isPair = at > head && hasNumber(row) && !isEmptyRow(next) && isLower(next, row);
    if (joined.length > at) continue;
    if (isHeading || isPair) joined.push(join(row, next), []);
    else joined.push(row);
  }
  return joined;
}

/** A row of headings as a list's further pages and parts have it. */
function headsList(row: Row): boolean {
  if (filledIn(row).length < 2 || hasNumber(row)) return false;
  const { columns, matchedCount = 0 } = layoutOf([row]) ?? {};
  return matchedCount > 1 && (columns?.name ?? columns?.firstName) !== undefined;
}

const EXCEPTIONS: readonly ReturnType<typeof traitOfWord>[] = ['pensioner', 'special', 'left', 'away'];
const REMARKS = /\b(not\w*|aciklama\w*|dusunce\w*|durum notu|imza)\b/;

/**
 * A cell that was merged over several rows stands in the first of them only: "Normal, -, Emekli, -". Below a column of
 * exceptions nobody is "Normal", and the first may be empty.
 */
function withMergedCells(rows: readonly Row[], headerRow: number, names: readonly number[]): readonly Row[] {
  const isPerson = (row: Row, at: number) =>
    at > headerRow && names.some((column) => cellText(row[column])) && !row.some(namesTotal);
  const people = rows.filter(isPerson);
  const merged = (rows[headerRow] ?? []).flatMap((title, column) => {
    const texts = people.map((row) => cellText(row[column]));
    const values = texts.filter(Boolean);
    const isGroup =
      Boolean(texts[0]) &&
      values.length > 1 &&
      values.length < texts.length &&
      new Set(values).size === values.length &&
      !values.some((value) => readNumber(value).value || saysYes(value) || saysNo(value)) &&
      !REMARKS.test(normalizeImportText(title));
    // "Emekli, Engelli, -" are exceptions, too.
    const areExceptions = values.every(
      (value) => saysDisabled(value) || EXCEPTIONS.includes(traitOfWord(normalizeImportText(value))),
    );
    const matters = values.some((value) => {
      const words = normalizeImportText(value);
      return traitOfWord(words) || FOLDED_MONTH_NAMES.includes(words);
    });
    return isGroup && !areExceptions && matters && !names.includes(column) ? [column] : [];
  });
  if (!merged.length) return rows;
  const last = new Map<number, Cell>();
  return rows.map((row, at) => {
    if (!isPerson(row, at)) return row;
    const cells = Array.from(
      { length: Math.max(row.length, ...merged.map((column) => column + 1)) },
      (_, column) => row[column] ?? null,
    );
    for (const column of merged) {
      if (cellText(cells[column])) last.set(column, cells[column] ?? null);
      else cells[column] = last.get(column) ?? null;
    }
    return cells;
  });
}

/** Every row stays where it is, so that the user finds it. `month` is the one that is read of several. */
export function asOneTable(sheet: readonly Row[], period: string): { rows: readonly Row[]; month: string } {
  const named = withMonthsInFull(sheet);
  const beside = monthOfColumns(named, period);
  const columns = withOwnWages(withOwnColumns(withoutSumOfMonths(named, beside), beside), beside);
  const below = ofOneMonth(withPairsJoined(withBrokenHeadings(columns)), period, headsList);
  return { rows: tableOf(below.rows, period), month: beside === period ? below.month : beside };
}

function tableOf(rows: readonly Row[], period: string): readonly Row[] {
  const layout = layoutOf(rows);
  if (!layout) return rows;
  const { headerRow, isDouble } = layout;
  const heading = textOf(rows[headerRow]);
  const group = isDouble ? textOf(rows[headerRow - 1]) : '';
  const titles = [...(rows[headerRow] ?? [])];
  const headings = [...layout.headings];
  /** Where the columns of the part that is read stand in the first one; none while they are the same. */
  let places: readonly number[] | null = null;
  const table = rows.map((row, at): Row => {
    if (at <= headerRow) return row;
    const text = textOf(row);
    if (group && text === group) return [];
    if (text === heading) {
      places = null;
      return [];
    }
    if (headsList(row)) {
      const taken = new Set<number>();
      places = row.map((title) => {
        const name = plainHeader(title);
        const known = headings.findIndex((other, place) => name && other === name && !taken.has(place));
        const place = known < 0 ? headings.push(name) - 1 : known;
        if (known < 0) titles[place] = title;
        taken.add(place);
        return place;
      });
      return [];
    }
    if (!places || filledIn(row).length < 2) return row;
    const moved: Cell[] = [];
    for (const [column, cell] of row.entries()) moved[places[column] ?? headings.length + column] = cell;
    return Array.from(moved, (cell) => cell ?? null);
  });
  const own = table.with(headerRow, withOwnBonuses(titles, period));
  const { name = -1, firstName = -1, surname = -1 } = layout.columns;
  const names = [name, firstName, surname].filter((column) => column >= 0);
  const whole = withMergedCells(own, headerRow, names);
  const remarked = withRemarksOfNames(withSections(whole, headerRow), headerRow, names);
  return withRemarkedDays(remarked, headerRow, layout.columns);
}
