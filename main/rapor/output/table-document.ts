/*
 * Turns the columns and rows a screen shows into a report document with a single table section. A
 * row count beyond the format's limit and a repeated column key are refused before a single cell
 * is converted. Rows and totals are then brought to the document's cell form, and the amount
 * columns are checked last, on those converted cells. The work is a generator that can be paused
 * on its way through the rows, so its caller has to drive it to the end to get the document; a
 * refusal ends it with a ZvError.
 */
import type { TableSource } from '#shared/contracts/rapor/rapor.ts';
import { forEachInSteps, type Steps } from '#shared/data/steps.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { TABLE_REPORT_CODE } from '#shared/rapor/codes.ts';
import type { ReportCell, ReportColumn, ReportDocument, TableSection } from '#shared/rapor/document.ts';
import { notCalculableCell } from '#shared/rapor/figure-cell.ts';
import { REPORT_FORMAT_LABELS, type ReportFormat } from '#shared/rapor/formats.ts';
import { formatInteger } from '#shared/text/display.ts';

const limitOf = (format: ReportFormat, limit: number) => ({ limit, label: REPORT_FORMAT_LABELS[format] });

/** Laying out pages takes long, and nobody reads more than a hundred of them. */
export const FORMAT_ROW_LIMITS: Readonly<Partial<Record<ReportFormat, { limit: number; label: string }>>> = {
  pdf: limitOf('pdf', 5_000),
  docx: limitOf('docx', 5_000),
  html: limitOf('html', 50_000),
};

/** A screen's table as a document with that one table. */
export function* tableToDocument(table: TableSource & { format: ReportFormat }): Steps<ReportDocument> {
  const { title, scope, source } = table;
  assertRowLimit(table.rows.length, table.format);
  assertUniqueKeys(table.columns);
  // The default has to be filled in here: a column without a type is text from now on, and only
  // 'para' columns have their amounts checked.
  const columns = table.columns.map(({ type = 'metin', ...column }) => ({ ...column, type }));
  const rows: TableSection['rows'][number][] = [];
  // Cells follow the columns, not the row: a key without a column is dropped, and a column the row
  // lacks becomes null. Object.hasOwn keeps a key such as "constructor" from fetching an inherited
  // member.
  const cellsOf = (row: TableSource['rows'][number]): TableSection['rows'][number] =>
    Object.fromEntries(
      columns.map(({ key }) => [key, toReportCell(Object.hasOwn(row, key) ? row[key] : null)]),
    );
  yield* forEachInSteps(table.rows, (row) => rows.push(cellsOf(row)));
  const totals = table.totals && cellsOf(table.totals);
  // The totals are checked like one more row, since they are printed in the same columns.
  yield* assertCellsMatchColumns(columns, totals ? [...rows, totals] : rows);
  // The source is a key of the window's; readers know the table by its title, which may say "tablo" itself.
  const name = /tablo(su)?$/i.test(title) ? title : `${title} tablosu`;
  const sourceLine = source
    ? `${name}; ekranda görünen satırlar ve sütunlar, uygulanan süzgeçlerle.`
    : 'Ekranda görünen satırlar ve sütunlar, uygulanan süzgeçlerle.';
  return {
    code: TABLE_REPORT_CODE,
    title,
    scope: scope ? [{ label: 'Kapsam', value: scope }] : [],
    sections: [
      { type: 'table', sheetName: title, columns, rows, ...(totals && { totals }), source: sourceLine },
    ],
  };
}

function assertRowLimit(count: number, format: ReportFormat): void {
  // A format without an entry has no limit. The limit itself still passes: 5,000 rows go into a
  // PDF, 5,001 do not.
  const most = FORMAT_ROW_LIMITS[format];
  if (most && count > most.limit)
    throw new ZvError(
      'DOGRULAMA',
      `Tabloda ${formatInteger(count)} satır var; ${most.label} çıktısı en fazla ${formatInteger(most.limit)} satırı destekler. Excel olarak dışa aktarın veya süzgeçle satır sayısını azaltın.`,
    );
}

function assertUniqueKeys(columns: readonly ReportColumn[]): void {
  const keys = columns.map(({ key }) => key);
  // For the keys a, b, a the last stands at 2 while indexOf finds 0, so "a" is reported. Rows hold
  // their cells by key, so two columns with one key could not differ.
  const repeated = keys.find((key, at) => keys.indexOf(key) < at);
  if (repeated) throw new ZvError('DOGRULAMA', `"${repeated}" anahtarlı sütun iki kez tanımlanmış.`);
}

function toReportCell(cell: TableSource['rows'][number][string] | undefined): ReportCell {
  if (typeof cell !== 'object' || cell === null) return cell ?? null;
  const { value = null, status, note, notCalculable, currency } = cell;
  // This comes before the value is looked at: a cell marked as not calculable keeps only its note.
  if (notCalculable) return notCalculableCell(note);
  return { value, ...(status && { status }), ...(note && { note }), ...(currency && { currency }) };
}

function holdsWholeKurus(cell: ReportCell): boolean {
  const value = typeof cell === 'object' && cell !== null ? cell.value : cell;
  // Digits in a string count as an amount too: "-12345" passes, "123,45" does not. An empty cell
  // passes below as null, while 123.45 is refused.
  if (typeof value === 'string') return /^-?\d+$/.test(value.trim());
  return value === null || Number.isSafeInteger(value);
}

/** An amount in lira would be printed as a hundredth of itself. */
function* assertCellsMatchColumns(columns: readonly ReportColumn[], rows: TableSection['rows']): Steps<void> {
  for (const { key, label, type } of columns)
    if (type === 'para')
      yield* forEachInSteps(rows, (row) => {
        if (!holdsWholeKurus(row[key]))
          throw new ZvError(
            'DOGRULAMA',
            `"${label}" sütunundaki tutarlar kuruş cinsinden tam sayı olmalıdır. Tablo dışa aktarılamadı.`,
          );
      });
}
