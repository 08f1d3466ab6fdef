/*
 * Lays a report table out as one or more Word tables. tableBlocks estimates the least width of
 * each column, lets fitTable choose font size and widths and split the table where needed, then
 * has partTable build each piece. Layout is reckoned in points and turned into twips only when
 * cells are made. Rows, continuation lines and the source line are tied together with keepNext so
 * that page breaks do not part what belongs together.
 */
import type { IParagraphOptions, ITableCellOptions, TableRow } from 'docx';
import type { TableSection } from '#shared/rapor/document.ts';
import { type FormattedCell, isNumericType } from '#shared/rapor/print/cell-format.ts';
import { COLORS } from '../layout/style.ts';
import {
  fitTable,
  INDENT_STEP_PT,
  isSlanted,
  printedTable,
  TABLE_CELL_PADDING,
  type TablePart,
} from '../layout/tables.ts';
import { continuationLine, EMPTY_TABLE_TEXT, sourceLine } from '../layout/wording.ts';
import {
  type Block,
  type Docx,
  fixedTable,
  line,
  MUTED,
  type RunLook,
  shaded,
  TEXT,
  TWIPS_PER_POINT,
  textParagraph,
  twips,
} from './units.ts';

/**
 * Word sets the text itself, so widths are estimated. An amount gets the room of the widest font that stands in for
 * a missing Calibri, in bold: one that broke between its digits would read as two.
 */
const CHAR_EM = { number: 0.63, text: 0.56 };
/**
 * Added once to each column, however many characters it holds.
 */
const SPARE_EM = 0.6;

/**
 * Also used for the values of key-value lists, so a missing or estimated value looks the same in
 * both.
 */
export const cellLook = (cell: FormattedCell, size: number): RunLook => ({
  size,
  color: cell.missing ? MUTED : TEXT,
  ...(isSlanted(cell) && { italics: true }),
  ...(cell.bold && { bold: true }),
});

/**
 * Without an indent no option is set at all; otherwise points become twips, so 18 points give 360.
 */
const indented = (points: number) => (points ? { indent: { left: points * TWIPS_PER_POINT } } : {});

/** `keep`: its last row stays with what follows. */
function partTable(docx: Docx, part: TablePart, keep: boolean): Block {
  const { columns, totals, widths, fontSize: size } = part;
  // Rounding down keeps the sum from growing past the width that was shared out.
  const columnWidths = widths.map((points) => Math.floor(points * TWIPS_PER_POINT));

  // indent and keepNext belong to the paragraph, so they are taken out before the rest goes to the
  // cell. Width and children come after the spread and cannot be overridden by it.
  const cell = (
    index: number,
    text: string,
    look: RunLook,
    {
      indent = 0,
      keepNext = false,
      ...options
    }: Partial<ITableCellOptions> & { indent?: number; keepNext?: boolean },
  ) =>
    new docx.TableCell({
      ...options,
      width: twips(columnWidths[index] ?? 0),
      children: [
        textParagraph(docx, text, look, {
          alignment: part.aligns[index] ?? 'left',
          ...(keepNext && { keepNext }),
          ...indented((part.insets[index] ?? 0) + indent * INDENT_STEP_PT),
        }),
      ],
    });

  // The head stays with the first row below it; tableHeader repeats it on each page the table runs
  // on to.
  const headLook = { shading: shaded(COLORS.headerFill), borders: { bottom: line(6) }, keepNext: true };
  const labels = columns.map(({ label }, index) => cell(index, label, { size, bold: true }, headLook));
  const rows: TableRow[] = [new docx.TableRow({ children: labels, tableHeader: true, cantSplit: true })];

  for (const [at, cells] of part.rows.entries()) {
    // Only the last row is tied: to the totals row if there is one, otherwise to the source line
    // when keep is set. Tying all rows would ask Word to hold the whole table on one page.
    const keepNext = at === part.rows.length - 1 && (!!totals || keep);
    const children = cells.map((value, index) =>
      cell(index, value.text, cellLook(value, size), { indent: value.indent ?? 0, keepNext }),
    );
    rows.push(new docx.TableRow({ children, cantSplit: true }));
  }
  // One cell across all columns says that there are no records, so the head never stands over
  // nothing.
  if (!part.rows.length) {
    const children = [textParagraph(docx, EMPTY_TABLE_TEXT, { size, color: MUTED, italics: true })];
    rows.push(
      new docx.TableRow({ children: [new docx.TableCell({ columnSpan: columns.length, children })] }),
    );
  }
  if (totals) {
    const look = { shading: shaded(COLORS.totalFill), keepNext: keep };
    // Totals are bold and upright whatever the value's own look is; the two settings come last to
    // win over cellLook.
    const children = totals.map((value, index) =>
      cell(index, value.text, { ...cellLook(value, size), bold: true, italics: false }, look),
    );
    rows.push(new docx.TableRow({ children, cantSplit: true }));
  }

  const padding = TABLE_CELL_PADDING * TWIPS_PER_POINT;
  return fixedTable(docx, columnWidths, rows, {
    borders: { top: line(4), bottom: line(4), insideHorizontal: line(2) },
    margins: { top: 45, bottom: 45, left: padding, right: padding },
  });
}

export function tableBlocks(docx: Docx, section: TableSection, width: number): Block[] {
  const { source } = section;
  const table = printedTable(section);
  // Least widths are in ems because the font size is not chosen yet. Ten characters need 10 × 0.63
  // + 0.6 = 6.9 em as a number and 6.2 em as text; at 8 points, 6.9 em is 55.2 points.
  const leastEms = table.minChars.map(
    (chars, index) =>
      chars * CHAR_EM[isNumericType(table.columns[index]?.type) ? 'number' : 'text'] + SPARE_EM,
  );
  const parts = fitTable(table, leastEms, width / TWIPS_PER_POINT);
  const note = (text: string, options: IParagraphOptions) =>
    textParagraph(docx, text, { size: 7.5, color: MUTED }, options);
  const blocks: Block[] = [];
  // A continuation line precedes each part but the first. It also stands between the two tables,
  // which Word would otherwise join.
  for (const [index, part] of parts.entries()) {
    if (index)
      blocks.push(
        note(continuationLine(index + 1, parts.length), {
          spacing: { before: 200, after: 60 },
          keepNext: true,
        }),
      );
    // Only the last part has the source line after it, so only its last row has to be held to what
    // follows.
    blocks.push(partTable(docx, part, !!source && part === parts.at(-1)));
  }
  if (source) blocks.push(note(sourceLine(source), { spacing: { before: 60 } }));
  return blocks;
}
