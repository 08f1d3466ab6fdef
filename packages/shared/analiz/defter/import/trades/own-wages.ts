// A porter or whoever cleans by the day writes down his day's wage, what he was given for the journey, and what he got: that is his income.
import { ZERO } from '../../../../money/decimal.ts';
import type { SheetData } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { datedTable } from '../headings/equations.ts';
import { sumOf } from '../headings/relations.ts';
import { isSaidOf, placedIn, withColumnsSaid } from '../headings/said-columns.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { PAYS_FOR_IT } from '../kinds/words.ts';
import { subsetsOf } from '../payroll/subsets.ts';

const DAYS_WAGE = /\b(?:yevmiye|gundelik)/;
/** Nobody but he says so of himself. */
export const GOT = /^(?:aldi(?:m|gim)|kazandi(?:m|gim)|elime gecen)\b/;
/** Of a worker it is what was given to him. */
const RECEIVED = /^(?:alinan|alindi|gelen)\b/;
export const WORKS_FOR = /^ev sahibi\b/;

export function withOwnWagesSaid(sheet: SheetData): SheetData {
  const { headerRow, texts, below } = datedTable(sheet);
  const isOfClients = texts.some((text) => WORKS_FOR.test(text) || PAYS_FOR_IT.test(text));
  const money = [...texts.keys()].filter((column) => texts[column] && holdsAmounts(below, column));
  const columnOf = (...names: readonly RegExp[]) =>
    money.find((column) => names.some((name) => name.test(texts[column] ?? '')));
  const wage = columnOf(DAYS_WAGE);
  const got = columnOf(GOT, ...(isOfClients ? [RECEIVED] : []));
  if (headerRow < 0 || wage === undefined || got === undefined || isSaidOf(sheet)) return sheet;
  const paid = below.filter((row) => numberIn(row, got).gt(ZERO));
  // Some days are paid later, or with a tip.
  const parts = subsetsOf(money.filter((column) => column !== got)).find(
    (some) =>
      some.includes(wage) &&
      paid.filter((row) => sumOf(row, some).eq(numberIn(row, got))).length * 2 > paid.length,
  );
  return parts
    ? withColumnsSaid(
        sheet,
        placedIn(sheet.rows, [
          { column: got, side: 'gelir' },
          ...parts.map((column) => ({ column, side: 'sayilmaz' as const })),
        ]),
      )
    : sheet;
}
