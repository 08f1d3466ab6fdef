// Below a payroll its workers may stand once more: in what the bank is to pay them, in their tax bases or their overtime. All of that
// is in the wages above, and none of it is one more of them.
import { decimalToMinor } from '../../../../money/minor.ts';
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import { PERSON, spelt } from './words.ts';

/** Beside a wage stand what was kept back of it and what is left: fewer leave open whether another list has more to pay. */
const FEWEST_AMOUNTS = 3;

const isText = (cell: unknown): boolean => /\p{L}/u.test(cellText(cell));
const amountsIn = (row: Row): number => row.filter((cell) => !isText(cell) && readNumber(cell).value).length;
const minorsIn = (row: Row): number[] =>
  row.flatMap((cell) => {
    const { value } = readNumber(cell ?? null);
    return value && !isText(cell) ? [decimalToMinor(value)] : [];
  });
const wordsIn = (row: Row): string => ` ${normalizeImportText(row.filter(isText).map(cellText).join(' '))} `;

/** Parts of a sheet: each begins with its title or headings, and ends with a total or an empty row. */
function partsBelow(rows: readonly Row[]): Row[][] {
  const parts: Row[][] = [[]];
  let isOpen = true;
  for (const row of rows) {
    const last = parts.at(-1) ?? [];
    const isNew = !isOpen || (!amountsIn(row) && last.some(amountsIn));
    if (isNew) parts.push([row]);
    else last.push(row);
    isOpen = row.some(cellText) && !row.some(namesTotal);
  }
  return parts;
}

/** The rows below a payroll's headings that belong to such lists. */
export function rowsOfFurtherLists(rows: readonly Row[], headerRow: number): ReadonlySet<Row> {
  const headings = Array.from(rows[headerRow] ?? [], spelt);
  const people = [...headings.keys()].filter((column) => PERSON.test(headings[column] ?? ''));
  const own = wordsIn(rows[headerRow] ?? []);
  /** What each worker has above. */
  const names = new Map<string, readonly number[]>();
  const found = new Set<Row>();
  let width = 0;
  for (const part of partsBelow(rows.slice(headerRow + 1))) {
    const paid = part.filter((row) => amountsIn(row) && !row.some(namesTotal));
    const named = paid.filter((row) => [...names.keys()].some((name) => wordsIn(row).includes(name)));
    const isSame = part.some((row) => !amountsIn(row) && wordsIn(row) === own);
    const isNarrow = paid.every((row) => amountsIn(row) < width);
    // What stands beside his name above is told once more.
    const areRepeated = paid.every((row) =>
      [...names].some(
        ([name, own]) => wordsIn(row).includes(name) && minorsIn(row).every((minor) => own.includes(minor)),
      ),
    );
    if ((width >= FEWEST_AMOUNTS || areRepeated) && named.length && isNarrow && !isSame) {
      for (const row of part) if (named.includes(row) || !paid.includes(row)) found.add(row);
      continue;
    }
    for (const row of paid) {
      const name = wordsIn(people.map((column) => row[column] ?? null));
      if (name.trim()) names.set(name, [...(names.get(name) ?? []), ...minorsIn(row)]);
      width = Math.max(width, amountsIn(row));
    }
  }
  return found;
}
