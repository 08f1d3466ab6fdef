// Whoever is asked about a payroll's further column loads the list once more for it: the book has the wages already.
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import type { BookImportMapping } from '../headings/columns.ts';
import { detectBookImportLayout } from '../headings/layout.ts';
import { GROSS, TAX_OF_WAGES } from './names.ts';

interface Chosen {
  rows: readonly Row[];
  mapping: BookImportMapping;
}

/** Without the tax that was withheld from the wages, and called by its own heading, where another column than these is read. */
export function asChosenAgain(
  { rows, mapping }: Chosen,
  headerRow: number,
  given: readonly Row[] = rows,
): Chosen {
  const { withholding, ...others } = mapping;
  const { amount = -1, description = -1 } = mapping;
  const own = detectBookImportLayout(rows)?.mapping.amount;
  const isOfWages = cellText(rows[headerRow]?.[withholding ?? -1]) === TAX_OF_WAGES;
  if (!isOfWages || own === undefined || own === amount) return { rows, mapping };
  const heading = cellText(given[headerRow]?.[amount]);
  const named = rows.map((row) =>
    heading && cellText(row[description]).includes(GROSS) ? Array.from(row).with(description, heading) : row,
  );
  return { rows: named, mapping: others };
}
