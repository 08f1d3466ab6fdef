// "Fatura", "Makbuz" or "Alındı" may head the papers' numbers or their money: the figures below tell which.
import { cellText, type SheetData } from '../../../../sheets/sheet.ts';
import { isIncome } from '../kinds/kind-column.ts';
import { kindColumns } from '../kinds/kind-columns.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { numberIn } from './cells.ts';
import { datedTable } from './equations.ts';
import { layoutOf } from './layout.ts';
import { relationsIn, sumOf } from './relations.ts';

const PAPER = /^(?:(?:fatura|fis|evrak|makbuz|belge)|(alindi)(?: m[iu])?)$/;
/** Numbers of one series are near each other. */
const BETWEEN = 10;

type Table = ReturnType<typeof datedTable>;

/** Whether it makes other amounts in each row, or is one of them wherever it stands. */
function isOfAmounts({ below }: Table, column: number, money: readonly number[]): boolean {
  const filled = below.filter((row) => !numberIn(row, column).isZero());
  const isSame = (other: number) =>
    other !== column && filled.every((row) => numberIn(row, other).eq(numberIn(row, column)));
  return (
    (filled.length > 1 && money.some(isSame)) ||
    relationsIn({ below, money }).some((sides) => sides.flat().includes(column))
  );
}

/** Money is round or has its kuruş, and runs on by chance alone. */
function looksLikeMoney(cells: readonly string[]): boolean {
  const numbers = cells.map((text) => Number(numberIn([text], 0)));
  const runsOn =
    new Set(numbers).size === numbers.length &&
    Math.max(...numbers) - Math.min(...numbers) < numbers.length * BETWEEN;
  return (
    cells.some((text) => /[.,]\d\d?$/.test(text)) ||
    (numbers.length > 1 && !runsOn && numbers.every((number) => number >= BETWEEN && number % BETWEEN === 0))
  );
}

/** Among columns of costs alone bills are one more of them. */
function isAmongCosts(sheet: SheetData, { headerRow, headings }: Table, column: number): boolean {
  const { description, counterparty } = layoutOf(headings, headerRow).mapping;
  const kinds = kindColumns(sheet.rows, headerRow).filter((one) => one.column !== column);
  return (
    [description, counterparty].every((one) => one === undefined) && kinds.length > 1 && !kinds.some(isIncome)
  );
}

export function withPapersMoneyNamed(sheet: SheetData): SheetData {
  const table = datedTable(sheet);
  const { headerRow, headings, texts, below } = table;
  const money = [...texts.keys()].filter((column) => texts[column] && holdsAmounts(below, column));
  const nameOf = (column: number): string | null => {
    const [named, isReceipt] = PAPER.exec(texts[column] ?? '') ?? [];
    if (!named || money.length < 2 || !money.includes(column)) return null;
    const others = money.filter((other) => other !== column);
    const isBill = isAmongCosts(sheet, table, column);
    const isMoney =
      // Its number stands before what a paper comes to.
      (isBill && others.some((other) => other < column)) ||
      below.some((row) => !numberIn(row, column).isZero() && sumOf(row, others).isZero()) ||
      isOfAmounts(table, column, money) ||
      looksLikeMoney(below.flatMap((row) => cellText(row[column]) || []));
    if (!isMoney) return null;
    return isReceipt ? 'Alınan' : isBill ? 'Faturalar' : `${cellText(headings[column])} tutarı`;
  };
  const named = headings.map((heading, column) => nameOf(column) ?? heading);
  return headerRow < 0 || named.every((heading, column) => heading === headings[column])
    ? sheet
    : { ...sheet, rows: sheet.rows.with(headerRow, named) };
}
