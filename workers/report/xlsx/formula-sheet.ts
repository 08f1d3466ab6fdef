/*
 * Builds a sheet on which the numeric columns of the tables are counted, summed, averaged and
 * compared by live formulas. columnRow makes one row for a column, with a range that points to the
 * table's own sheet, and writeFormulaSheet puts these rows under a header. Each formula carries a
 * result worked out here from the source cells, so both have to take the same cells for numbers.
 * Where adding or comparing would mislead, the count stays and a note takes the place of the other
 * formulas.
 */
import { type Decimal, ZERO } from '#shared/money/decimal.ts';
import type { ReportColumn, ReportColumnType, ReportDocument, TableSection } from '#shared/rapor/document.ts';
import { isNumericType, type NormalizedCell, normalizeCell } from '#shared/rapor/print/cell-format.ts';
import type { ReportRenderContext } from '../render-context.ts';
import { columnLetters, onSheet } from './book/address.ts';
import type { Book } from './book/book.ts';
import type { Cell } from './book/sheet.ts';
import { headerCell, MISSING_LOOK, NOTE_LOOK, setOff, WRAPPED } from './cells.ts';
import { pageEdges } from './page-setup.ts';
import { rowHeight } from './row-height.ts';
import { dataRows, type NamedTable } from './table-sheet.ts';
import { currencyOf, exactValue, numberFormatFor } from './values.ts';

/**
 * Label, width in characters and alignment. columnRow returns its cells in this same order,
 * matched by position alone, so a column added here needs a cell there.
 */
const COLUMNS = [
  ['Tablo', 28, 'left'],
  ['Sütun', 28, 'left'],
  ['Satır sayısı', 14, 'right'],
  ['Toplam', 20, 'right'],
  ['Ortalama', 20, 'right'],
  ['En küçük', 20, 'right'],
  ['En büyük', 20, 'right'],
  ['Not', 60, 'left'],
] as const;

/** A sum of percentages or ratios means nothing. */
const SUMMED_TYPES: readonly (ReportColumnType | undefined)[] = ['para', 'sayi', 'tamsayi', 'gun'];

const UNCERTAIN_NOTE =
  'Kısmi, tahmini veya eksik değer içeriyor: formül yalnız sayı olan hücreleri kapsar; eksik değerler sıfır sayılmaz, hesaba girmez.';
const MIXED_CURRENCIES_NOTE =
  'Farklı para birimlerinde tutarlar içeriyor: birbiriyle toplanmaz ve karşılaştırılmaz.';
const SUBTOTALS_NOTE =
  'Ara toplam veya alt kalem satırları içeriyor: aynı tutar birden çok kez sayılacağı için satırlar toplanmaz ve karşılaştırılmaz.';

/** A statement sets its sums in bold and their parts further in; both stand among its rows. */
const hasSubtotals = ({ rows, columns }: TableSection) =>
  rows.some((row) =>
    columns.some(({ key }) => {
      // One bold or indented cell in any column is enough to mark the whole table.
      const { bold, indent } = normalizeCell(row[key]);
      return bold || indent > 0;
    }),
  );

const hasUncertainValues = (cells: readonly NormalizedCell[]) =>
  cells.some(({ status }) => status !== 'kesin');

/**
 * Leaves out what the formulas pass over in a range, texts and booleans, so that the stored
 * results agree with them.
 */
const numericValues = (cells: readonly NormalizedCell[], { type }: ReportColumn): Decimal[] =>
  cells.flatMap((cell) => (typeof cell.value === 'boolean' ? [] : (exactValue(cell, type) ?? [])));

