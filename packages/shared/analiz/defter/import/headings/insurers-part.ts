// A chemist's "SGK Alacağı" makes his takings with cash and cards: of these it is a part, and no premium.
import type { SheetData } from '../../../../sheets/sheet.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { isPayroll } from '../payroll/payroll-list.ts';
import { isEarnedNamed, isSpentNamed } from './day-columns.ts';
import { datedTable } from './equations.ts';
import { relationsIn } from './relations.ts';
import { INSURER, isWay } from './side-words.ts';

/** What an insurer owes of a day's sales was sold on credit. */
export function withInsurersPart(sheet: SheetData): SheetData {
  const { headerRow, headings, texts, below } = datedTable(sheet);
  const textOf = (column: number) => texts[column] ?? '';
  const insurers = [...texts.keys()].filter((column) => INSURER.test(textOf(column)));
  if (headerRow < 0 || !insurers.length || isPayroll(sheet.rows)) return sheet;
  const money = [...texts.keys()].filter(
    (column) => textOf(column) && !/\bkdv/.test(textOf(column)) && holdsAmounts(below, column),
  );
  const isPaid = (column: number) =>
    insurers.includes(column) || isWay(textOf(column)) || isEarnedNamed(textOf(column));
  const owed = relationsIn({ below, money }).flatMap(([[whole = -1, another], parts]) =>
    another === undefined && !isSpentNamed(textOf(whole)) && parts.every(isPaid)
      ? parts.filter((column) => insurers.includes(column))
      : [],
  );
  if (!owed.length) return sheet;
  const named = headings.map((heading, column) => (owed.includes(column) ? 'Veresiye' : heading));
  return { ...sheet, rows: sheet.rows.with(headerRow, named) };
}
