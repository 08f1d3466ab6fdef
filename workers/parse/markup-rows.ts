import type { Cell } from '#shared/sheets/sheet.ts';
import { decodeEntities } from '#shared/text/xml-entities.ts';
import { MOST_CELLS, MOST_ROWS } from './sheet-builder.ts';
import { TOO_LARGE_MESSAGE, UnreadableFileError } from './unreadable-file.ts';
import { attribute, xmlScanner } from './xlsx/xml.ts';

const WIDEST_CELL = 100;

interface OpenCell {
  text: string;
  span: number;
  /** Rows below it that it covers, too. */
  rowsBelow: number;
  isNumber: boolean;
}

const plainText = (markup: string) =>
  decodeEntities(markup.replaceAll('&nbsp;', ' ')).replace(/\s+/g, ' ').trim();

interface MarkupSheet {
  name: string;
  rows: Cell[][];
}

/**
 * The sheets of an XML workbook, or the tables of a page as one sheet: what many portals and accounting programs offer as
 * ".xls". Cells need not be closed.
 */
export function markupSheets(markup: string, pageName: string): MarkupSheet[] {
  let rows: Cell[][] = [];
  const sheets: MarkupSheet[] = [{ name: pageName, rows }];
  let rowCount = 0;
  let cell: OpenCell | undefined;
  let cells = 0;
  /** A note on the cell is no part of its value. */
  let inComment = false;
  /** By column, the last row that a cell above reaches down to. */
  let covered: number[] = [];

  function add(row: Cell[], value: Cell): void {
    if (++cells > MOST_CELLS) throw new UnreadableFileError(TOO_LARGE_MESSAGE);
    row.push(value);
  }

  /** A cell begins behind those that reach down into its row. */
  function skipCovered(row: Cell[]): void {
    while ((covered[row.length] ?? 0) >= rowCount) add(row, null);
  }

  function endCell(): void {
    const row = rows.at(-1);
    if (!cell || !row) return;
    const text = plainText(cell.text);
    for (let at = 0; at < cell.span; at++) {
      if (cell.rowsBelow) covered[row.length] = rowCount + cell.rowsBelow;
      add(row, at ? null : cell.isNumber && text ? Number(text) : text);
    }
    cell = undefined;
  }

  function beginCell(attributes: string): void {
    endCell();
    const row = rows.at(-1);
    if (row) skipCovered(row);
    const column = Number(attribute(attributes, 'Index') ?? 0);
    while (row && row.length < Math.min(column, WIDEST_CELL) - 1) add(row, null);
    const merged = Number(attribute(attributes, 'MergeAcross') ?? 0) + 1;
    const span = Number(/colspan\s*=\s*["']?(\d+)/i.exec(attributes)?.[1] ?? merged);
    const rowsBelow = Number(/rowspan\s*=\s*["']?(\d+)/i.exec(attributes)?.[1] ?? 1) - 1;
    cell = {
      text: '',
      span: Math.min(span, WIDEST_CELL),
      rowsBelow: Math.max(0, rowsBelow),
      isNumber: false,
    };
  }

  const scan = xmlScanner({
    open(name, attributes) {
      const tag = name.toLowerCase();
      if (tag === 'comment') inComment = true;
      if (inComment) return;
      if (tag === 'table') covered = [];
      if (tag === 'worksheet') {
        endCell();
        rows = [];
        sheets.push({
          name: decodeEntities(attribute(attributes, 'Name') ?? '') || `Sayfa${sheets.length}`,
          rows,
        });
      } else if (tag === 'tr' || tag === 'row') {
        endCell();
        rows.push([]);
        if (++rowCount > MOST_ROWS) throw new UnreadableFileError(TOO_LARGE_MESSAGE);
      } else if (tag === 'td' || tag === 'th' || tag === 'cell') beginCell(attributes);
      else if (tag === 'data' && cell) cell.isNumber = attribute(attributes, 'Type') === 'Number';
    },
    text(text) {
      if (cell && !inComment) cell.text += `${text} `;
    },
    close(name) {
      if (/^comment$/i.test(name)) inComment = false;
      if (/^(t[dhr]|cell|row)$/i.test(name)) endCell();
    },
  });
  scan(markup);
  const filled = sheets.filter((sheet) => sheet.rows.length > 0);
  return filled.length ? filled : sheets.slice(0, 1);
}
