/*
 * Writes one table section to a sheet of its own: the header in row 1, the data from row 2, then
 * the totals or a notice that there are no rows, and last the source. Column widths are settled
 * first, since the orientation, the wrapped header and the heights of rows follow from them. The
 * formula sheet finds the data through dataRows, so a row added above or among the data must be
 * reflected there.
 */
import type { ReportColumn, ReportDocument, TableSection } from '#shared/rapor/document.ts';
import { columnAlign, normalizeCell } from '#shared/rapor/print/cell-format.ts';
import { prepareTable } from '#shared/rapor/print/table-measure.ts';
import { isWideTable } from '../layout/orientation.ts';
import { EMPTY_TABLE_TEXT, sourceLine, totalsLabelOf } from '../layout/wording.ts';
import type { ReportRenderContext } from '../render-context.ts';
import type { Book } from './book/book.ts';
import type { Cell } from './book/sheet.ts';
import {
  headerCell,
  isSetOff,
  MISSING_LOOK,
  NOTE_LOOK,
  setOff,
  totalCell,
  valueCell,
  WRAPPED,
} from './cells.ts';
import { pageEdges } from './page-setup.ts';
import { heightFor, INDENT_CHARS, LINE_HEIGHT, rowHeight } from './row-height.ts';
import { RATIO_UNIT } from './values.ts';

export interface NamedTable {
  section: TableSection;
  heading: string;
  sheetName: string;
}

/** The rows of data, without the totals. */
export const dataRows = ({ rows }: TableSection) => ({ first: 2, last: rows.length + 1 });

const HEADER_HEIGHT = 22;
const WIDTH = { least: 9, most: 60, spare: 3, unknown: 8 };

/** Excel shows a number that doesn't fit as "####", so the unit that only its format adds is counted too. */
function columnWidth({ weight, type }: ReportColumn, preferred: number | undefined): number {
  // The weight is taken out of the preferred width: 20 at a weight of 2 is 10, and with the spare
  // 3 the column gets 13. Without a preferred width it is 8 + 3 = 11. The result stays between 9
  // and 60.
  const chars = preferred ? preferred / (weight ?? 1) : WIDTH.unknown;
  const unit = type === 'oran' ? RATIO_UNIT.length : 0;
  return Math.min(WIDTH.most, Math.max(WIDTH.least, chars + unit + WIDTH.spare));
}

/** In characters: what a page holds when it is printed at no less than about 8 points. */
const PAGE_CHARS = { upright: 115, turned: 175 };
const NARROWEST_TEXT = 24;

const sumOf = (widths: readonly number[]) => widths.reduce((sum, width) => sum + width, 0);

/** Texts wrap before the whole print shrinks. */
function printableWidths(columns: readonly ReportColumn[], wanted: readonly number[]): number[] {
  // Only text columns can give way, and only what they have above 24; numbers would turn into
  // "####".
  const spare = wanted.map((width, index) =>
    (columns[index]?.type ?? 'metin') === 'metin' ? Math.max(0, width - NARROWEST_TEXT) : 0,
  );
  const excess = sumOf(wanted) - PAGE_CHARS.turned;
  // Four text columns of 60 make 240, which is 65 too many. They can spare 36 each, 144 in all, so
  // each gives 65 / 144 of that, about 16, and the sum is 175 again. The cap at 1 stops a column
  // at 24 even if the table is still too wide, and the 1 in the divisor covers tables with nothing
  // to spare.
  const share = excess > 0 ? Math.min(1, excess / (sumOf(spare) || 1)) : 0;
  return wanted.map((width, index) => width - (spare[index] ?? 0) * share);
}

export function writeTableSheet(
  book: Book,
  { section, heading, sheetName }: NamedTable,
  document: ReportDocument,
  rc: ReportRenderContext,
): void {
  const { columns, rows } = section;
  const table = prepareTable(section);
  const aligns = columns.map(columnAlign);
  const widths = printableWidths(
    columns,
    columns.map(
      (column, index) =>
        columnWidth(column, table.charWidths[index]) + (isSetOff(aligns, index) ? INDENT_CHARS : 0),
    ),
  );
  // The filter ends with the last row of data, which keeps the totals out of it; a table without
  // rows or columns gets none. Either a wide table or a sum of widths above 115 turns the page.
  const sheet = book.addSheet({
    name: sheetName,
    widths,
    hasHead: true,
    filteredTo: rows.length && columns.length ? dataRows(section).last : undefined,
    landscape: isWideTable(section) || sumOf(widths) > PAGE_CHARS.upright,
    ...pageEdges(document, rc, section.heading || section.sheetName || heading),
  });
  // A column 13 wide is taken to hold 10 characters of its label, so a label of 25 needs three
  // lines and the header becomes 22 + 2 * 15 = 52 points high.
  const labelLines = columns.map(({ label }, index) =>
    Math.ceil(label.length / ((widths[index] ?? WIDTH.least) - WIDTH.spare)),
  );
  sheet.addRow(
    setOff(
      columns.map((column) => headerCell(column.label, columnAlign(column))),
      aligns,
    ),
    HEADER_HEIGHT + (Math.max(1, ...labelLines) - 1) * LINE_HEIGHT,
  );
  const addCells = (cells: readonly Cell[]) => {
    const placed = setOff(cells, aligns);
    sheet.addRow(placed, rowHeight(placed, widths));
  };
  // Reuses the texts that prepareTable has already formatted; where one is absent, valueCell
  // formats the value itself.
  for (const [at, row] of rows.entries())
    addCells(columns.map((column, index) => valueCell(row[column.key], column, table.rows[at]?.[index])));
  if (!rows.length) sheet.addRow([{ value: EMPTY_TABLE_TEXT, look: MISSING_LOOK }]);
  else if (section.totals) {
    const { totals } = section;
    const cellOf = (column: ReportColumn, index: number): Cell => {
      const { value, status } = normalizeCell(totals[column.key]);
      // The label goes into the first column only if no total stands there. A total marked as
      // missing is shown as such and keeps its cell.
      return index === 0 && value === null && status !== 'eksik'
        ? { value: totalsLabelOf(section), look: { ...WRAPPED, horizontal: 'left' } }
        : valueCell(totals[column.key], column);
    };
    addCells(columns.map((column, index) => totalCell(cellOf(column, index))));
  }
  if (section.source) {
    // Unwrapped, the line would set the width of the printed page and shrink the table with it.
    const text = sourceLine(section.source);
    sheet.skipRows();
    // A table without columns still needs a span of 1 and a width above zero, as the height is
    // found by dividing by that width.
    sheet.addRow(
      [{ value: text, look: NOTE_LOOK, span: Math.max(1, columns.length) }],
      heightFor(text, sumOf(widths) || WIDTH.least, NOTE_LOOK.size),
    );
  }
}
