// The window offers a list's columns as its user knows them, though a reader has named them for itself.
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import { isIncome, SUMS } from '../kinds/kind-column.ts';
import { kindColumns } from '../kinds/kind-columns.ts';

const MOST_NAMED = 3;

/** The texts of a list's first rows: headings are the user's own where the column still is, and a sum names its columns. */
export function shownRows(rows: readonly Row[], given: readonly Row[], count: number): string[][] {
  const shown = rows.slice(0, count).map((row) => Array.from(row, cellText));
  const isOwn = (column: number, above: number) =>
    rows.length === given.length &&
    shown.every((row, at) => at <= above || row[column] === cellText(given[at]?.[column]));
  return shown.map((row, at) => {
    const kinds = row.some((text) => Object.values<string>(SUMS).includes(text)) ? kindColumns(rows, at) : [];
    const nameOf = (column: number) =>
      (isOwn(column, at) && cellText(given[at]?.[column])) || row[column] || '';
    return row.map((text, column) => {
      const own = kinds.filter((one) => isIncome(one) === (text === SUMS.received) && one.column < column);
      const isSum = Object.values<string>(SUMS).includes(text) && own.length > 0;
      if (!isSum) return nameOf(column);
      const names = own.slice(0, MOST_NAMED).map((one) => nameOf(one.column));
      return `${text}: ${[...names, ...(own.length > MOST_NAMED ? ['…'] : [])].join(' + ')}`;
    });
  });
}
