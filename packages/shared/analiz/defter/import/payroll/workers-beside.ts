// Who keeps a payroll by hand may give each worker a column, and each part of his wage a row.
import { readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import { BOOK_IMPORT_DETECTION } from '../headings/layout.ts';
import { COST, EARNED, GROSS_WAGE, INCOME_TAX, NET_WAGE, OF_EMPLOYER, PERSON, spelt } from './words.ts';

const WAGES = [GROSS_WAGE, EARNED, NET_WAGE];
const OF_STAFF = [GROSS_WAGE, OF_EMPLOYER, INCOME_TAX, COST, /\bmaas/];
const FEWEST_WORKERS = 2;

export interface WorkersColumn {
  name: string;
  titles: readonly Row[];
  amounts: ReadonlyMap<string, Cell>;
}

const isText = (cell: Cell | undefined): boolean =>
  cellText(cell) !== '' && readNumber(cell ?? null).value === null && !readDate(cell ?? null);
const isHeading = (cell: Cell | undefined): boolean =>
  [...WAGES, ...OF_STAFF].some((one) => one.test(spelt(cell)));

/** The workers of such a list with what stands below their names; none of any other. */
export function workersBeside(rows: readonly Row[]): WorkersColumn[] {
  for (const [at, row] of rows.slice(0, BOOK_IMPORT_DETECTION.maxScanRows).entries()) {
    const first = row.findIndex((cell) => cellText(cell));
    const columns = [...row.keys()].filter((column) => column > first && cellText(row[column]));
    const areNames =
      PERSON.test(spelt(row[first]).replace(/ *:$/, '')) &&
      columns.every((column) => isText(row[column]) && !isHeading(row[column]));
    const workers = columns.filter((column) => !namesTotal(row[column] ?? null));
    if (!areNames || workers.length < FEWEST_WORKERS) continue;
    const below = rows
      .slice(at + 1)
      .filter((one) => isText(one[first]) && workers.some((column) => readNumber(one[column] ?? null).value));
    const texts = below.map((one) => spelt(one[first]));
    const has = (names: readonly RegExp[]) => texts.some((text) => names.some((name) => name.test(text)));
    // On a slip his job and further parts of the wage may stand beside a worker's name.
    const isWorkers = (column: number) =>
      below.some((one) => readNumber(one[column] ?? null).value) && !below.some((one) => isText(one[column]));
    if (!has(WAGES) || !has(OF_STAFF) || !workers.every(isWorkers)) continue;
    return workers.map((column) => ({
      name: cellText(row[column]),
      titles: rows.slice(0, at),
      amounts: new Map(below.map((one) => [cellText(one[first]).replace(/ *:$/, ''), one[column] ?? null])),
    }));
  }
  return [];
}

/** The same list with a row for each worker. */
export function workersBelow(rows: readonly Row[]): readonly Row[] {
  const workers = workersBeside(rows);
  const [first] = workers;
  if (!first) return rows;
  const headings = [...first.amounts.keys()];
  return [
    ...first.titles,
    ['Adı Soyadı', ...headings],
    ...workers.map(({ name, amounts }) => [name, ...amounts.values()]),
  ];
}
