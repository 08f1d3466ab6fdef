// Of a musician's fee his agency keeps its share: the fee is earned as a whole, the share is what it cost.
import type { SheetData } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { datedTable } from '../headings/equations.ts';
import { isSaidOf, placedIn, withColumnsSaid } from '../headings/said-columns.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { isOwnCost } from './all-that-came.ts';

/**
 * “komisyon” counts only by itself or with its listed endings; a further word after it, as in
 * “komisyon orani”, rules it out.
 */
const OF_AGENCY = /^(?:ajans|menajer|organizator)\w*(?: (?:pay|komisyon|kesinti)\w*)?$|^komisyon(?:u|cu)?$/;
const OWN = /^(?:bana|benim|elime)\b/;

export function withAgencysShareSaid(sheet: SheetData): SheetData {
  const { headerRow, texts, below } = datedTable(sheet);
  const share = texts.findIndex((text) => OF_AGENCY.test(text));
  const own = texts.findIndex((text) => OWN.test(text));
  // Sides that are already said for the sheet are kept.
  if (headerRow < 0 || share < 0 || own < 0 || isSaidOf(sheet)) return sheet;
  const money = [...texts.keys()].filter((column) => texts[column] && holdsAmounts(below, column));
  // The fee is known by its sums, not its heading: 10000 beside a share of 1500 and 8500 of his
  // own. One row that doesn't add up rules the column out.
  const fee = money.find(
    (column) =>
      ![share, own].includes(column) &&
      below.every((row) => numberIn(row, share).plus(numberIn(row, own)).eq(numberIn(row, column))),
  );
  if (fee === undefined) return sheet;
  const costs = money.filter(
    (column) => ![fee, share, own].includes(column) && isOwnCost(texts[column] ?? ''),
  );
  // His own part is left uncounted because it is already in the fee: 10000 earned less 1500 of
  // cost leaves the 8500.
  return withColumnsSaid(
    sheet,
    placedIn(sheet.rows, [
      { column: fee, side: 'gelir' },
      { column: own, side: 'sayilmaz' },
      ...[share, ...costs].map((column) => ({ column, side: 'gider' as const })),
    ]),
  );
}