function columnRow({ section, heading, sheetName }: NamedTable, index: number, subtotals: boolean) {
  const column = section.columns[index];
  if (!column || !isNumericType(column.type)) return null;
  const letters = columnLetters(index);
  const { first, last } = dataRows(section);
  // For the third column of a table with ten rows this is C2:C11. Row 1 is the header, and the
  // totals in row 12 stay outside, or SUM would count everything twice.
  const range = onSheet(sheetName, `${letters}${first}:${letters}${last}`);
  const cells = section.rows.map((source) => normalizeCell(source[column.key]));
  const values = numericValues(cells, column);
  // Cells without an amount have no say in the currency; otherwise a blank one could make the
  // column look mixed.
  const filled = column.type === 'para' ? cells.filter((cell) => exactValue(cell, 'para')) : [];
  // A set keeps the order of first appearance: TRY, TRY, USD gives TRY as the currency and USD as
  // the other one, which marks the column as mixed. With no amounts the column's own currency is
  // used for the format.
  const [currency = currencyOf({ currency: undefined }, column), otherCurrency] = new Set(
    filled.map((cell) => currencyOf(cell, column)),
  );
  // A reason to hold formulas back outranks the remark on uncertain values, so a row has one note
  // at most.
  const whyNot = subtotals ? SUBTOTALS_NOTE : otherCurrency && MIXED_CURRENCIES_NOTE;
  const note = whyNot || (hasUncertainValues(cells) ? UNCERTAIN_NOTE : null);

  // The stored result is what viewers show that don't calculate.
  const formula = (name: string, result: number, format = numberFormatFor(column, currency)): Cell => ({
    value: { formula: `${name}(${range})`, result },
    look: { format, vertical: 'top', shrink: true },
  });
  // Without a first value there is nothing to divide by and nothing for MIN and MAX to start from,
  // so the cell stays empty.
  const ofValues = (name: string, result: (first: Decimal) => Decimal) =>
    values[0] && !whyNot ? formula(name, result(values[0]).toNumber()) : null;
  // Added up in decimals and turned into a number only at the end: 0.1 and 0.2 make 0.3, without
  // the stray digits of floating point.
  const sum = values.reduce((total, value) => total.plus(value), ZERO);
  return [
    { value: heading, look: WRAPPED },
    { value: column.label, look: WRAPPED },
    formula('COUNT', values.length, '#,##0'),
    SUMMED_TYPES.includes(column.type) && !whyNot ? formula('SUM', sum.toNumber()) : null,
    ofValues('AVERAGE', () => sum.dividedBy(values.length)),
    ofValues('MIN', (first) =>
      values.reduce((least, value) => (value.lessThan(least) ? value : least), first),
    ),
    ofValues('MAX', (first) =>
      values.reduce((most, value) => (value.greaterThan(most) ? value : most), first),
    ),
    note ? { value: note, look: NOTE_LOOK } : null,
  ];
}

/** Live formulas over every numeric column, for a reader who wants to check the figures or work on with them. */
export function writeFormulaSheet(
  book: Book,
  name: string,
  document: ReportDocument,
  tables: readonly NamedTable[],
  rc: ReportRenderContext,
): void {
  const widths = COLUMNS.map(([, width]) => width);
  const sheet = book.addSheet({
    name,
    widths,
    hasHead: true,
    landscape: true,
    ...pageEdges(document, rc),
  });
  const aligns = COLUMNS.map(([, , align]) => align);
  const addCells = (cells: readonly (Cell | null)[]) => {
    // The indent comes before the measuring, because it narrows the room in which a text wraps.
    const placed = setOff(cells, aligns);
    sheet.addRow(placed, rowHeight(placed, widths));
  };
  addCells(COLUMNS.map(([label, , align]) => headerCell(label, align)));
  const rows = tables.flatMap((table) => {
    const { section } = table;
    // A table without rows would give a range that runs backwards, from row 2 to row 1.
    if (!section.rows.length) return [];
    const subtotals = hasSubtotals(section);
    return section.columns.flatMap((_, index) => {
      const row = columnRow(table, index, subtotals);
      return row ? [row] : [];
    });
  });
  for (const row of rows) addCells(row);
  if (!rows.length)
    sheet.addRow([{ value: 'Bu raporda formül hesaplanacak sayısal sütun yok.', look: MISSING_LOOK }]);
}
