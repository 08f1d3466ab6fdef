// A list of what flats used of water or heat has the meters' readings beside its money.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import type { Row, SheetData } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { datedHeadingsOf, matchColumn } from '../headings/layout.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { WITHIN_WAGE } from '../payroll/names.ts';

const ROUNDED = 0.02;
/** Two readings, what was used, its price, and what that comes to. */
const COLUMNS = 5;

/** Two columns are a meter's readings where their difference times a third column makes a fourth. */
export function withReadingsNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  // Wages and their legal shares stand to each other in many ways.
  if (headings.includes(WITHIN_WAGE)) return sheet;
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const numbers = headings.flatMap((heading, column) =>
    holdsAmounts(below, column) && !matchColumn(normalizeImportText(heading), true) ? [column] : [],
  );
  /** The rows in which something was used; none where the columns aren't what a meter showed. */
  const usedOf = (first: number, last: number, quantity: number): Row[] => {
    const isRead = below.every((row) => {
      const [before, after, used] = [first, last, quantity].map((column) => numberIn(row, column));
      return before && after && used?.gte(0) && before.gte(0) && after.minus(before).eq(used);
    });
    return isRead ? below.filter((row) => numberIn(row, first).gt(0) && numberIn(row, quantity).gt(0)) : [];
  };
  const isPriced = (used: readonly Row[], [first, last, quantity]: readonly [number, number, number]) =>
    numbers.some((price) =>
      numbers.some(
        (whole) =>
          new Set([first, last, quantity, price, whole]).size === COLUMNS &&
          used.every((row) => {
            const [one, all] = [numberIn(row, price), numberIn(row, whole)];
            return (
              one.gt(0) && !one.eq(1) && one.times(numberIn(row, quantity)).minus(all).abs().lte(ROUNDED)
            );
          }),
      ),
    );
  const readings = numbers.flatMap((first) =>
    numbers.flatMap((last) =>
      numbers.some((quantity) => {
        const used = new Set([first, last, quantity]).size === 3 ? usedOf(first, last, quantity) : [];
        return used.length > 0 && isPriced(used, [first, last, quantity]);
      })
        ? [{ first, last }]
        : [],
    ),
  );
  const [found, another] = readings;
  return !found || another
    ? sheet
    : {
        ...sheet,
        rows: rows.with(headerRow, headings.with(found.first, 'İlk endeks').with(found.last, 'Son endeks')),
      };
}
