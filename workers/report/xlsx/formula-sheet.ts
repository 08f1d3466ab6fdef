import type { Row, Workbook } from 'exceljs';
import { type Decimal, ZERO } from '#shared/money/decimal.ts';
import type { ReportColumn, ReportColumnType, TableSection } from '#shared/rapor/document.ts';
import { isNumericType, type NormalizedCell, normalizeCell } from '#shared/rapor/print/cell-format.ts';
import type { ReportRenderContext } from '../render-context.ts';
import { NOTE_FONT, styleHeaderCell, styleMissing } from './cells.ts';
import { applyPageSetup, freezeFirstRow } from './page-setup.ts';
import type { TableSheetInfo } from './table-sheet.ts';
import { currencyOf, exactValue, numberFormatFor } from './values.ts';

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
      const { bold, indent } = normalizeCell(row[key]);
      return bold || indent > 0;
    }),
  );

const hasUncertainValues = (cells: readonly NormalizedCell[]) =>
  cells.some(({ status }) => status !== 'kesin');

const numericValues = (cells: readonly NormalizedCell[], { type }: ReportColumn): Decimal[] =>
  cells.flatMap((cell) => (typeof cell.value === 'boolean' ? [] : (exactValue(cell, type) ?? [])));

function writeColumnRow(
  row: Row,
  table: TableSheetInfo,
  column: ReportColumn,
  letter: string,
  subtotals: boolean,
): void {
  const range = `'${table.sheetName.replaceAll("'", "''")}'!${letter}${table.firstRow}:${letter}${table.lastRow}`;
  const cells = table.section.rows.map((source) => normalizeCell(source[column.key]));
  const values = numericValues(cells, column);
  const filled = column.type === 'para' ? cells.filter((cell) => exactValue(cell, 'para')) : [];
  const [currency = currencyOf({ currency: undefined }, column), otherCurrency] = new Set(
    filled.map((cell) => currencyOf(cell, column)),
  );

  // The stored result is what viewers show that don't calculate.
  const formula = (at: string, name: string, result: number, format = numberFormatFor(column, currency)) => {
    row.getCell(at).value = { formula: `${name}(${range})`, result };
    row.getCell(at).numFmt = format;
  };
  row.getCell('A').value = table.heading;
  row.getCell('B').value = column.label;
  formula('C', 'COUNT', values.length, '#,##0');
  const whyNot = subtotals ? SUBTOTALS_NOTE : otherCurrency && MIXED_CURRENCIES_NOTE;
  if (!whyNot) {
    const sum = values.reduce((total, value) => total.plus(value), ZERO);
    if (SUMMED_TYPES.includes(column.type)) formula('D', 'SUM', sum.toNumber());
    if (values.length) {
      formula('E', 'AVERAGE', sum.dividedBy(values.length).toNumber());
      formula(
        'F',
        'MIN',
        values.reduce((least, value) => (value.lessThan(least) ? value : least)).toNumber(),
      );
      formula(
        'G',
        'MAX',
        values.reduce((most, value) => (value.greaterThan(most) ? value : most)).toNumber(),
      );
    }
  }
  if (whyNot || hasUncertainValues(cells)) {
    row.getCell('H').value = whyNot || UNCERTAIN_NOTE;
    row.getCell('H').font = NOTE_FONT;
  }
  row.eachCell((cell) => {
    const isText = typeof cell.value === 'string';
    cell.alignment = { vertical: 'top', wrapText: isText, shrinkToFit: !isText };
  });
}

/** Live formulas over every numeric column, for a reader who wants to check the figures or work on with them. */
export function writeFormulaSheet(
  workbook: Workbook,
  tables: readonly TableSheetInfo[],
  sheetName: string,
  rc: ReportRenderContext,
): void {
  const sheet = workbook.addWorksheet(sheetName);
  for (const [index, [label, width, align]] of COLUMNS.entries()) {
    sheet.getColumn(index + 1).width = width;
    sheet.getCell(1, index + 1).value = label;
    styleHeaderCell(sheet.getCell(1, index + 1), align);
  }
  for (const table of tables.filter(({ section }) => section.rows.length)) {
    const subtotals = hasSubtotals(table.section);
    for (const [index, column] of table.columns.entries())
      if (isNumericType(column.type))
        writeColumnRow(sheet.addRow([]), table, column, table.columnLetters[index] ?? '', subtotals);
  }
  if (sheet.rowCount === 1) {
    sheet.getCell('A2').value = 'Bu raporda formül hesaplanacak sayısal sütun yok.';
    styleMissing(sheet.getCell('A2'));
  }
  workbook.calcProperties.fullCalcOnLoad = true;
  freezeFirstRow(sheet);
  applyPageSetup(sheet, true, rc);
}
