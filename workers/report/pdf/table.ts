/*
 * Turns a table section into strips. tableNode measures how narrow each column may get, lets
 * fitTable divide the table into parts, and sets each part as a head, its rows and its totals,
 * with continuation notes between parts and the source line last. No page is cut here: the strips
 * carry keep and head, and paginate later uses these to hold rows together and repeat the head.
 */
import type { TableSection } from '#shared/rapor/document.ts';
import { type FormattedCell, isNumericType } from '#shared/rapor/print/cell-format.ts';
import { type PreparedTable, unbrokenParts } from '#shared/rapor/print/table-measure.ts';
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
import type { Pen, Run } from './pen.ts';
import { type Area, type Cell, type RowLook, row, type Strip, text } from './strips.ts';

/**
 * Turns a count of characters into ems: 10 characters are taken as 5.6.
 */
const AVERAGE_CHAR_EM = 0.56;
/** A longer word is no word but a code, and may be broken. */
const LONGEST_WORD_EM = 16;
const PADDING = { padTop: 3, padBottom: 3 };
const RULES = { edge: 0.5, belowHead: 0.8, between: 0.25 };

export const cellRun = (cell: FormattedCell, size: number): Run => ({
  text: cell.text,
  size,
  color: cell.missing ? COLORS.muted : COLORS.text,
  italics: isSlanted(cell),
  bold: cell.bold ?? false,
});

/** Counting characters is a guess that capitals and bold digits exceed, so the texts are also measured. */
function leastEms(pen: Pen, { columns, rows, totals, minChars }: PreparedTable): number[] {
  // Measured at size 1, so the result is in ems. A word of 20 em counts as 16, which lets the
  // column become narrower than the word.
  const widestWord = (words: string, bold: boolean) =>
    Math.min(
      LONGEST_WORD_EM,
      unbrokenParts(words).reduce((most, word) => Math.max(most, pen.width(word, { size: 1, bold })), 0),
    );
  return columns.map(({ label, type }, index) => {
    // The label is measured in bold because the head is set in bold.
    let least = Math.max((minChars[index] ?? 0) * AVERAGE_CHAR_EM, widestWord(label, true));
    const widen = (cell: FormattedCell | undefined, bold = cell?.bold ?? false) => {
      if (!cell) return;
      const whole = pen.width(cell.text, { size: 1, bold });
      // A number needs its whole width to stay on one line, a text only its widest word. With
      // least at 6, a text of 30 em whose widest word has 7 raises it to 7, a number of 8 em to 8.
      // A text no wider than least is not split, since none of its words can be wider.
      if (whole > least) least = Math.max(least, isNumericType(type) ? whole : widestWord(cell.text, bold));
    };
    for (const cells of rows) widen(cells[index]);
    // Totals are printed bold whatever the cell says, so they are measured that way.
    widen(totals?.[index], true);
    return least;
  });
}

/** `keep`: its last row stays with what follows. */
function partStrips(part: TablePart, area: Area, before: number, keep: boolean): Strip[] {
  const { rows, totals, widths, fontSize: size } = part;
  let edge = 0;
  // Left edges as a running sum: widths of 100, 60 and 40 give 0, 100 and 160.
  const lefts = widths.map((width) => {
    edge += width;
    return edge - width;
  });
  // The inset moves the left edge and takes the same amount off the width, so the right edge of
  // the text stays put at every indent.
  const placed = (run: Run, index: number, indent = 0): Cell => {
    const inset = (part.insets[index] ?? 0) + indent * INDENT_STEP_PT;
    return {
      runs: [run],
      left: (lefts[index] ?? 0) + TABLE_CELL_PADDING + inset,
      width: (widths[index] ?? 0) - 2 * TABLE_CELL_PADDING - inset,
      align: part.aligns[index],
    };
  };

  // Built once and used twice: as the part's opening strips, and as the head that the later rows
  // carry for new pages. The head itself carries none, or a page opening with it would show it
  // twice.
  const head = row(
    area,
    part.columns.map(({ label }, index) => placed({ text: label, size, bold: true }, index)),
    {
      ...PADDING,
      before,
      fill: COLORS.headerFill,
      ruleTop: RULES.edge,
      ruleBottom: RULES.belowHead,
      keep: true,
    },
  );
  const strips = [...head];
  // For whatever ends the part: the last row, the note of an empty table or the totals. Only here
  // does the caller's keep take effect.
  const closing: RowLook = { ...PADDING, head, ruleBottom: RULES.edge, keep };

  for (const [at, cells] of rows.entries()) {
    const isLast = at === rows.length - 1;
    // Neither the first row nor the last, nor the totals, stand alone on a page.
    const inner: RowLook = {
      ...PADDING,
      head,
      ruleBottom: RULES.between,
      keep: at === 0 || at >= rows.length - 2,
    };
    // Of six rows, 0 and 4 hold on to the next and 5 to the totals; without totals, 5 takes the
    // closing look instead. Rows with an odd index are shaded.
    const look = { ...(isLast && !totals ? closing : inner), fill: at % 2 ? COLORS.zebra : undefined };
    const set = cells.map((cell, index) => placed(cellRun(cell, size), index, cell.indent));
    strips.push(...row(area, set, look));
  }
  // The note runs across the whole area, not within a column.
  if (!rows.length) {
    const runs = [{ text: EMPTY_TABLE_TEXT, size, italics: true, color: COLORS.muted }];
    const width = area.width - 2 * TABLE_CELL_PADDING;
    strips.push(...row(area, [{ runs, left: TABLE_CELL_PADDING, width }], closing));
  }
  if (totals) {
    // No indent is passed on, so totals line up with unindented cells.
    const set = totals.map((cell, index) =>
      placed({ ...cellRun(cell, size), bold: true, italics: false }, index),
    );
    strips.push(...row(area, set, { ...closing, fill: COLORS.totalFill }));
  }
  return strips;
}

export function tableNode(section: TableSection, area: Area): Strip[] {
  const { heading, source } = section;
  const table = printedTable(section);
  const parts = fitTable(table, leastEms(area.pen, table), area.width);
  const note = (words: string, look: RowLook) =>
    text(area, [{ text: words, size: 7.5, color: COLORS.muted }], look);
  const blocks: Strip[][] = [];
  for (const [index, part] of parts.entries()) {
    // Kept with the head of the part it announces. The second of three parts passes 2 and 3.
    if (index)
      blocks.push(note(continuationLine(index + 1, parts.length), { before: 10, padBottom: 3, keep: true }));
    // Only a first part without a heading brings its own gap; later ones follow a note that has
    // one. Only the last part is tied to the source line.
    blocks.push(partStrips(part, area, index || heading ? 0 : 10, !!source && part === parts.at(-1)));
  }
  if (source) blocks.push(note(sourceLine(source), { before: 3 }));
  return blocks.flat();
}
